import { same } from '@/core/compare'
import type { Id } from '@/core/ids'
import { modules } from '@/core/modules'
import type { FeedMessage, FeedType } from '@/elements/header/message'
import { inComimgMsg } from '@/shared/application/feeds/counts'
import { canOpenRecord, openRecord } from '@/shared/application/navigation/openRecord'
import { router } from '@/shared/application/navigation/router'
import type { Alert } from './feeds'

/** The message centre, with a message or one of its lists. */
const openMessages = async (query: { type: string; id?: Id }) =>
  void (await router.push({ path: '/inboxView', query }))

const modulesOf: Record<FeedType, number> = {
  email: modules.inMail,
  alert: modules.alertNotification,
  task: modules.taskCheckLists,
}

/** Whether there is a screen for the messages of a feed. */
export const canOpenMessage = (type: FeedType) => canOpenRecord(modulesOf[type], 1)

const openers: Record<FeedType, (message: FeedMessage) => Promise<void>> = {
  email: ({ unique_id: id }) => openMessages({ type: 'inbox', id }),
  alert: ({ title, unique_id: id }) =>
    openMessages({ type: title === 'Notification' ? 'notification' : 'alert', id }),
  task: ({ unique_id }) => openRecord(modules.taskCheckLists, unique_id),
}

/** Opens what somebody picked from a feed. */
export const openNotfication = (type: FeedType, message: FeedMessage) => openers[type](message)

/** Opens the one message that still has to be confirmed, or the list of several. */
export function viewMessage(): Promise<void> {
  const { count = 0, data = [] } = inComimgMsg.value.mandatory ?? {}
  return openMessages(count === 1 ? { type: 'inbox', id: data[0]?.message_id } : { type: 'mandatory' })
}

const records: number[] = [modules.incidentReport, modules.offender, modules.taskCheckLists]

/** Whether an alert is about something that can be opened. */
export const isAboutRecord = ({ alert_type, row_id }: Alert) =>
  [...records, modules.inMail].some(
    (module) => same(module, alert_type) && canOpenRecord(module, row_id ?? 0),
  )

/** Opens what an alert is about. */
export async function viewAlertDetail2({ alert_type, row_id }: Alert): Promise<void> {
  if (!row_id) return
  if (same(alert_type, modules.inMail)) await openMessages({ type: 'inbox', id: row_id })
  else if (records.some((module) => same(module, alert_type))) await openRecord(alert_type!, row_id)
}
