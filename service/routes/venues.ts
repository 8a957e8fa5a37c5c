import { changedFields } from '../changes'
import { sendJson } from '../cached'
import { receiveForm } from '../receivedForms'
import { originOf, type Service, type With } from '../server'
import { changeVenue } from './venues/change'
import { venueDetails, venueOf, venueRecord } from './venues/detail'
import { venuesFound, venuesOfCategory } from './venues/lists'

/** Venues: the directory of them, and all that is known of one. */
export default function routes(app: Service): void {
  const { store } = app

  // Long searches don't fit into an address.
  app.route({
    method: ['GET', 'POST'],
    url: '/api/v1/ListVenues',
    handler: async ({ user, input }, reply) => sendJson(reply, venuesFound(store, user, input.search ?? {})),
  })

  app.get<With<'id'>>('/api/v1/ListVenuesByCategory/:id/all', async ({ user, params }, reply) =>
    sendJson(reply, venuesOfCategory(store, user, params.id)),
  )

  app.get<With<'id'>>('/api/v1/GetVenueDetails/:id', async (request) => {
    const { id } = venueOf(store, request.user, request.params.id)
    return { data: venueDetails(store, request.user, id, originOf(request)) }
  })

  app.post<With<'id'>>('/api/v1/UpdateVenue/:id', async (request) =>
    receiveForm(store, request, undefined, () => {
      const { user, params, input } = request
      const { id } = venueOf(store, user, params.id)
      const { sector_array: sector } = venueRecord(store, user, id)
      // Lists without entries don't travel: a venue that is sent without sectors has none, unless they are unchanged.
      changeVenue(store, user, id, changedFields({ sector: [], ...input }, { sector }))
      return { msg: 'Venue updated successfully.', data: { [id]: [venueRecord(store, user, id)] } }
    }),
  )
}
