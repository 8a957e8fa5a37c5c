/** A part of a statement with the values bound in it. */
export interface Clause {
  sql: string
  values: unknown[]
}

/** Fits every row. */
export const everything: Clause = { sql: '1', values: [] }

/** All clauses together, in brackets. */
export function joined(clauses: Clause[], operator: ' AND ' | ' OR '): Clause {
  return {
    sql: `(${clauses.map(({ sql }) => sql).join(operator)})`,
    values: clauses.flatMap(({ values }) => values),
  }
}

/** A text as it stands within a pattern of `LIKE … ESCAPE '\'`. */
export const literal = (text: string) => text.replace(/[\\%_]/g, '\\$&')

/** A column of texts, one of ids with the table whose names they stand for, or a test of its own for a word. */
export type Column = string | readonly [id: string, table: string, name?: string] | ((word: string) => Clause)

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
  if (!words.length) return everything
  const anywhere = (word: string) =>
    joined(
      columns.map((column) => contains(column, word)),
      ' OR ',
    )
  return joined(words.map(anywhere), ' AND ')
}

/** Fits rows in which a column has a word. */
export function contains(column: Column, word: string): Clause {
  if (typeof column === 'function') return column(word)
  // The database takes "é" and "É" for two letters.
  const words = /[^\x00-\x7f]/.test(word) ? [word.toLowerCase(), word.toUpperCase()] : [word]
  return joined(
    words.map((one) => like(column, one)),
    ' OR ',
  )
}

function like(column: string | readonly [id: string, table: string, name?: string], word: string): Clause {
  const values = [`%${literal(word)}%`]
  if (typeof column === 'string') return { sql: `${column} LIKE ? ESCAPE '\\'`, values }
  // The names are looked through once, not for each row.
  const [id, table, name = 'name'] = column
  return { sql: `${id} IN (SELECT id FROM ${table} WHERE ${name} LIKE ? ESCAPE '\\')`, values }
}

/** Ids of a table by an index of its letters, which knows nothing shorter than three: those are looked for in a column. */
export const indexed =
  (id: string, index: string, short: string): Column =>
  (word) =>
    word.length < 3
      ? contains(short, word)
      : {
          sql: `${id} IN (SELECT rowid FROM ${index} WHERE ${index} MATCH ?)`,
          values: [`"${word.replaceAll('"', '""')}"`],
        }
