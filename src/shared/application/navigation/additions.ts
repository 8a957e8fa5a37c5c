import { shallowReactive } from 'vue'
import type { Code } from '@/core/configuration'
import type { Id } from '@/core/ids'
import type { ModuleRole } from '@/core/modules'
import type { MenuEntry } from '@/elements/shell/menuEntry'

/** What features add to the menus while the application runs. */
export const menuAdditions = shallowReactive<{
  /** The user's dashboards, below "Home". */
  dashboards: MenuEntry[]
  /** Opens the form for a report in a few taps; without it these are not offered. */
  quickAdd?: (chosen: QuickAdd) => void
  /** How much is new in a module. */
  counts: Partial<Record<ModuleRole, number>>
}>({ dashboards: [], counts: {} })

export interface QuickAddOutcome {
  id: Id
  name: string
  /** Whether it has room for a comment. */
  additional_comment?: number | string | boolean
  category: { id: Id; name: string; access_permission: Code }
  question_group: { id: Id } | []
}

/** A type of incident with its outcomes in one category. */
export interface QuickAdd {
  outcomeSet: QuickAddOutcome[]
  typeName: string
  typeId: Id
  icon: string
  /** The own id of one that the server refused, to be corrected. */
  refused?: number
}
