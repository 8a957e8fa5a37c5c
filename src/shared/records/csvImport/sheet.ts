import papa from 'papaparse'
import { readCell } from '@/core/csv'

/** What a CSV file holds. Rows are numbered as spreadsheets number them; those without any content are left out. */
export interface Sheet {
  header: string[]
  records: { row: number; cells: string[] }[]
  /** Rows whose cells can't be told apart or don't fit the columns. */
  problems: string[]
}

export function readSheet(text: string): Sheet {
  // Only a file without its empty lines tells for certain what separates the cells.
  const { delimiter } = papa.parse(text, { preview: 10, skipEmptyLines: 'greedy' }).meta
  const { data, errors } = papa.parse<string[]>(text, { delimiter })
  const unclosed = new Set(errors.map(({ row = 0 }) => row + 1))
  const [header = [], ...others] = data.map((cells) => cells.map(readCell))
  const records = others
    .map((cells, index) => ({ row: index + 2, cells }))
    .filter(({ cells }) => cells.some((cell) => cell.trim()))
  const problems = records.flatMap(({ row, cells }) => {
    if (unclosed.has(row)) return `Row ${row}: a quotation mark is missing.`
    const fits = !cells.slice(header.length).some(Boolean)
    return fits ? [] : `Row ${row}: there are ${cells.length} cells, but only ${header.length} columns.`
  })
  return { header, records, problems }
}

/** The text of a file. Spreadsheets save either in UTF-8 or in the old Western encoding. */
export function textOf(content: AllowSharedBufferSource): string {
  try {
    return new TextDecoder('utf-8', { fatal: true }).decode(content)
  } catch {
    return new TextDecoder('windows-1252').decode(content)
  }
}

export const sameHeader = (one: readonly string[], other: readonly string[]) =>
  one.length === other.length && one.every((name, place) => name === other[place])

const MOST = 10

/** What is wrong with a file, one line each and not endlessly. */
export function listed(problems: string[]): string {
  const more = problems.length - MOST
  return [...problems.slice(0, MOST), ...(more > 0 ? [`And ${more} more.`] : [])].join('\n')
}
