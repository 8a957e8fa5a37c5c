import { digitsToFind, telephones } from '../../../src/shared/directory/searched'
import { joined, names, without, withWords, type Clause } from '../../clauses'

/** Fits what a directory itself finds by words: rows that have all of them, or the telephone number. */
export function found(words: unknown, columns: Record<string, string>): Clause {
  const fields = Object.entries(columns)
  const fits = withWords(
    words,
    fields.map(([, column]) => names(column)),
  )
  const number = digitsToFind(String(words ?? ''))
  if (!number) return fits
  const called = telephones
    .filter((field) => field in columns)
    .map((field) => ({ sql: `${without(' ()+-./', columns[field])} LIKE ?`, values: [`%${number}%`] }))
  return joined([fits, ...called], ' OR ')
}
