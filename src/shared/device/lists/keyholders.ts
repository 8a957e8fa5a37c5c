import type { Id } from '@/core/ids'
import { dataBaseObj } from '@/core/tables'

interface Keyholder {
  /** The venues whose keys this person holds; several in one text are joined by commas. */
  venue_id?: Id | Id[]
}

/** The venues whose keys somebody holds. They come with the configuration and have no download of their own. */
export async function venuesWithKeyholders(): Promise<string[]> {
  const holders = await dataBaseObj.firstRow<Keyholder[] | Record<string, Keyholder>>('keyholders')
  return Object.values(holders ?? {}).flatMap(({ venue_id = [] }) =>
    [venue_id].flat().flatMap((ids) =>
      String(ids)
        .split(',')
        .map((id) => id.trim()),
    ),
  )
}
