/*
 * Connects the addresses of the staff, keyholder and patient directories to the functions that
 * search them. Each handler passes on the store, the signed-in user and what is asked for; the
 * handlers themselves check no rights. Lists that are made as JSON text go out through `sendJson`,
 * while category lists and the patient's details are returned as objects.
 */
import { sendJson } from '../cached'
import type { Service, With } from '../server'
import { findKeyholders, keyholderCategories } from './directories/keyholders'
import { findPatients, patientCategoryList, patientDetail } from './directories/patients'
import { findStaff, staffInCategory } from './directories/staff'

/** Whom to call: staff, keyholders and patients, all of them, by category and by what somebody searches for. */
export default function routes(app: Service): void {
  const { store } = app

  // Gives the same answer as the address ending in `/all` below.
  app.get<With<'category'>>('/api/v1/ListStaffMembers/Category/:category', async ({ user, params }, reply) =>
    sendJson(reply, staffInCategory(store, user, Number(params.category))),
  )
  app.get<With<'category'>>(
    '/api/v1/ListStaffMembers/Category/:category/all',
    async ({ user, params }, reply) => sendJson(reply, staffInCategory(store, user, Number(params.category))),
  )
  app.route({
    method: ['GET', 'POST'],
    url: '/api/v1/ListStaffMembers',
    // Without a search the staff function gets an empty one, so it need not deal with undefined.
    handler: async ({ user, input }, reply) => sendJson(reply, findStaff(store, user, input.search ?? {})),
  })

  app.route({
    method: ['GET', 'POST'],
    url: '/api/v1/ListStaffMembers/Keyholders',
    // The search may be undefined here, since `findKeyholders` has an empty one as its default.
    handler: async ({ user, input }, reply) => sendJson(reply, findKeyholders(store, user, input.search)),
  })
  app.get('/api/v1/listKeyholderCategories', async ({ user }) => keyholderCategories(store, user))
  // The category stays the text from the address and is passed on as if it were a search with
  // nothing but a category.
  app.get<With<'category'>>(
    '/api/v1/ListStaffMembers/KeyholderCategory/:category/all',
    async ({ user, params }, reply) =>
      sendJson(reply, findKeyholders(store, user, { category: params.category })),
  )

  app.get('/api/v1/ListPatients/all', async ({ user }, reply) => sendJson(reply, findPatients(store, user)))
  app.get('/api/v1/ListPatients/Categories', async ({ user }) => patientCategoryList(store, user))
  app.get<With<'category'>>('/api/v1/ListPatients/Category/:category/all', async ({ user, params }, reply) =>
    sendJson(reply, findPatients(store, user, { category: params.category })),
  )
  app.get('/api/v1/ListPatients', async ({ user, input }, reply) =>
    sendJson(reply, findPatients(store, user, input.search)),
  )
  // The page gets a list with one record. For a patient who is not found, `patientDetail` throws
  // before any list is made.
  app.get<With<'id'>>('/api/v1/PatientDetail/:id', async ({ user, params }) => [
    patientDetail(store, user, params.id),
  ])
}
