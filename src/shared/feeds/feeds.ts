import { shallowReactive } from 'vue'
import { constanObject } from '@/core/addresses'
import { label } from '@/core/labels'
import { Loaded } from '@/core/loaded'
import { hasNotificationPermission, moduleName } from '@/core/menus'
import type { ModuleRole } from '@/core/modules'
import { webRequestObject } from '@/core/requests'
import { CommsAndTaskWebRequestType, type RequestType } from '@/core/requestTypes'
import type { FeedLabels, FeedMessage, FeedType } from '@/elements/header/message'
import { staffPicture } from '@/shared/pictures/pictures'

/** A row of the mail feed. */
interface Mail extends FeedMessage {
  /** Who sent it. */
  user_id: number | string
}

/** An alert, with the record that it is about. */
export interface Alert extends FeedMessage {
  /** How it is to be shown, such as "warning". */
  type?: string
  alert_type?: number | string | null
  row_id?: number | string | null
}

async function rowsOf<Row>(url: string, requestType: RequestType, signal: AbortSignal): Promise<Row[]> {
  const answer = await webRequestObject.postRequest<{ data: Row[] }>('GET', url, null, requestType, {
    signal,
  })
  return answer.data
}

const { ListNotificationEmails, ListNotificationAlerts, ListNotificationTask } = CommsAndTaskWebRequestType

const emails = new Loaded<Mail[]>(async (signal) => {
  const mails = await rowsOf<Mail>(constanObject.getListNotificationEmails, ListNotificationEmails, signal)
  const rows = mails.map((row) => shallowReactive({ ...row, icon: undefined as string | undefined }))
  for (const row of rows) void staffPicture(row.user_id).then((picture) => (row.icon = picture))
  return rows
})

export const alerts = new Loaded<Alert[]>((signal) =>
  rowsOf(constanObject.getListNotificationAlerts, ListNotificationAlerts, signal),
)

export const tasks = new Loaded<FeedMessage[]>((signal) =>
  rowsOf(constanObject.getListNotificationTask, ListNotificationTask, signal),
)

/** News of one kind, as the header shows them. */
export interface Feed {
  role: ModuleRole
  /** Begins the ids of its elements. */
  actionid: string
  type: FeedType
  icon: string
  itemIcon?: string
  count: 'email_count' | 'unread_alert_count' | 'task_count'
  list: Loaded<FeedMessage[]>
  /** The label for an empty list. */
  nothing: number
}

/** What the header tells of, in the order of its buttons. */
const feeds: Feed[] = [
  {
    role: 'inMail',
    actionid: 'inMail',
    type: 'email',
    icon: 'mail',
    count: 'email_count',
    list: emails,
    nothing: 2862,
  },
  {
    role: 'alertNotification',
    actionid: 'alertNotification',
    type: 'alert',
    icon: 'notifications',
    count: 'unread_alert_count',
    list: alerts,
    nothing: 2860,
  },
  {
    role: 'taskCheckLists',
    actionid: 'taskChecklists',
    type: 'task',
    icon: 'task_alt',
    itemIcon: 'task_alt',
    count: 'task_count',
    list: tasks,
    nothing: 2858,
  },
]

/** The feeds that concern the person who is signed in. */
export const shownFeeds = () => feeds.filter(({ role }) => hasNotificationPermission(role))

export function labelsOf({ role, type, nothing }: Feed): FeedLabels {
  return {
    TITLE: moduleName(role),
    YOUHAVE: label('app_common', 2859),
    NO_RECORDS: label('app_common', nothing),
    ...(type === 'task' && { DATE_REQUIRED: `${label('app_common', 2857)} : ` }),
  }
}
