import { same } from '@/core/compare'
import { dataBaseObj } from '@/core/tables'

export interface Keyholder {
  /** The venues whose keys this person holds. */
  venue_id?: string | number | (string | number)[]
  [field: string]: unknown
}

/** The keyholders that came with the configuration; they have no download of their own. */
export async function keyholders(): Promise<Keyholder[]> {
  return Object.values(
    (await dataBaseObj.firstRow<Keyholder[] | Record<string, Keyholder>>('keyholders')) ?? {},
  )
}

/** Whether anybody holds the keys of a venue. */
export async function checkKeyholdersForVenue(venue: string | number): Promise<boolean> {
  const venuesOf = ({ venue_id }: Keyholder) =>
    typeof venue_id === 'string' ? venue_id.split(',') : [venue_id].flat()
  return (await keyholders()).some((keyholder) =>
    venuesOf(keyholder).some((id) => same(typeof id === 'string' ? id.trim() : id, venue)),
  )
}
