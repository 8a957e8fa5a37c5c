import { same } from './compare'
import { configuration, type Code } from './configuration'
import type { Id } from './ids'
import { keys } from './keys'
import { homePages, modules, type ModuleRole } from './modules'
import { allows, type Action } from './permissions'

/** A module by role or number; a category of incidents as [213, category]. */
export type Subject = ModuleRole | Id | readonly [module: number, part: Id]

/** Whether the signed-in user may do this. Routes, menus and buttons all ask here; the server checks again. */
export function can(subject: Subject, action: Action = 'view'): boolean {
  const writes = action !== 'open' && action !== 'view'
  if (writes && Array.isArray(subject) && isReadOnly(subject[1])) return false
  const module = Array.isArray(subject) ? subject[0] : (modules[subject as ModuleRole] ?? subject)
  return allows(permission(subject), action, module)
}

interface Category {
  pk_incident_category: Id
  read_only?: Code
  read_only_access_level?: Id[]
}

/** Whether a category of incidents is closed to new reports on the user's access level, whatever its permission. */
export function isReadOnly(category: Id): boolean {
  const list = configuration.get<{ category?: Category[] }>('reportCategories')?.category
  const known = list?.find(({ pk_incident_category: id }) => same(id, category))
  const levels = same(known?.read_only, 1) && known?.read_only_access_level
  return !!levels && levels.some((level) => same(level, keys.get('access_level')))
}

/** The user's permission code for a subject, as the server sent it. */
export function permission(subject: Subject): Code | undefined {
  const menu = configuration.get('appMenuConfig')
  if (Array.isArray(subject)) return menu?.pseudo_modules?.[subject[0]]?.[subject[1]]?.access_permission
  const id = modules[subject as ModuleRole] ?? subject
  if (Object.values<unknown>(homePages).includes(Number(id))) return menu?.dash_menue?.[id]?.access_permission
  return (
    configuration.get('userInfo')?.app_access_restrictions_user?.[id] ??
    menu?.module_menue?.[id]?.access_permission
  )
}
