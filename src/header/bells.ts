import { label } from '@/core/labels'
import type { Loaded } from '@/core/loaded'
import { hasNotificationPermission, moduleName } from '@/core/menus'
import type { ModuleRole } from '@/core/modules'
import type { FeedMessage, FeedType } from '@/elements/header/message'
import type { SymbolName } from '@/elements/shell/symbols'
import { inComimgMsg } from '@/shared/application/feeds/counts'
import { alerts, emails, tasks } from '@/shared/application/feeds/feeds'
import { canOpenMessage } from '@/shared/application/feeds/opening'

/** A way of the header to what is new in a module. */
export interface Bell {
  role: ModuleRole
  /** Begins the ids of its elements. */
  actionid: string
  type: FeedType
  icon: SymbolName
  /** For messages that have no icon. */
  itemIcon?: SymbolName
  count: 'email_count' | 'unread_alert_count' | 'task_count'
  list: Loaded<FeedMessage[]>
  /** The label for an empty list. */
  nothing: number
}

const bells: Bell[] = [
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

/** The bells of the person who is signed in, in their order. */
export const shownBells = () => bells.filter(({ role }) => hasNotificationPermission(role))

/** What the list behind a bell shows. */
export function newsOf({ role, type, count, list, nothing }: Bell) {
  return {
    type,
    count: inComimgMsg.value[count],
    messages: list.value,
    loading: list.state === 'loading',
    failure: list.state === 'failed' ? list.failure : undefined,
    whole: !canOpenMessage(type),
    labels: {
      TITLE: moduleName(role),
      YOUHAVE: label('app_common', 2859),
      NO_RECORDS: label('app_common', nothing),
      ...(type === 'task' && { DATE_REQUIRED: `${label('app_common', 2857)} : ` }),
    },
  }
}
