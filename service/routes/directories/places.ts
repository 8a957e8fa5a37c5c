import { everything, joined, type Clause } from '../../clauses'
import { all, idsOf, venuesAt, type Search } from '../../registers'

/** The venues at the places of a filter; areas are kept as ids with commas between them. */
export function placesOf(search: Search): Clause {
  const areas = idsOf(search.by_venu_details).map((id) => ({
    sql: "',' || areas || ',' LIKE ?",
    values: [`%,${id},%`],
  }))
  return all(venuesAt(search), areas.length ? joined(areas, ' OR ') : everything)
}
