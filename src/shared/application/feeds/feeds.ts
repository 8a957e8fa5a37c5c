import { shallowReactive } from 'vue'
import { constanObject } from '@/core/addresses'
import { listOf } from '@/core/compare'
import { toldTime } from '@/core/dates'
import type { Id } from '@/core/ids'
import { Loaded } from '@/core/loaded'
import { webRequestObject } from '@/core/requests'
import { CommsAndTaskWebRequestType, type RequestType } from '@/core/requestTypes'
import type { FeedMessage } from '@/elements/header/message'
import { staffPicture } from '@/shared/media/pictures/pictures'

/** A row of the mail feed. */
interface Mail extends FeedMessage {
  /** Who sent it. */
  user_id: Id
}

/** An alert, with the record that it is about. */
export interface Alert extends FeedMessage {
  /** How it is to be shown, such as "warning". */
  type?: string
  /** By the service's clock, to the second: when it said what it says now. */
  sent?: string
  alert_type?: Id | null
  row_id?: Id | null
}

/** Somebody calls for help. */
export const isUrgent = ({ type }: { type?: string }) => type === 'error'

async function rowsOf<Row extends FeedMessage>(
  url: string,
  requestType: RequestType,
  signal: AbortSignal,
): Promise<Row[]> {
  const answer = await webRequestObject.postRequest<{ data: Row[] | null }>('GET', url, null, requestType, {
    signal,
  })
  // In other words once the day is over.
  return listOf(answer.data).map((row) => ({
    ...row,
    get time() {
      return toldTime(row.time)
    },
  }))
}

const { ListNotificationEmails, ListNotificationAlerts, ListNotificationTask } = CommsAndTaskWebRequestType

export const emails = new Loaded<Mail[]>(async (signal) => {
  const mails = await rowsOf<Mail>(constanObject.getListNotificationEmails, ListNotificationEmails, signal)
  const rows = mails.map((row) =>
    shallowReactive(Object.assign(row, { icon: undefined as string | undefined })),
  )
  for (const row of rows) void staffPicture(row.user_id).then((picture) => (row.icon = picture))
  return rows
})

export const alerts = new Loaded<Alert[]>((signal) =>
  rowsOf(constanObject.getListNotificationAlerts, ListNotificationAlerts, signal),
)

export const tasks = new Loaded<FeedMessage[]>((signal) =>
  rowsOf(constanObject.getListNotificationTask, ListNotificationTask, signal),
)
