import { computed, proxyRefs } from 'vue'
import { isOn, listOf, same } from './compare'
import {
  configuration,
  type Code,
  type DashboardEntry,
  type ModuleEntry,
  type SectionEntry,
  type SubModuleEntry,
} from './configuration'
import { modules, sections, type ModuleRole } from './modules'
import { can, permission } from './rights'

/** An entry of a menu with its number; `shown` says whether the user finds it there. */
export type MenuEntry<Entry> = Entry & { id: string; shown: boolean }

/** Entries in ascending number, with the permission codes that count as full access in this kind of menu read as 1. */
function fold<Entry extends { access_permission: Code }>(
  entries: Record<string, Entry> | undefined,
  ...codes: number[]
): MenuEntry<Entry>[] {
  return Object.entries(entries ?? {})
    .sort(([a], [b]) => Number(a) - Number(b))
    .map(([id, entry]) => {
      const access_permission = codes.some((code) => same(code, entry.access_permission))
        ? 1
        : entry.access_permission
      return { ...entry, id, access_permission, shown: same(access_permission, 1) }
    })
}

const menu = computed(() => configuration.get('appMenuConfig'))
const roles = Object.fromEntries(Object.entries(modules).map(([role, id]) => [id, role as ModuleRole]))
const fixedSections = Object.fromEntries(Object.entries(sections).map(([name, id]) => [id, name]))

const sectionEntries = computed(() => fold<SectionEntry>(menu.value?.section_menue, 2, 3, 7))
const moduleEntries = computed(() => fold<ModuleEntry>(menu.value?.module_menue, 2, 3))
const incidentCategories = computed(() =>
  fold<SubModuleEntry>(menu.value?.pseudo_modules?.[modules.incidentReport], 2),
)

/** Everything that menus, homes and titles are made of, derived from the downloaded menu configuration. */
export const menus = proxyRefs({
  sections: sectionEntries,
  modules: moduleEntries,
  dashboards: computed(() => fold<DashboardEntry>(menu.value?.dash_menue, 2, 3)),

  /** The categories of incidents that have rights of their own. */
  incidentCategories,

  /** The module entries by role: where screens find their own titles. */
  byRole: computed(
    () =>
      Object.fromEntries(
        moduleEntries.value.filter((entry) => roles[entry.id]).map((entry) => [roles[entry.id], entry]),
      ) as Partial<Record<ModuleRole, MenuEntry<ModuleEntry>>>,
  ),

  /** Pages that the organisation defined itself. */
  dynamicPages: computed(() =>
    moduleEntries.value.filter((entry) => !roles[entry.id] && Number(entry.page_id) > 0),
  ),

  /** The sections by name, and by number those that hold only pages of the organisation. */
  bySection: computed(
    () =>
      Object.fromEntries(
        sectionEntries.value
          .filter((entry) => fixedSections[entry.id] || isOn(entry.pages))
          .map((entry) => [fixedSections[entry.id] ?? entry.id, entry]),
      ) as Record<string, MenuEntry<SectionEntry> | undefined>,
  ),

  /** Whether some category may be added to; without categories nothing forbids it. */
  hasAddAccess: computed(
    () =>
      !incidentCategories.value.length ||
      incidentCategories.value.some((entry) => !same(entry.access_permission, 3)),
  ),

  /** Whether reports may be looked through: not when a category is only to be added to, or limited. */
  hasViewAccess: computed(() =>
    incidentCategories.value.every((entry) => ![6, 7].some((code) => same(code, entry.access_permission))),
  ),
})

/** The organisation's name for a module. */
export function moduleName(role: ModuleRole, text = ''): string {
  return menus.byRole[role]?.name || text
}

/** Whether a module stands in the menus: there to be looked at, not only to be added to. */
export function hasViewPermission(role: ModuleRole): boolean {
  const entry = menus.byRole[role]
  return !!entry && (entry.shown || same(entry.access_permission, 7)) && can(role, 'view')
}

/** Whether the header tells what is new in a module; those who manage it don't want that. */
export function hasNotificationPermission(role: ModuleRole): boolean {
  return !!menus.byRole[role]?.shown && [1, 3].some((code) => same(code, permission(role)))
}

/** Whether the organisation has a module at all. */
export function isInstalled(role: ModuleRole): boolean {
  const installed = listOf(menu.value?.modules_installed as Record<string, { mod_id?: Code }>)
  return installed.some(({ mod_id }) => same(mod_id, modules[role]))
}
