import { dataBaseObj, type CacheTable } from '@/core/tables'
import { documentsOf, withoutGaps, type Parts } from './documents'

export interface Delivery {
  /** The server's answer as it came: the full configuration, or one part of it. */
  answer: Blob
  /** The name of that one part. */
  part?: string
  /** What else belongs to it, by the table that keeps it. */
  beside?: Partial<Record<CacheTable, unknown>>
}

/** Whoever wants these next asks for them anew: they offer what the configuration has. */
const outdated = {
  elasticSearchConfig: undefined,
  elasticSearchTaskConfig: undefined,
  countryStateVenuZoneCity: undefined,
}

/** Writes what the server sent into the device's tables, all of it or nothing. */
export async function keep({ answer, part, beside }: Delivery): Promise<void> {
  const document = JSON.parse(await answer.text())
  const parts: Parts | undefined = part ? { [part]: document } : document.data
  if (!parts) throw new Error('The server sent none.')
  await dataBaseObj.replaceDocuments({
    ...(!part && outdated),
    ...documentsOf(withoutGaps(parts)),
    ...beside,
  })
}
