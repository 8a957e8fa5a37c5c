import { incidentStatus } from '../data/fixed/choices'
import { visibleIncidents } from '../rights'
import type { Service } from '../server'
import type { SignedIn } from '../sessions'

/** What the homes tell of somebody's own reports. */
export default function routes(app: Service): void {
  const { store } = app

  /** The drafts, or all others. */
  function ownReports(user: SignedIn, drafts: '=' | '<>'): number {
    const { sql, values } = visibleIncidents(store, user)
    const own = `incidents WHERE reporter_id = ? AND status ${drafts} ${incidentStatus.draft}`
    return store.count(`${own} AND ${sql}`, [user.id, ...values])
  }
  app.get('/api/v1/MyIncidentsCount', async ({ user }, reply) =>
    reply.type('application/json').send(String(ownReports(user, '<>'))),
  )
  app.get('/api/v1/MyDraftIncidentsCount', async ({ user }) => ({ count: ownReports(user, '=') }))
}
