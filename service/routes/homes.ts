/*
 * Answers two counts from the incidents table for the signed-in person, with the condition and its
 * bound values supplied by the rights helpers.
 */
import { incidentStatus } from '../data/fixed/choices'
import { ownDrafts, visibleIncidentsOrRefuse } from '../rights'
import type { Service } from '../server'

/** What the homes tell of somebody's own reports. */
export default function routes(app: Service): void {
  const { store } = app

  app.get('/api/v1/MyIncidentsCount', async ({ user }, reply) => {
    const { sql, values } = visibleIncidentsOrRefuse(store, user)
    // Its own placeholder stands first, so user.id must precede the spread values.
    const own = `incidents WHERE reporter_id = ? AND status <> ${incidentStatus.draft} AND ${sql}`
    // The body is a bare number such as 3, whereas drafts come as { count: 3 }.
    return reply.type('application/json').send(String(store.count(own, [user.id, ...values])))
  })
  app.get('/api/v1/MyDraftIncidentsCount', async ({ user }) => {
    const { sql, values } = ownDrafts(store, user)
    return { count: store.count(`incidents WHERE ${sql}`, values) }
  })
}
