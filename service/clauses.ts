import { plainName, standIns, typedText } from '../src/core/plainText'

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
const literal = (text: string) => text.replace(/[\\%_]/g, '\\$&')

/** The signs of a keyboard, each with the one that phones write for it; before a word it is another one. */
const twins: [RegExp, string][] = [
  [/(?<!\S)'/g, '‘'],
  [/'/g, '’'],
  [/-/g, '–'],
]

/** A text in all the ways in which it may have been typed. */
const spellings = (text: string) =>
  twins.reduce(
    (all, [sign, twin]) => [...new Set(all.flatMap((one) => [one, one.replace(sign, twin)]))],
    [text],
  )

/**
 * Letters whose capitals belong to others, too: Greek ends words with one of its own, Turkish has two kinds of i. And
 * signs that stand for one another.
 */
const kin = ['σς', 'iıİ', "'’‘ʼ", '-‐‑–—']

/** The same for `GLOB`, with all forms of each letter. */
const allForms = (text: string) =>
  [...text]
    .map((sign) => {
      const same = [
        sign,
        sign.toLowerCase(),
        ...(kin.find((letters) => letters.includes(sign.toLowerCase()[0])) ?? ''),
      ]
      const forms = new Set(
        same.flatMap((one) => [one, one.toUpperCase()]).filter((one) => [...one].length < 2),
      )
      return forms.size > 1 || '*?['.includes(sign) ? `[${[...forms].join('')}]` : sign
    })
    .join('')

/** Whether a column begins or ends with a text, rather than having it anywhere. */
interface Ends {
  begins?: boolean
  ends?: boolean
}

const around = (pattern: string, any: string, { begins, ends }: Ends) =>
  `${begins ? '' : any}${pattern}${ends ? '' : any}`

/**
 * Fits where a column has a text, whichever letters are capitals and however a phone writes its signs; the database itself
 * knows capitals only of a to z.
 */
export function written(column: string, text: string, place: Ends = {}): Clause {
  const typed = typedText(text)
  if (/[^\x00-\x7f]/.test(typed)) {
    return { sql: `${column} GLOB ?`, values: [around(allForms(typed), '*', place)] }
  }
  const like = (pattern: string): Clause => ({
    sql: `${column} LIKE ? ESCAPE '\\'`,
    values: [around(pattern, '%', place)],
  })
  const fitting = spellings(typed).map((one) => like(literal(one)))
  if (fitting.length < 2) return fitting[0]
  // Any sign in their place rules out nearly all rows, which are many, in one go.
  const roughly = like(literal(typed).replace(/['-]/g, '_'))
  return joined([roughly, joined(fitting, ' OR ')], ' AND ')
}

/** Something by its name: as it stands there, or else as somebody may have typed it. */
export function byName<Row>(find: (named: Clause) => Row[], column: string, name: string): Row[] {
  const known = find({ sql: `${column} = ? COLLATE NOCASE`, values: [name] })
  return known.length ? known : find(written(column, name, { begins: true, ends: true }))
}

/**
 * A column of texts, one of ids with the table whose names they stand for, or a test of its own for a word; `beside` a
 * longer one that one is looked for only in what that finds.
 */
export type Column =
  string | readonly [id: string, table: string, name?: Column] | ((word: string, beside?: boolean) => Clause)

/** More words than these make no search narrower, and none is that long. */
const MOST = 6
const LONGEST = 100

/** Fits rows in which every word of a text is found, each in whatever column. */
export function withWords(text: unknown, columns: readonly Column[]): Clause {
  const words = typedText(text)
    .split(' ')
    .filter(Boolean)
    .slice(0, MOST)
    .map((word) => word.slice(0, LONGEST))
  if (!words.length) return everything
  const isNarrowed = words.some((word) => !isShort(word))
  const anywhere = (word: string) =>
    joined(
      columns.map((column) => contains(column, word, isNarrowed)),
      ' OR ',
    )
  return joined(words.map(anywhere), ' AND ')
}

/** Fits rows in which a column has a word. */
export function contains(column: Column, word: string, beside = false): Clause {
  if (typeof column === 'function') return column(word, beside)
  if (typeof column === 'string') return written(column, word)
  // The names are looked through once, not for each row.
  const [id, table, name = 'name'] = column
  const { sql, values } = contains(name, word)
  return { sql: `${id} IN (SELECT id FROM ${table} WHERE ${sql})`, values }
}

/** Latin letters with their accents, by those that stand for them in names. */
const accented: Record<string, string> = {}
for (const [first, last] of [
  [0xc0, 0x24f],
  [0x1e00, 0x1eff],
]) {
  for (let code = first; code <= last; code++) {
    const letter = String.fromCharCode(code)
    const plain = plainName(letter)
    if (/^[a-z]$/.test(plain)) accented[plain] = (accented[plain] ?? '') + letter
  }
}

/** What a column has, with the first of each pair written as the second, and left out where it stands alone. */
const rewritten = (column: string, signs: (string | string[])[]) =>
  signs.reduce<string>((text, [sign, other = '']) => `replace(${text}, '${sign}', '${other}')`, column)

const lettersInNames = Object.entries(standIns).flatMap(([letter, plain]) => [
  [letter, plain],
  [letter.toUpperCase(), plain],
])

/** What a column has, without letters that stand for others in names. */
export const spelledOutIn = (column: string) => rewritten(column, lettersInNames)

/** Fits where a column has the name of somebody, with or without its accents. */
export function spelled(column: string, text: string, place: Ends = {}): Clause {
  const plain = plainName(text)
  if (/[^\x00-\x7f]/.test(plain)) return written(column, text, place)
  const letters = [...plain].map((sign) => {
    const forms = accented[sign]
    return forms ? `[${sign}${sign.toUpperCase()}${forms}]` : allForms(sign)
  })
  const doubles = lettersInNames.filter(([, two]) => two.length > 1 && plain.includes(two))
  const withAccents = {
    sql: `(${column} GLOB '*[^ -~]*' AND ${rewritten(column, doubles)} GLOB ?)`,
    values: [around(letters.join(''), '*', place)],
  }
  // Most names have none, and are looked through many times quicker as they stand.
  return joined([written(column, plain, place), withAccents], ' OR ')
}

export const names =
  (column: string): Column =>
  (word) =>
    spelled(column, word)

/** What a column has, without some signs. */
export const without = (signs: string, column: string) => rewritten(column, [...signs])

/** Files and copied texts have blanks and dashes that no keyboard writes. */
const BLANKS = ' \u00a0'
const DASHES = '-‐‑–—'

/** A number plate without its blanks and dashes. Most have only those of keyboards, and are looked through thrice as fast. */
export const barePlate = (column: string) =>
  `iif(octet_length(${column}) > length(${column}), ${without(BLANKS + DASHES, column)}, ${without(' -', column)})`

/** What somebody typed of one, to be looked for in that. */
export const typedPlate = (text: string) => typedText(text).replace(/[ -]/g, '') || text

/** A number plate, however many blanks and dashes it was written with. */
export const plates: Column = (word) => written(barePlate('plate'), typedPlate(word))

/**
 * The same for all spellings of a number plate, which differ in blanks and capitals. Dashes tell plates apart: B-AB 123
 * is another car than BA-B 123.
 */
export const samePlate = (plate: string) => rewritten(`upper(${without(BLANKS, plate)})`, ['äÄ', 'öÖ', 'üÜ'])

/** An index of letters knows nothing shorter than three. */
const isShort = (word: string) => [...word].length < 3

/**
 * Ids of a table by an index of the letters in its columns. Shorter words are looked for in the first column, and in all
 * of them among what longer words find.
 */
export const indexed =
  (id: string, index: string, columns: [first: string, ...others: string[]]): Column =>
  (word, beside) =>
    isShort(word)
      ? joined(
          (beside ? columns : columns.slice(0, 1)).map((column) => written(column, word)),
          ' OR ',
        )
      : {
          sql: `${id} IN (SELECT rowid FROM ${index} WHERE ${index} MATCH ?)`,
          values: [
            spellings(word)
              .map((one) => `"${one.replaceAll('"', '""')}"`)
              .join(' OR '),
          ],
        }
