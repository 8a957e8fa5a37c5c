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
  /** What its writer called it; some have none. */
  title?: string | null
  category?: string | null
  /** Names of its venues. */
  venue?: string | null
  name_otc?: string | null
  type?: string | null
  status?: string
  date?: string
  reported_by?: string | null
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
