import { modules } from '../../../src/core/modules'
import { taskStatus } from '../../data/fixed/choices'
import { isCall, moduleOf, type MessageType } from '../../data/messages/send'
import { writer } from '../../data/messages/write'
import { assignTask } from '../../data/tasks'
import { Chance } from '../../invented'
import { readableIncidents } from '../../rights'
import type { SignedIn } from '../../sessions'
import type { Store } from '../../store'
import { NOW, plain } from '../../texts'
import { sentTime } from '../../times'

/** Writes down what will happen within the next hour, unless that is done, so that the organisation stays alive. */
export function planAhead(store: Store, user: SignedIn): void {
  const planned = store.one(
    `SELECT 1 FROM messages JOIN message_copies ON message_id = id AND user_id = ? WHERE date > ${NOW}
       AND NOT EXISTS (SELECT 1 FROM comms_notes WHERE reminder_id = messages.id) LIMIT 1`,
    [user.id],
  )
  const venue = store.one('SELECT 1 FROM venues WHERE org_id = ? LIMIT 1', [user.organisation])
  if (planned || !venue) return
  const chance = new Chance(`${user.id} ${Date.now()}`)
  const write = writer(store, user.organisation, chance)
  const happenings: [minutes: number, happen: (date: string, reader: number) => unknown][] = [
    [1, write.mail],
    [2, write.alert],
    [4, (date, reader) => assignTask(store, user.organisation, reader, date, chance)],
    [7, write.question],
    [12, write.rule],
    [20, write.mail],
    [35, write.notice],
    [60, write.mail],
  ]
  store.transaction(() => {
    for (const [minutes, happen] of happenings) {
      happen(sentTime(new Date(Date.now() + minutes * 60_000)), user.id)
    }
  })
}

/** Push messages tell notifications from alerts by a number that is no module. */
const NOTIFICATIONS = 36

const titles: Record<MessageType, string> = {
  inmail: 'New message',
  alert: 'Alert',
  notification: 'Threat alert',
  comms: 'New note',
  report: 'New incident',
}

interface Arrival {
  id: number
  type: MessageType
  subject: string
  content: string
  record_id: number | null
  /** A colleague needs help. */
  is_call: number | null
}

/** Calls for help are told whole, of others what they are about. `open` are the incidents that their reader may look at. */
function toldAs({ id, type, subject, content, record_id, is_call }: Arrival, open: number[]) {
  if (is_call) {
    const modid = String(modules.incidentReport)
    return {
      id: open.includes(record_id ?? 0) ? String(record_id) : '',
      type: 'error',
      modid,
      title: subject,
      message: plain(content),
    }
  }
  return {
    id: String(id),
    type: type === 'inmail' || type === 'comms' ? 'information' : 'warning',
    modid: String(type === 'notification' ? NOTIFICATIONS : moduleOf[type]),
    title: titles[type],
    message: subject,
  }
}

/** What was read or done elsewhere in the meantime is no news. */
const mail = `FROM messages JOIN message_copies ON message_id = id AND user_id = :user AND role <> 'from'
  WHERE is_draft = 0 AND type <> 'report' AND read = 0 AND deleted = 0`
const work = `FROM tasks WHERE assigned_to = :user AND ifnull(given_by, created_by) <> :user
  AND status < ${taskStatus.completed}`
/** When a task came to whoever has it. */
const came = 'ifnull(given, created)'
const known = '(SELECT value FROM json_each(:told))'

/**
 * What reached somebody since they last asked, as a phone hears of it by push messages, and what to ask with next: a
 * moment. When the clock is put back an hour comes twice, and what was told in the first is named behind it.
 */
export function arrived(store: Store, user: SignedIn, asked: string, now: string) {
  const [since, ...told] = asked.split('&')
  const period = { user: user.id, since, now, told: JSON.stringify(told) }
  const messages = store.all<Arrival>(
    `SELECT id, type, subject, content, record_id, ${isCall} AS is_call ${mail}
     AND date > :since AND date <= :now AND 'm' || id NOT IN ${known} ORDER BY date`,
    period,
  )
  const tasks = user.may(modules.taskCheckLists, 'view')
    ? store.all<{ id: number; title: string }>(
        `SELECT id, title ${work} AND ${came} > :since AND ${came} <= :now AND 't' || id NOT IN ${known} ORDER BY ${came}`,
        period,
      )
    : []
  const ahead =
    now < since || told.length
      ? store.all<{ key: string }>(
          `SELECT 'm' || id AS key ${mail} AND date > :now AND (date <= :since OR key IN ${known}) UNION ALL
           SELECT 't' || id AS key ${work} AND ${came} > :now AND (${came} <= :since OR key IN ${known})`,
          period,
        )
      : []
  const calls = messages.filter(({ is_call }) => is_call).map(({ record_id }) => record_id ?? 0)
  const open = readableIncidents(store, user, calls)
  const data = [
    ...messages
      .filter(({ type, is_call }) => is_call || user.may(moduleOf[type], 'view'))
      .map((one) => toldAs(one, open)),
    ...tasks.map(({ id, title }) => ({
      id: String(id),
      type: 'information',
      modid: String(modules.taskCheckLists),
      title: 'New task',
      message: title,
    })),
  ]
  return { data, since: [now, ...ahead.map(({ key }) => key)].join('&') }
}
