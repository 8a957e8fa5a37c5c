import type { RouteLocationNormalized, RouteLocationResolved } from 'vue-router'
import { same } from '@/core/compare'
import { hasViewPermission, menus } from '@/core/menus'
import { modules, type ModuleRole } from '@/core/modules'
import { canOpen, needsOf, router, type Step } from './router'
import { listOf, openSections } from './screens'

/** The section's home, which shows what the section holds. */
export const sectionHome = (section: string) => `/dashboard?section=${encodeURIComponent(section)}`

/** The module that a screen belongs to. */
export function moduleOf(to: RouteLocationNormalized | RouteLocationResolved): ModuleRole | undefined {
  const [subject] = needsOf(to) ?? []
  const [module] = [subject].flat()
  return (Object.keys(modules) as ModuleRole[]).find((role) => role === module || same(modules[role], module))
}

const sectionKey = (id: unknown) =>
  Object.keys(menus.bySection).find((key) => same(menus.bySection[key]?.id, id))

/** The section that a module belongs to, by its name in addresses. */
export const sectionOf = (role: ModuleRole) => sectionKey(menus.byRole[role]?.section_menu_link)

/** The step to the home of a section, which is named by its number; none where there is no such section. */
export function sectionStep(id: unknown): Step[] {
  const section = sectionKey(id)
  if (!section) return []
  const isOpen = openSections().some(({ key }) => key === section)
  return [{ title: menus.bySection[section]!.name, path: isOpen ? sectionHome(section) : undefined }]
}

/** The way down to a screen: its section, then its module's list. */
export function trailOf(to: RouteLocationNormalized = router.currentRoute.value): Step[] {
  if (to.meta.trail) return to.meta.trail(to)
  const role = moduleOf(to)
  const entry = role && menus.byRole[role]
  if (!entry) return []
  const list = hasViewPermission(role) ? listOf(role) : undefined
  return [
    ...sectionStep(entry.section_menu_link),
    { title: entry.name, path: list && canOpen(list) ? list : undefined },
  ]
}

/** What a screen is called. */
export function titleOf(to: RouteLocationNormalized): string {
  const section = menus.bySection[String(to.query.section)]
  if (section) return section.name
  return to.meta.title ?? trailOf(to).at(-1)?.title ?? ''
}
