/*
 * Binds four read-only addresses to the functions that answer them, handing each the store; the
 * counts need only the user, the others the whole request.
 */
import type { Service } from '../server'
import { ownActivity } from './walls/own'
import { tabCounts, urgentItems, wallPage } from './walls/wall'

/** What goes on in the organisation, and what somebody did themselves. */
export default function routes(app: Service): void {
  const { store } = app

  // Takes the whole request because its answer depends on the query, such as type and last_id.
  app.get('/api/v1/PriorityPanel', async (request) => urgentItems(store, request))
  app.get('/api/v1/PriorityPanelCount', async ({ user }) => tabCounts(store, user))
  app.get('/api/v1/WallPanel', async (request) => wallPage(store, request))
  app.get('/api/v1/MyActivity', async (request) => ownActivity(store, request))
}
