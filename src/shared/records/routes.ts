import type {
  RouteComponent,
  RouteLocationNormalized,
  RouteLocationResolved,
  RouteRecordRaw,
} from 'vue-router'
import type { ModuleRole } from '@/core/modules'
import type { Action } from '@/core/permissions'
import { placeOf } from '@/shared/application/navigation/modules'
import type { Needs } from '@/shared/application/navigation/router'

/** What the address of a register names: its list, a record, or a form. */
export type Pane = 'list' | 'record' | 'add' | 'edit'

export function paneOf({ query }: RouteLocationNormalized | RouteLocationResolved): Pane {
  const { pane, id } = query
  return pane === 'add' || (pane === 'edit' && id) ? pane : id ? 'record' : 'list'
}

const actions: Record<Pane, Action> = { list: 'view', record: 'view', add: 'add', edit: 'edit' }
const NOBODY: Needs = [0, 'view']

/** The one address of a register, whose query names the pane. Nobody gets to panes that it doesn't have. */
export function registerRoute(
  role: ModuleRole,
  panes: Pane[],
  component: () => Promise<{ default: RouteComponent }>,
): RouteRecordRaw {
  return {
    path: placeOf(role)!.list,
    component,
    meta: {
      needs(to) {
        const pane = paneOf(to)
        return panes.includes(pane) ? [role, actions[pane]] : NOBODY
      },
    },
  }
}
