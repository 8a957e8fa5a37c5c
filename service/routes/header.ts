import { modules } from '../../src/core/modules'
import { receiveForm } from '../receivedForms'
import type { Asked, Service } from '../server'
import { sentTime } from '../times'
import { arrived, planAhead } from './header/ahead'
import { announcements, closeAlert, counts, openTasks, unreadAlerts, unreadMails } from './header/feeds'
import { searchEverything } from './header/search'
import { raiseAlarm } from './header/sos'

/** What the header shows of all modules: news, the search in everything and calls for help. */
export default function routes(app: Service): void {
  const { store } = app

  app.get('/api/v1/get-notification-count', async ({ user }) => ({ data: counts(store, user) }))

  app.get('/api/v1/list-notification-emails', async ({ user }) => {
    user.must(modules.inMail, 'view')
    return { data: unreadMails(store, user) }
  })
  app.get('/api/v1/list-notification-alerts', async ({ user }) => ({ data: unreadAlerts(store, user) }))
  app.post('/api/v1/clear-notification-alert', async ({ user, input }) => {
    closeAlert(store, user, input)
    return { data: true }
  })
  app.get('/api/v1/list-notification-tasks', async ({ user }) => {
    user.must(modules.taskCheckLists, 'view')
    return { data: openTasks(store, user) }
  })
  app.get('/api/v1/list-notification-overlay', async ({ user, input }) => {
    user.must(modules.alertNotification, 'view')
    return { data: announcements(store, user, 'toast', input.had) }
  })
  app.get('/api/v1/list-app-alerts', async ({ user, input }) => ({
    data: announcements(store, user, 'dialog', input.read),
  }))

  const everything = async ({ user, input }: Asked) => ({
    data: searchEverything(store, user, input.search?.name, String(input.module ?? '')),
  })
  app.get('/api/v1/searchall', everything)
  app.post('/api/v1/searchall', everything)

  app.post('/api/v1/sosIncidentSubmit', async (request) =>
    receiveForm(store, request, 'incidents', (making) => {
      const data = raiseAlarm(store, request.user, request.input, making.known)
      making.record = data.inc_id
      return { data }
    }),
  )

  /** Push messages for browsers, which no push service reaches: what came since the moment that the last answer named. */
  app.get('/api/v1/pushMessages', async ({ user, input }) => {
    planAhead(store, user)
    // More may still happen in this second, and would never be told.
    const now = sentTime(Date.now() - 1000)
    return input.since ? arrived(store, user, String(input.since), now) : { data: [], since: now }
  })
}
