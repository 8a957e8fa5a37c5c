import { same } from '@/core/compare'
import type { Id } from '@/core/ids'
import { modules } from '@/core/modules'
import type { FeedMessage, FeedType } from '@/elements/header/message'
import { inComimgMsg } from '@/shared/feeds/counts'
import { openWith } from '@/shared/navigation/handOver'
import { canOpenRecord, openRecord } from '@/shared/navigation/openRecord'
import type { Alert } from './feeds'

type Kind = 'inbox' | 'notification' | 'alert' | 'mandatory'

/** Opens the message centre with a message, or with the list of those to be confirmed. */
function openMessage(headerMessageType: Kind, headerMessageId: Id = ''): Promise<void> {
  const path = headerMessageType === 'mandatory' ? '/inboxView?pane=mandatory' : '/inboxView'
  return openWith(path, { headerMessageType, headerMessageId })
}

const modulesOf: Record<FeedType, number> = {
  email: modules.inMail,
  alert: modules.alertNotification,
  task: modules.taskCheckLists,
}

/** Whether there is a screen for the messages of a feed. */
export const canOpenMessage = (type: FeedType) => canOpenRecord(modulesOf[type], 1)

const openers: Record<FeedType, (message: FeedMessage) => Promise<void>> = {
  email: ({ unique_id }) => openMessage('inbox', unique_id),
  alert: ({ title, unique_id }) =>
    openMessage(title === 'Notification' ? 'notification' : 'alert', unique_id),
  task: ({ unique_id }) => openRecord(modules.taskCheckLists, unique_id),
}

/** Opens what somebody picked from a feed. */
export const openNotfication = (type: FeedType, message: FeedMessage) => openers[type](message)

/** Opens the one message that still has to be confirmed, or the list of several. */
export function viewMessage(): Promise<void> {
  const { count = 0, data = [] } = inComimgMsg.value.mandatory ?? {}
  return count === 1 ? openMessage('inbox', data[0]?.message_id) : openMessage('mandatory')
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
  if (same(alert_type, modules.inMail)) await openMessage('inbox', row_id)
  else if (records.some((module) => same(module, alert_type))) await openRecord(alert_type!, row_id)
}
