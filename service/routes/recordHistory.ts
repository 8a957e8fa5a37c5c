/*
 * Shows the trail of changes to incidents, tasks and bridges, and the notifications that a person
 * got about them. Every route passes through `recordOf`, which picks the lookup by module and
 * refuses what it doesn't know. The routes for notifications use it as well, so a message is only
 * shown along with access to its record.
 */
import { shownTime } from '../../src/core/dates'
import { modules } from '../../src/core/modules'
import { isAlert } from '../data/messages/send'
import { Refusal } from '../refusal'
import { incidentOf, mustSee } from '../rights'
import type { Service, With } from '../server'
import type { SignedIn } from '../sessions'
import { NOW, plain } from '../texts'
import { bridgeOf, bridgeTrail } from './bridges/bridge'
import { trailOf } from './incidentChanges/trail'
import { taskOf, taskTrail } from './tasks/task'

/**
 * A row as `notificationsTo` selects it, with the message's subject as `title` and its content as
 * `message`.
 */
interface RecordNotification {
  id: number
  module: number
  record_id: number
  date: string
  title: string
  message: string
  sender: string
}

/** Who changed a record, and whom it had told of that: incidents, unless `module` names another one. */
export default function routes(app: Service): void {
  const { store } = app

  /** A record that the person may look at, with what its trail says. */
  function recordOf(user: SignedIn, module: number, id: unknown) {
    // The trail is a function in each case, so that routes which only need the number or the check
    // don't read it.
    if (module === modules.taskCheckLists) {
      const task = taskOf(store, user, id)
      return { id: task.id, trail: () => taskTrail(store, task) }
    }
    if (module === modules.conferenceBridge) {
      const bridge = bridgeOf(store, user, id)
      return { id: bridge.id, trail: () => bridgeTrail(store, bridge) }
    }
    if (module !== modules.incidentReport) throw new Refusal(404, 'There is nothing here.')
    // Incidents take two steps: finding one and then checking that this person may see it, before
    // its number is handed out.
    const incident = incidentOf(store, user, id)
    mustSee(store, user, incident)
    return { id: incident.id, trail: () => trailOf(store, user, incident.id) }
  }
  // Addresses bring the module as text, hence the conversion. Something that isn't a number
  // becomes NaN, equals no module and ends in the 404 of `recordOf`.
  const moduleOf = ({ module }: Record<string, unknown>) => Number(module ?? modules.incidentReport)

  app.get<With<'id'>>('/api/v1/ListAduitTrail/:id', async ({ user, params, input }) => ({
    data: { trail: recordOf(user, moduleOf(input), params.id).trail() },
  }))
  // Takes the module from the address and answers with the trail directly, where the route above
  // wraps it in `trail`.
  app.get<With<'module' | 'id'>>('/api/v1/GetAuditDetails/:module/:id', async ({ user, params }) => ({
    data: recordOf(user, moduleOf(params), params.id).trail(),
  }))

  /** What somebody was sent about records. */
  const notificationsTo = (user: SignedIn, test: string, values: number[]) =>
    user.may(modules.alertNotification, 'view')
      ? store.all<RecordNotification>(
          `SELECT messages.id, module, record_id, date, subject AS title, content AS message,
             (SELECT first_name || ' ' || last_name FROM users WHERE id = sender_id) AS sender
           FROM messages JOIN message_copies ON message_id = messages.id AND user_id = ? AND role <> 'from' AND deleted = 0
           WHERE ${isAlert} AND date <= ${NOW} AND ${test}
           ORDER BY date DESC, messages.id DESC`,
          [user.id, ...values],
        )
      : []

  app.get<With<'id'>>('/api/v1/GetIncidentNotifications/:id', async ({ user, params, input }) => {
    const module = moduleOf(input)
    // Runs before any message is read. Somebody without the right to view notifications then gets
    // an empty list, not a refusal.
    const { id } = recordOf(user, module, params.id)
    return {
      data: {
        notifications: notificationsTo(user, 'module = ? AND record_id = ?', [module, id]).map(
          ({ id, title, date }) => ({ id, title, date: shownTime(date) }),
        ),
      },
    }
  })

  app.get<With<'id'>>('/api/v1/GetNotificationDetail/:id', async ({ user, params }) => {
    // The condition becomes part of the SQL, so it is fixed text and the number is bound, after
    // the user's own.
    const [sent] = notificationsTo(user, 'messages.id = ?', [Number(params.id) || 0])
    // Covers a message that this person has no copy of as well as one that belongs to no record.
    if (!sent?.record_id) throw new Refusal(404, 'This notification no longer exists.')
    // Called only for its refusal: having been sent the message isn't enough once the record
    // itself is out of reach.
    recordOf(user, sent.module, sent.record_id)
    return { data: { ...sent, date: shownTime(sent.date), message: plain(sent.message) } }
  })
}
