import type { RouteLocationNormalized } from 'vue-router'
import { same } from '@/core/compare'
import { hasViewPermission, menus } from '@/core/menus'
import { modules, type ModuleRole } from '@/core/modules'
import { needsOf, router } from './router'
import { listOf } from './screens'

export interface Step {
  title: string
  /** Where it leads; nowhere for those who may not look at what is there. */
  path?: string
}

/** The section's home, which shows what the section holds. */
export const sectionHome = (section: string) => `/dashboard?section=${encodeURIComponent(section)}`

/** The module that a screen belongs to. */
export function moduleOf(to: RouteLocationNormalized): ModuleRole | undefined {
  const [subject] = needsOf(to) ?? []
  const [module] = [subject].flat()
  return (Object.keys(modules) as ModuleRole[]).find((role) => role === module || same(modules[role], module))
}

/** The way down to a screen: its section, then its module's list. */
export function trailOf(to: RouteLocationNormalized = router.currentRoute.value): Step[] {
  const role = moduleOf(to)
  const entry = role && menus.byRole[role]
  if (!entry) return []
  const [key, section] =
    Object.entries(menus.bySection).find(([, known]) => same(known?.id, entry.section_menu_link)) ?? []
  return [
    ...(key && section ? [{ title: section.name, path: sectionHome(key) }] : []),
    { title: entry.name, path: hasViewPermission(role) ? listOf(role) : undefined },
  ]
}

/** What a screen is called. */
export function titleOf(to: RouteLocationNormalized): string {
  const section = menus.bySection[String(to.query.section)]
  if (section) return section.name
  return to.meta.title ?? trailOf(to).at(-1)?.title ?? ''
}
