import { address, constanObject } from '@/core/addresses'
import type { Id } from '@/core/ids'
import type { Choice } from '@/elements/grid/filters'
import { within, type Find } from '@/elements/select/options'
import { once } from '@/shared/device/lists/once'
import { fetchAllPages, fetchJson, fetchRestBlock } from './requests'

export type { Choice }

/** What can be chosen in a filter, page by page and narrowed by a search text. */
export type Choices = Find<Choice>

/** Choices that are few enough to be loaded at once. */
export function listedChoices(load: () => Choice[] | Promise<Choice[]>): Choices {
  const loaded = once(load)
  let choices: Choice[]
  const find = within(
    () => choices,
    ({ label }) => label,
  )
  return async (...asked) => {
    choices = await loaded()
    return find(...asked)
  }
}

/** The values that an incident column can have, such as "status"; `url` is the incident list's. */
export function incidentChoices(url: string, column: string): Choices {
  return listedChoices(async () => (await fetchJson<{ data: Choice[] }>(address(url, column))).data)
}

export const yesNo = listedChoices(() => [
  { label: 'No', id: 0 },
  { label: 'Yes', id: 1 },
])

/** The paths that only lists of choices use. */
const listPath = (name: string) => `${APP_CONFIG.apiURL}v1/${name}`

export const organisationChoices = listedChoices(async () => {
  const rows = await fetchAllPages<{ name: string; id: Id | Id[] }>(listPath('ListOrganisations/'))
  return rows.map(({ name, id }) => ({ label: name, id }))
})

export const regionChoices = listedChoices(async () => {
  const { data } = await fetchJson<{ data: { id_rgs: Id; name_rgs: string }[] }>(listPath('list-regions/'))
  return data.map(({ id_rgs, name_rgs }) => ({ label: name_rgs, id: id_rgs }))
})

export const venueChoices: Choices = async (search, start, limit, signal) => {
  const { data, totalRowCount } = await fetchRestBlock<{ id: Id; name: string }>(
    constanObject.GET_LIST_VENUES,
    {
      start,
      limit,
      conditions: search ? [{ key: 'name', op: 'contains', value: search }] : [],
      signal,
    },
  )
  return { rows: data.map(({ id, name }) => ({ label: name, id })), total: totalRowCount }
}
