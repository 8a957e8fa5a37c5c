import { same } from '@/core/compare'
import type { ModuleEntry } from '@/core/configuration'
import type { Id } from '@/core/ids'
import { hasViewPermission, menus, moduleName } from '@/core/menus'
import { sections, type ModuleRole } from '@/core/modules'
import { can } from '@/core/rights'
import type { SymbolName } from '@/elements/shell/symbols'
import { formOf, placeOf, rolesIn, type AddForm, type Section } from './modules'
import { canOpen } from './router'

/** A screen that the user may open, as menus and homes offer it. */
export interface OpenScreen {
  /** What the menu entry is found by. */
  actionId: string
  role?: ModuleRole
  /** The organisation's own name for it. */
  title: string
  icon: string
  path: string
  /** What it is for, in the organisation's words. */
  hint?: string
  /** It shows a part of what the screen before it does. */
  isPart?: boolean
}

/** The form for a new record of a module, as far as the user may fill it in. */
export function addFormOf(role: ModuleRole): AddForm | undefined {
  const form = formOf(role)
  if (!form || !menus.byRole[role] || !can(role, 'add') || !canOpen(form.path)) return undefined
  return { ...form, title: addTitle(form.title, moduleName(role)) }
}

/** "Add vehicle", unless the organisation calls vehicles something else. */
export function addTitle(title: string, module: string): string {
  const word = title.split(' ').at(-1)!
  return !title.startsWith('Add ') || module.toLowerCase().includes(word) ? title : `Add to ${module}`
}

/** Whether the user may report incidents of some category. */
export const mayReport = () => menus.hasAddAccess && canOpen('/createIncident')

/** Where a module's list opens. */
export const listOf = (role: ModuleRole): string | undefined => placeOf(role)?.list

/** The sections in the order in which people find them; those of the organisation's own pages come last. */
const looks: [Section, icon: SymbolName, actionId: string][] = [
  ['security', 'shield', 'sideMenuSecurity'],
  ['commsTask', 'forum', 'sideMenuCommsTask'],
  ['resources', 'menu_book', 'sideMenuResource'],
  ['employment', 'badge', 'sideMenuEmployment'],
  ['reporting', 'bar_chart', 'sideMenuReporting'],
]

/** A section with the screens that the user may open there. */
export interface OpenSection {
  /** Its name in addresses, or its number. */
  key: string
  title: string
  icon: string
  actionId: string
  screens: OpenScreen[]
}

/** The sections in which the user finds something. */
export function openSections(): OpenSection[] {
  const own = Object.keys(menus.bySection).filter((key) => !(key in sections))
  return [...looks, ...own.map((key) => [key, 'article', `sideMenuSection${key}`])].flatMap(
    ([key, icon, actionId]) => {
      const entry = menus.bySection[key]
      const screens = entry?.shown ? screensOf(key) : []
      if (!entry || !screens.length) return []
      return [{ key, title: entry.name, icon: entry.page_icon || icon, actionId, screens }]
    },
  )
}

/** The screens of a section that exist and that the user may open, the organisation's own pages last. */
function screensOf(section: string): OpenScreen[] {
  const screens = rolesIn(section).flatMap((role): OpenScreen[] => {
    const { list: path, icon, actionId } = placeOf(role)!
    const { name, hint, page_icon } = menus.byRole[role] ?? {}
    const screen = { actionId, role, title: name ?? '', icon: page_icon || icon, path, hint }
    const offered = hasViewPermission(role) && canOpen(path) ? [screen] : []
    if (role === 'incidentReport') return [...offered, ...incidentCategories(offered.length > 0)]
    // Whoever may only add to a module finds its form in place of its list.
    const form = can(role, 'view') ? undefined : addFormOf(role)
    return form ? [{ ...screen, ...form }] : offered
  })
  const id = sections[section as Section] ?? section
  return [...screens, ...ownPages(id)]
}

function incidentCategories(isPart: boolean): OpenScreen[] {
  return menus.incidentCategories
    .filter((category) => [1, 3].some((code) => same(code, category.access_permission)))
    .map(({ id, name, hint, app_icon_ref }) => ({
      actionId: `sideMenuItemIncidentView${id}`,
      title: name,
      icon: app_icon_ref || 'flag',
      path: `/incidentView/${encodeURIComponent(id)}`,
      hint: hint || moduleName('incidentReport'),
      isPart,
    }))
    .filter(({ path }) => canOpen(path))
}

/** Where one of the organisation's own pages opens: with the list of those within it, where it has any. */
export const pageAddress = ({ page_id, has_child }: ModuleEntry) =>
  `/dynamicDashboard/${encodeURIComponent(page_id!)}/${same(has_child, 1) ? 1 : 0}`

function ownPages(section: Id): OpenScreen[] {
  return menus.dynamicPages
    .filter((page) => page.shown && same(page.section_menu_link, section))
    .map((page) => ({
      actionId: `sideMenuItemPage${page.id}`,
      title: page.name,
      icon: page.page_icon || 'article',
      path: pageAddress(page),
      hint: page.hint,
    }))
    .filter(({ path }) => canOpen(path))
}
