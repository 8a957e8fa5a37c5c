/*
 * Registers the routes for profiles, the staff form and venue links, and leaves the work to the
 * modules under staff. The link routes first find the person with staffOf, so an unknown number,
 * somebody who has left or a member of another organisation ends in 404 before a transaction
 * opens.
 */
import { originOf, type Service, type With } from '../server'
import { staffDetail, staffOf } from './staff/detail'
import { addStaff, changeStaff, lookUp } from './staff/form'
import { assign, changeLinks, mustAssign } from './staff/venues'

/** Members of staff: all that is known of one, and where they work. */
export default function routes(app: Service): void {
  const { store } = app

  app.get<With<'id'>>('/api/v1/StaffDetail/:id', async (request) => [
    staffDetail(store, request.user, request.params.id, originOf(request)),
  ])

  app.get('/api/v2/staff/lookup', async ({ user, input }) => lookUp(store, user, input))
  app.post('/api/v1/insertstaff', async (request) => addStaff(app, request))
  app.post<With<'id'>>('/api/v1/updatestaff/:id', async (request) =>
    changeStaff(app, request, request.params.id),
  )

  app.patch<With<'id'>>('/api/v2/staff/:id', async ({ user, params, input }) => {
    const { id } = staffOf(store, user, params.id)
    store.transaction(() => changeLinks(store, user, id, input.linked_venues))
    return { data: id }
  })

  const assignments = {
    linkUserToVenue: ['to', 'You are assigned to this venue now.'],
    unlinkUserFromVenue: ['from', 'You are no longer assigned to this venue.'],
  } as const
  for (const [path, [way, success]] of Object.entries(assignments)) {
    app.post<With<'id'>>(`/api/v1/${path}/:id`, async ({ user, params, input }) => {
      const { id } = staffOf(store, user, params.id)
      mustAssign(store, user, id)
      // The way becomes the key: linking venue 7 calls assign with { to: [7] }, and unlinking it
      // with { from: [7] }.
      store.transaction(() => assign(store, user, id, { [way]: [input.venue_id] }))
      return { success }
    })
  }
}
