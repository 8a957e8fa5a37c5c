import { digitsToFind } from '../../../src/shared/directory/searched'
import { joined, withWords, type Clause } from '../../clauses'

const numbers = ['work_ext_usr', 'mobile_usr', 'telephone_usr']

const digitsOf = (column: string) =>
  [...' ()+-./'].reduce((number, mark) => `replace(${number}, '${mark}', '')`, column)

/** Fits what a directory itself finds by words: rows that have all of them, or the telephone number. */
export function found(words: unknown, columns: Record<string, string>): Clause {
  const fields = Object.entries(columns)
  const fits = withWords(
    words,
    fields.map(([, column]) => column),
  )
  const number = digitsToFind(String(words ?? ''))
  if (!number) return fits
  const called = fields
    .filter(([field]) => numbers.includes(field))
    .map(([, column]) => ({ sql: `${digitsOf(column)} LIKE ?`, values: [`%${number}%`] }))
  return joined([fits, ...called], ' OR ')
}
