/*
 * Answers with the location filters, venues, sectors, venue categories and staff that the
 * configuration holds for the signed-in person.
 */
import { jsonOf, sendJson } from '../cached'
import { locationFilters, sectorsOf, venueCategoriesOf, venueList } from '../configuration/places'
import { presence, staffList } from '../configuration/staff'
import type { Service } from '../server'

export default function routes(app: Service): void {
  const { store } = app

  // These filters go to `sendJson` as they come, without the `jsonOf` and `data` of the venues
  // below.
  app.get('/api/v1/GenerateFilters', async (request, reply) =>
    sendJson(reply, locationFilters(store, request.user)),
  )
  app.get('/api/v1/ListVenues/all', async (request, reply) =>
    sendJson(reply, jsonOf({ data: venueList(store, request.user) })),
  )
  app.get('/api/v1/ListVenueSector', async (request) => ({ data: sectorsOf(store, request.user) }))
  app.get('/api/v1/ListVenueCategories', async (request) => ({
    data: venueCategoriesOf(store, request.user),
  }))
  // `count` is JSON text within the JSON, so readers must parse it a second time.
  app.get('/api/v1/ListStaffMembers/all', async (request, reply) =>
    sendJson(
      reply,
      jsonOf({
        data: staffList(store, request.user),
        count: JSON.stringify(presence(store, request.user)),
        show_location_filter: '1',
      }),
    ),
  )
}
