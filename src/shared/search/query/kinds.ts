import type { Id } from '@/core/ids'
import { withinCategory } from '@/shared/search/engine/incidents'
import type { SearchQuery } from '@/shared/search/engine/query'
import type { BuilderQuery, SearchColumn } from './builderQuery'
import { searchColumns, taskColumns } from './columns'
import type { Search } from './inForce'
import { incidentEngine, taskEngine, translate } from './translate'

/** A kind of record that people search for. */
export interface SearchKind {
  role: Search['role']
  /** What it can be searched by. */
  columns(): Promise<SearchColumn[]>
  /** As its search engine wants to be asked; on request only for records of a category. */
  translate(builder: Partial<BuilderQuery>, category?: Id): SearchQuery
}

export const incidentSearch: SearchKind = {
  role: 'incidentReport',
  columns: searchColumns,
  translate: (builder, category) => withinCategory(translate(builder, incidentEngine), category),
}

export const taskSearch: SearchKind = {
  role: 'taskCheckLists',
  columns: taskColumns,
  translate: (builder) => translate(builder, taskEngine),
}
