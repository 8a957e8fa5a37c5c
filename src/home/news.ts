import type { Loaded } from '@/core/loaded'
import { hasViewPermission } from '@/core/menus'
import type { ModuleRole } from '@/core/modules'
import { network } from '@/core/network'
import { alerts, tasks } from '@/shared/application/feeds/feeds'

/** Nothing new needs no room, and without a network there is only what came before. */
const shows = (role: ModuleRole, list: Loaded<unknown>) =>
  hasViewPermission(role) && !list.empty && (network.online || list.value !== undefined)

export const showsAlerts = () => shows('alertNotification', alerts)
export const showsTasks = () => shows('taskCheckLists', tasks)
