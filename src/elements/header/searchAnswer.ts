import type { Id } from '@/core/ids'

/** Something that was found: an incident, which has a reference, or any other record. */
export interface FoundRow {
  id?: Id
  name?: string
  /** Name of the module that the record belongs to. */
  module?: string
  description?: string | null

  inc_id?: Id
  reference?: string
  category?: string
  /** Names of its venues. */
  venue?: string
  name_otc?: string
  type?: string
  status?: string
  date?: string
  reported_by?: string
  /** Address of the picture of its type. */
  type_icon?: string
}

/** What came of a search: rows with "success", else a text that says why there are none. */
export interface SearchAnswer {
  status: string
  data?: FoundRow[] | string
  /** Stands above the rows. */
  title?: string
}
