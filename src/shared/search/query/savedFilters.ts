import { address, constanObject } from '@/core/addresses'
import { listOf } from '@/core/compare'
import type { Id } from '@/core/ids'
import { modules } from '@/core/modules'
import { untilGone, webRequestObject } from '@/core/requests'
import { WebRequestType } from '@/core/requestTypes'
import { Sent } from '@/shared/forms/entries/entry'
import { builderQuery, joinedOperands, type BuilderQuery } from './builderQuery'
import type { Search } from './inForce'
import type { SearchKind } from './kinds'

/** A search that somebody keeps at the server. */
export interface SavedFilter {
  id: Id
  name: string
  /** The number of its module. */
  type: Id
}

export async function listFilters({ role }: SearchKind): Promise<SavedFilter[]> {
  const url = address(constanObject.LIST_DASHBOARD_WIDGETS_FILTERS, modules[role])
  const type = 'listSavedFilters'
  return listOf((await webRequestObject.postRequest<{ data: SavedFilter[] }>('GET', url, null, type)).data)
}

/** Keeps a search under a name: as a new filter, or in place of the given one. */
export async function saveFilter(
  { role, translate }: SearchKind,
  name: string,
  builder: BuilderQuery,
  to: Sent | SavedFilter,
): Promise<void> {
  const data = builderQuery(joinedOperands(builder))
  const edited = to instanceof Sent ? undefined : to
  const filter = {
    name,
    query: JSON.stringify(translate(data)),
    data: JSON.stringify(data),
    type: edited?.type ?? modules[role],
    ...(edited ? { filter_id: edited.id } : to),
  }
  const type = edited ? WebRequestType.SAVE_EDIT_FILTER : WebRequestType.SAVE_FILTER
  await webRequestObject.postRequest(edited ? 'PUT' : 'POST', constanObject.saveFilter, filter, type)
}

export async function removeFilter({ id }: SavedFilter): Promise<void> {
  const type = WebRequestType.DELETE_SAVED_FILTER
  await untilGone(webRequestObject.postRequest('POST', constanObject.deleteSavedFilter, { id }, type))
}

/**
 * The search that a filter stands for; within a category it finds only what is of that category. What the filter was
 * translated to when it was saved is left alone: it may be from another version, and find something else than it says.
 */
export async function storedSearch(
  { role, translate }: SearchKind,
  { id, name }: SavedFilter,
  category?: Id,
): Promise<Search & { builder: BuilderQuery }> {
  const url = address(constanObject.reApplyFilter, modules[role], id)
  const type = WebRequestType.RE_APPLY_FILTER
  const { data } = await webRequestObject.postRequest<{ data?: { query?: BuilderQuery | null } }>(
    'GET',
    url,
    null,
    type,
  )
  const builder = data?.query
  if (!builder) throw new Error('The server does not know what this filter searches for.')
  return { role, query: translate(builder, category), builder, title: name }
}
