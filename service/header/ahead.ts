import { modules } from '../../src/core/modules'
import { sentTime } from '../../src/core/dates'
import { assignTask } from '../data/tasks'
import { Chance } from '../invented'
import type { MessageType } from '../messages/send'
import { writer } from '../messages/write'
import type { SignedIn } from '../sessions'
import type { Store } from '../store'
import { moduleOf, NOW, plain } from './feeds'

/** When something happens after somebody opened the application, in minutes. */
const moments = [1, 2, 4, 7, 12, 20, 35, 60]

/** Writes down what will happen within the next hour, unless that is done, so that the organisation stays alive. */
export function planAhead(store: Store, user: SignedIn): void {
  const planned = store.one(
    `SELECT 1 FROM messages JOIN message_copies ON message_id = id AND user_id = ? WHERE date > ${NOW} LIMIT 1`,
    [user.id],
  )
  if (planned) return
  const chance = new Chance(`${user.id} ${Date.now()}`)
  const write = writer(store, user.organisation, chance)
  const happenings: ((date: string, moment: Date) => void)[] = [
    (date) => write.mail(date, user.id),
    (date) => write.alert(date),
    (_date, moment) => assignTask(store, user.organisation, user.id, moment, chance),
    (date) => write.question(date, user.id),
    (date) => write.rule(date, user.id),
    (date) => write.mail(date, user.id),
    (date) => write.notice(date),
    (date) => write.mail(date, user.id),
  ]
  store.transaction(() =>
    happenings.forEach((happen, index) => {
      const moment = new Date(Date.now() + moments[index]! * 60_000)
      happen(sentTime(moment), moment)
    }),
  )
}

interface Arrived {
  id: number
  type: MessageType
  subject: string
  content: string
  /** The answers to choose from, where it is a question. */
  custom_data: string | null
}

/** What reached somebody between two moments, as a phone hears of it by push messages. */
export function arrived(store: Store, user: SignedIn, since: string, now: string) {
  const messages = store.all<Arrived>(
    `SELECT id, type, subject, content, details ->> 'custom_data' AS custom_data
     FROM messages JOIN message_copies ON message_id = id AND user_id = ? AND role <> 'from'
     WHERE date > ? AND date <= ? AND is_draft = 0 ORDER BY date`,
    [user.id, since, now],
  )
  const tasks = store.all<{ id: number; title: string }>(
    'SELECT id, title FROM tasks WHERE assigned_to = ? AND created > ? AND created <= ? ORDER BY created',
    [user.id, since, now],
  )
  return [
    ...messages.map(({ id, type, subject, content, custom_data }) => ({
      ...(custom_data
        ? { modid: '0', title: subject, message: plain(content) }
        : {
            modid: String(type === 'notification' ? NOTIFICATIONS : moduleOf[type]),
            title: titles[type],
            message: subject,
          }),
      ...{ id: String(id), custom_data },
      type: type === 'inmail' || type === 'comms' ? 'information' : 'warning',
    })),
    ...tasks.map(({ id, title }) => ({
      modid: String(modules.taskCheckLists),
      ...{ id: String(id), title: 'New task', message: title, type: 'information' },
    })),
  ].filter(({ modid }) => modid === '0' || user.may(rightOf(modid), 'view'))
}

/** Push messages tell notifications from alerts by a number that is no module. */
const NOTIFICATIONS = 36
const rightOf = (modid: string) =>
  Number(modid) === NOTIFICATIONS ? modules.alertNotification : Number(modid)

const titles: Record<MessageType, string> = {
  inmail: 'New message',
  alert: 'Alert',
  notification: 'Threat alert',
  comms: 'New note',
}
