import { shownDate, shownTime } from '../../../src/core/dates'
import { modules, type ModuleRole } from '../../../src/core/modules'
import { taskStatus } from '../../data/fixed/choices'
import { isAlert, isCall, moduleOf, type MessageType } from '../../data/messages/send'
import { vehicleKinds } from '../../data/vehicles'
import { idsOf } from '../../registers'
import { readableIncidents, visibleIncidents } from '../../rights'
import type { SignedIn } from '../../sessions'
import type { Store } from '../../store'
import { NOW, plain } from '../../texts'

interface Message {
  id: number
  type: MessageType
  date: string
  subject: string
  content: string
  module: number | null
  record_id: number | null
  details: string
  sender_id: number
  sender: string
}

/** What has come for somebody. The join is a cross one so that only their copies are gone through, not all messages. */
const waiting = `message_copies CROSS JOIN messages ON messages.id = message_id
  WHERE user_id = ? AND role <> 'from' AND deleted = 0 AND is_draft = 0 AND date <= ${NOW}`

const open = `assigned_to = ? AND status IN (${taskStatus.assigned}, ${taskStatus.inProgress}) AND created <= ${NOW}`

const LONG = 50

/** How much somebody has to do. */
export const countOpenTasks = (store: Store, user: SignedIn) => store.count(`tasks WHERE ${open}`, [user.id])

/** What is new for somebody, as far as they may look at it; everybody hears of calls for help. */
export function counts(store: Store, user: SignedIn) {
  const unread = Object.fromEntries(
    store
      .all<{ type: MessageType; count: number; calls: number }>(
        `SELECT type, count(*) AS count, sum(${isCall}) AS calls FROM ${waiting} AND read = 0 GROUP BY type`,
        [user.id],
      )
      .map(({ type, count, calls }) => [type, user.may(moduleOf[type], 'view') ? count : calls]),
  ) as Partial<Record<MessageType, number>>
  const { inmail = 0, alert = 0, notification = 0, comms = 0 } = unread
  const tasks = user.may(modules.taskCheckLists, 'view') ? countOpenTasks(store, user) : 0
  const mandatory = unconfirmed(store, user)
  return {
    email_count: inmail,
    alert_count: alert,
    notification_count: notification,
    unread_alert_count: alert + notification,
    task_count: tasks,
    unread_inmail_count: inmail,
    // The message centre adds these up, and notifications are counted among the alerts.
    unread_notification_count: comms,
    module_count: {
      [modules.inMail]: inmail,
      [modules.alertNotification]: alert + notification,
      [modules.comms]: comms,
      [modules.taskCheckLists]: tasks,
      ...added(store, user),
    },
    ...(mandatory.length && { mandatory: { count: mandatory.length, data: mandatory } }),
  }
}

function unconfirmed(store: Store, user: SignedIn) {
  if (!user.may(modules.inMail, 'view')) return []
  return store.all<{ message_id: number; message_subject: string }>(
    `SELECT messages.id AS message_id, subject AS message_subject FROM ${waiting}
     AND is_confirm_mandatory = 1 AND confirmed = 0 ORDER BY date DESC`,
    [user.id],
  )
}

/** What came into a register lately. */
function added(store: Store, user: SignedIn): Record<number, number> {
  const since = (days: number) => `datetime('now', 'localtime', '-${days} days')`
  // Nothing was changed before it was added, and registers are found quickly by their last change.
  const lately = `updated > ${since(7)} AND created > ${since(7)}`
  const registers: Partial<Record<ModuleRole, () => number>> = {
    incidentReport() {
      const { sql, values } = visibleIncidents(store, user)
      return store.count(`incidents WHERE ${sql} AND date > ${since(1)}`, values)
    },
    offender: () => store.count(`offenders WHERE org_id = ? AND ${lately}`, [user.organisation]),
    vehicle: () =>
      store.count(`vehicles WHERE org_id = ? AND kind = ${vehicleKinds.vehicle} AND ${lately}`, [
        user.organisation,
      ]),
    newsManager: () =>
      store.count(`resources WHERE org_id = ? AND kind = 'news' AND added > ${since(7)}`, [
        user.organisation,
      ]),
  }
  return Object.fromEntries(
    Object.entries(registers)
      .map(([role, count]) => [modules[role as ModuleRole], count] as const)
      .filter(([module]) => user.may(module, 'view'))
      .map(([module, count]) => [module, count()]),
  )
}

/** Unread messages that fit a test, the newest first. Many others don't displace a call for help. */
function unreadMessages(store: Store, user: SignedIn, test: string): Message[] {
  return store.all<Message>(
    `SELECT * FROM (
       SELECT messages.*, (SELECT first_name || ' ' || last_name FROM users WHERE id = sender_id) AS sender
       FROM ${waiting} AND read = 0 AND ${test} ORDER BY ${isCall} DESC, date DESC, id DESC LIMIT ${LONG})
     ORDER BY date DESC, id DESC`,
    [user.id],
  )
}

export const unreadMails = (store: Store, user: SignedIn) =>
  unreadMessages(store, user, "type = 'inmail'").map(mailRow)

/** Calls for help are for everybody, other alerts for whoever may look at them. */
export function unreadAlerts(store: Store, user: SignedIn) {
  const test = user.may(modules.alertNotification, 'view') ? isAlert : isCall
  const messages = unreadMessages(store, user, test)
  const open = readableIncidents(
    store,
    user,
    messages.map(({ record_id }) => record_id ?? 0),
  )
  return messages.map((message) => alertRow(message, open))
}

/** Somebody has closed an alert as it was at a time: one that says something new since stays. */
export function closeAlert(store: Store, user: SignedIn, { unique_id, sent }: Record<string, unknown>): void {
  store.run(
    `UPDATE message_copies SET read = 1 WHERE user_id = ? AND message_id IN
       (SELECT id FROM messages WHERE ${isAlert} AND id = ? AND date = ?)`,
    [user.id, Number(unique_id) || 0, String(sent)],
  )
}

const mailRow = ({ id, sender_id, sender, date, subject, content }: Message) => ({
  unique_id: id,
  user_id: sender_id,
  name: sender,
  time: shownTime(date),
  description: `${subject}${/[.?!]$/.test(subject) ? '' : '.'} ${plain(content)}`,
})

function alertRow(message: Message, open: number[]) {
  const { id, type, date, subject, content, module, record_id, details } = message
  const isClosed = module === modules.incidentReport && !open.includes(record_id ?? 0)
  const { icon, color, type: look } = JSON.parse(details)
  return {
    unique_id: id,
    title: type === 'notification' ? 'Notification' : 'Alert',
    type: look ?? 'alert',
    icon: icon ?? 'campaign',
    color: color ?? '#7a4a00',
    time: shownTime(date),
    name: subject,
    description: content,
    sent: date,
    alert_type: module,
    // Nothing leads to what would be refused.
    row_id: isClosed ? null : record_id,
  }
}

/** The open tasks of somebody, the most urgent first. */
export function openTasks(store: Store, user: SignedIn) {
  return store
    .all<{ id: number; title: string; description: string; deadline: string | null }>(
      `SELECT id, title, description, deadline FROM tasks WHERE ${open} ORDER BY deadline IS NULL, deadline, id LIMIT ${LONG}`,
      [user.id],
    )
    .map(({ id, title, description, deadline }) => ({
      unique_id: id,
      title,
      content: description,
      date: shownDate(deadline),
    }))
}

/** Announcements that somebody hasn't had yet. `told` are the ids of toasts that have reached their device, and of what they have read in a dialog. */
export function announcements(store: Store, user: SignedIn, shown_as: 'toast' | 'dialog', told: unknown) {
  store.run(
    `INSERT OR IGNORE INTO announcement_readers (announcement_id, user_id)
     SELECT id, ? FROM announcements WHERE org_id = ? AND shown_as = ? AND id IN (SELECT value FROM json_each(?))`,
    [user.id, user.organisation, shown_as, JSON.stringify(idsOf(String(told ?? '').split(',')))],
  )
  return store
    .all<{ id: number; date: string }>(
      `SELECT id, type, title, description, date FROM announcements WHERE org_id = ? AND shown_as = ? AND date <= ${NOW}
       AND id NOT IN (SELECT announcement_id FROM announcement_readers WHERE user_id = ?) ORDER BY date, id`,
      [user.organisation, shown_as, user.id],
    )
    .map(({ id, date, ...row }) => ({ unique_id: id, time: shownTime(date), ...row }))
}
