import { reactive } from 'vue'
import type { Id } from '@/core/ids'
import { filterPreselection } from '@/shared/device/lists/lists'
import { loadPage, noneFound } from '@/shared/records/pages'
import type { Asked, Register, Tab } from '@/shared/records/register'
import { loadCategories, type ResourceKind, type ResourceRow } from './kinds'

/** Where somebody works, as the server knows it; it goes with each search by places. */
async function ownPlaces(): Promise<Record<string, Id[]>> {
  const selection = (await filterPreselection.get())?.location_selection ?? []
  const named = { country: 'country_vns', region: 'region_vns', zone: 'zone_vns', venue: 'id' } as const
  return Object.fromEntries(
    Object.entries(named).map(([place, field]) => [
      place,
      selection.map((one) => one[field]).filter((id): id is Id => !!id),
    ]),
  )
}

const chosenPlaces = ['country', 'region', 'venue', 'sector', 'organisation']

/** What was searched for last: words, or places. */
async function searched({ prefix }: ResourceKind, { search: { name, ...filter } }: Asked): Promise<object> {
  if (name) return { 'search-text': name, type: 1 }
  const chosen = chosenPlaces.filter((place) => filter[place]).map((place) => [prefix + place, filter[place]])
  return { ...(await ownPlaces()), ...Object.fromEntries(chosen), type: 2 }
}

/** A library of the organisation. At first it shows everything; a category narrows whatever was searched for last. */
export function resourceRegister(kind: ResourceKind): Register<ResourceRow> {
  const found = reactive<{ categories: Tab[] }>({ categories: [] })
  // The list is of use without them.
  loadCategories(kind).then(
    (categories) => (found.categories = categories),
    () => {},
  )
  let search = {}
  return {
    role: kind.role,
    title: kind.title,
    family: 'resources',
    without: ['type', 'category'],
    rowKey: 'id',
    async load(asked, at, signal) {
      if (asked.searching) search = await searched(kind, asked)
      const parameters = asked.tab ? { ...search, 'category-id': asked.tab, type: 3 } : search
      const requestType = kind.requestType
      return loadPage<ResourceRow>(kind.list, at, { parameters, requestType, signal }).catch(noneFound)
    },
    columns: [
      { name: 'title', label: 'Title', sorts: ['title'] },
      { name: 'category', label: 'Category', sorts: ['category'] },
      { name: 'date', label: 'Added' },
    ],
    tabs: () => (found.categories.length ? [{ name: '', label: 'All' }, ...found.categories] : []),
    words: `Search ${kind.title.toLowerCase()}`,
    takesTurns: true,
    bookmarks: kind.bookmark,
    changing: true,
  }
}
