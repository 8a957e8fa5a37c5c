import type { Id } from '@/core/ids'
import type { SearchQuery } from '@/shared/search/rows/requests'
import type { BuilderQuery, SearchColumn } from './builderQuery'
import { searchColumns } from './columns'
import type { Search } from './inForce'
import { translate } from './translate'

/** A kind of record that people search for. */
export interface SearchKind {
  role: Search['role']
  /** What it can be searched by. */
  columns(): Promise<SearchColumn[]>
  /** As its search engine wants to be asked; on request only for records of a category. */
  translate(builder: Partial<BuilderQuery>, category?: Id): SearchQuery
}

export const incidentSearch: SearchKind = { role: 'incidentReport', columns: searchColumns, translate }
