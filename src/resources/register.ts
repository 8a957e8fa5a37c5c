import type { Id } from '@/core/ids'
import { Loaded } from '@/core/loaded'
import { filterPreselection } from '@/shared/device/lists/lists'
import { loadPage, noneFound } from '@/shared/records/pages'
import type { Asked, Register } from '@/shared/records/register'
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

/** What a library is asked for: words or places, whichever were searched for last, and a category of these. */
export async function parametersOf(
  { prefix }: ResourceKind,
  { tab, searching, search: { name, ...filter } }: Asked,
): Promise<object> {
  const chosen = chosenPlaces.filter((place) => filter[place]).map((place) => [prefix + place, filter[place]])
  let search: Record<string, unknown> = {}
  if (name) search = { 'search-text': name, type: 1 }
  else if (chosen.length) search = { ...(await ownPlaces()), ...Object.fromEntries(chosen), type: 2 }
  if (!tab && (searching || !search.type)) return search
  return { ...search, 'category-id': tab || 0, type: (searching && search.type) || 3 }
}

/** A library of the organisation. At first it shows everything. */
export function resourceRegister(kind: ResourceKind): Register<ResourceRow> {
  const categories = new Loaded(() => loadCategories(kind))
  return {
    role: kind.role,
    title: kind.title,
    family: 'resources',
    // Zones and areas would narrow nothing.
    without: ['type', 'category', 'zone', 'by_venu_details'],
    isEverywhere: () => true,
    rowKey: 'id',
    async load(asked, at, signal) {
      // The list is of use without them.
      if (categories.state === 'idle' || categories.state === 'failed') void categories.refresh()
      const parameters = await parametersOf(kind, asked)
      const requestType = kind.requestType
      return loadPage<ResourceRow>(kind.list, at, { parameters, requestType, signal }).catch(noneFound)
    },
    columns: [
      { name: 'title', label: 'Title', sorts: ['title'] },
      { name: 'category', label: 'Category', sorts: ['category'] },
      { name: 'date', label: 'Added' },
    ],
    tabs: () => (categories.value?.length ? [{ name: '', label: 'All' }, ...categories.value] : []),
    words: 'Title or text',
    takesTurns: true,
    bookmarks: kind.bookmark,
  }
}
