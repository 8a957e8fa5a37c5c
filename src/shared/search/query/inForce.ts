import { customRef, type Ref } from 'vue'
import type { HVLConditionList } from '@/shared/search/conditions/conditions'
import { listAddress } from '@/shared/application/navigation/modules'
import { router } from '@/shared/application/navigation/router'
import { besideAddress } from '@/shared/records/kept'
import type { SearchQuery } from '@/shared/search/engine/query'
import type { BuilderQuery } from './builderQuery'

/** What a list shows instead of all its records: what a query finds, or what fits some conditions. */
export interface Search {
  /** What kind of record it is for. */
  role: 'incidentReport' | 'taskCheckLists'
  /** Of the search engine. */
  query?: SearchQuery
  /** Of the list's own request. */
  conditions?: HVLConditionList
  /** What `query` was translated from, for whoever wants to see or change it. */
  builder?: BuilderQuery
  /** Says what is shown, such as "Incidents in Kent". */
  title?: string
}

/** Opens the list of a search's records, or another list of the same kind, with it in force. */
export async function openSearch(search: Search, path = listAddress(search.role)): Promise<void> {
  await router.push({
    path,
    state: { search: JSON.stringify(search) },
    force: true,
  })
}

/**
 * The search in force on the list that is shown; none shows everything. The browser keeps it beside the address, so
 * that Back and a reload find it again.
 */
export function useSearchInForce(role: Search['role']): Ref<Search | undefined> {
  const beside = besideAddress<Search>('search')
  const handed = beside.read()
  let search = handed?.role === role ? handed : undefined
  if (search) beside.write(search)
  return customRef((track, trigger) => ({
    get() {
      track()
      return search
    },
    set(value) {
      search = value
      beside.write(value)
      trigger()
    },
  }))
}
