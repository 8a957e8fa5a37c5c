import { joined, type Clause } from '../conditions'

/** A column of texts, or one of ids with the table whose names they stand for. */
type Column = string | readonly [id: string, table: string, name?: string]

/** More words than these make no search narrower, and none is that long. */
const MOST = 6
const LONGEST = 100

/** Fits rows in which every word of a text is found, each in whatever column. */
export function withWords(text: unknown, columns: readonly Column[]): Clause {
  const words = String(text ?? '')
    .split(/\s+/)
    .filter(Boolean)
    .slice(0, MOST)
    .map((word) => word.slice(0, LONGEST))
  if (!words.length) return { sql: '1', values: [] }
  return joined(
    words.map((word) =>
      joined(
        columns.map((column) => contains(column, word)),
        ' OR ',
      ),
    ),
    ' AND ',
  )
}

function contains(column: Column, word: string): Clause {
  const values = [`%${word.replace(/[\\%_]/g, '\\$&')}%`]
  if (typeof column === 'string') return { sql: `${column} LIKE ? ESCAPE '\\'`, values }
  // The names are looked through once, not for each row.
  const [id, table, name = 'name'] = column
  return { sql: `${id} IN (SELECT id FROM ${table} WHERE ${name} LIKE ? ESCAPE '\\')`, values }
}
