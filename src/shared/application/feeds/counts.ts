import { shallowRef } from 'vue'
import { constanObject } from '@/core/addresses'
import type { Id } from '@/core/ids'
import { Latest } from '@/core/latest'
import { modules, type ModuleRole } from '@/core/modules'
import { webRequestObject } from '@/core/requests'
import { CommsAndTaskWebRequestType } from '@/core/requestTypes'
import { menuAdditions } from '@/shared/application/navigation/additions'

/** How much is new for the person who is signed in. */
export interface Counts {
  email_count?: number
  alert_count?: number
  notification_count?: number
  unread_inmail_count?: number
  unread_notification_count?: number
  unread_alert_count?: number
  task_count?: number
  /** By the number of the module. */
  module_count?: Record<string, number>
  /** Messages that still have to be confirmed. */
  mandatory?: { count: number; data: { message_id: Id; message_subject: string }[] }
}

/** The latest counts. Answers to other requests may bring them too. */
export const inComimgMsg = shallowRef<Counts>({})

/** The modules whose menu entries show how much is new there. */
const counted: ModuleRole[] = [
  'newsManager',
  'faqManager',
  'linksManager',
  'documentsLibrary',
  'videoGalleryManager',
  'venuesManager',
  'alertNotification',
  'staff',
  'inMail',
  'taskCheckLists',
  'incidentReport',
  'comms',
  'victimWitness',
  'offender',
  'vehicle',
  'profile',
  'conferenceBridge',
]

/** The server sends counts now as numbers and now as texts. */
const numbers = (counts: object): Record<string, number> =>
  Object.fromEntries(Object.entries(counts).map(([name, count]) => [name, Number(count) || 0]))

export function showCounts({ module_count, mandatory, ...totals }: Counts): void {
  const byModule = numbers(module_count ?? {})
  inComimgMsg.value = {
    ...numbers(totals),
    module_count: byModule,
    mandatory: mandatory && { ...mandatory, count: Number(mandatory.count) || 0 },
  }
  menuAdditions.counts = Object.fromEntries(
    counted.filter((role) => modules[role] in byModule).map((role) => [role, byModule[modules[role]]]),
  )
}

const loads = new Latest()

/** Asks what is new. Without an answer the earlier counts stay; the next one comes soon. */
export async function getNotificationCount(): Promise<void> {
  const { NotificationCount } = CommsAndTaskWebRequestType
  const url = constanObject.getNotificationCount
  const { data } = await loads.run((signal) =>
    webRequestObject
      .postRequest<{ data?: Counts }>('GET', url, null, NotificationCount, { signal })
      .catch(() => ({ data: undefined })),
  )
  if (data) showCounts(data)
}
