import { address, constanObject } from '@/core/addresses'
import { listOf, same } from '@/core/compare'
import type { ModuleEntry } from '@/core/configuration'
import { escaped } from '@/core/escaped'
import type { Id } from '@/core/ids'
import { labelGroup } from '@/core/labels'
import { menus } from '@/core/menus'
import { webRequestObject } from '@/core/requests'
import { WebRequestType } from '@/core/requestTypes'
import type { Step } from '@/shared/application/navigation/router'
import { pageAddress } from '@/shared/application/navigation/screens'
import { sectionStep } from '@/shared/application/navigation/trail'

/** A page that the organisation wrote itself, as lists and menus have it. */
export type SectionPage = Pick<
  ModuleEntry,
  'name' | 'hint' | 'page_id' | 'page_icon' | 'has_child' | 'section_menu_link'
>

export interface PageDetails {
  name: string
  page_icon?: string
  /** Its content, formatted. */
  data: string
}

/** The menu entry of a page. Its own number may be that of something else. */
export const pageOf = (id: Id) => menus.dynamicPages.find(({ page_id }) => same(page_id, id))

/** Where a page is read, and where the pages within a section or a page are listed. */
export const readingAddress = (id: Id) => `/dynamicDashboard/${encodeURIComponent(id)}/0`
export const listingAddress = (id: Id) => `/dynamicDashboard/${encodeURIComponent(id)}/1`

/** The pages that somebody finds within a section or a page. */
export const pagesWithin = (id: Id) =>
  menus.dynamicPages.filter((page) => page.shown && same(page.section_menu_link, id))

/** The way down to a page: its section, then the pages that it stands in. */
export function trailOfPage(id: Id, below: Id[] = []): Step[] {
  const page = pageOf(id)
  // Whoever arranges pages may have put one into itself.
  if (!page || below.includes(id)) return sectionStep(id)
  const step = { title: page.name, path: pageAddress(page) }
  return [...trailOfPage(page.section_menu_link, [...below, id]), step]
}

export async function listPages(within: Id, signal: AbortSignal): Promise<SectionPage[]> {
  const url = address(constanObject.dynamicDashboardList, within, 1)
  const type = WebRequestType.DYNAMIC_DASHBOARD_LIST
  return listOf(await webRequestObject.postRequest<SectionPage[]>('GET', url, null, type, { signal }))
}

export const pageDetails = (id: Id, signal: AbortSignal) =>
  webRequestObject.postRequest<PageDetails>(
    'GET',
    address(constanObject.dynamicPages, id),
    null,
    'getPageDetails',
    { signal },
  )

/** The organisation's own word that a path names, such as "globalLabels.app_common[2048].lable_name". */
function labelAt(path: string): string {
  if (!/^[\w\s.[\]'"]+$/.test(path)) return ''
  const [group = '', ...names] = path.split(/[\s.[\]'"]+/).filter((name) => name && name !== 'globalLabels')
  const found = names.reduce<unknown>(
    (record, name) =>
      typeof record === 'object' && record && Object.hasOwn(record, name)
        ? (record as Record<string, unknown>)[name]
        : undefined,
    labelGroup(group),
  )
  return typeof found === 'string' ? found : ''
}

/** A page with the labels that it names in double braces; nothing else there means anything. */
export const withLabels = (markup: string) =>
  markup.replace(/\{\{(.*?)\}\}/gs, (_whole, path: string) =>
    // The page may have it between single quotes.
    escaped(labelAt(path)).replaceAll("'", '&#39;'),
  )
