/*
 * Runs the search clauses against a real in-memory database, since what GLOB and LIKE match is
 * decided there and not in the clause's text. A few names full of accents, dashes and pattern
 * signs are stored once, and each case gives a typed text with the places of the names it should
 * find. The same names are searched twice, as plain text and as names of people.
 */
import { expect, test } from 'vitest'
import { names as spelled, plates, withWords, type Column } from './clauses'
import { Store } from './store'

const store = new Store(':memory:')
store.execute('CREATE TABLE people (name TEXT)')
const names = [
  'Anna Śliwińska',
  'ÖZGÜR ÇELİK',
  'Élysée',
  'Ελλάδα',
  'Straße [é*]',
  'Ann_Lee',
  '王',
  'Γιώργος',
  'O’Brien–Śmith',
  "Pat O'Hara-Lee",
]
for (const name of names) store.insert('people', { name })

/** Whom a text finds in a column, by their places among the names. */
function whoHas(text: string, column: Column): number[] {
  const { sql, values } = withWords(text, [column])
  const rows = store.all<{ name: string }>(`SELECT name FROM people WHERE ${sql}`, values)
  return rows.map(({ name }) => names.indexOf(name))
}

test.each([
  ['śliwińska', [0]],
  ['ANNA ŚLIWIŃSKA', [0]],
  ['özgür', [1]],
  ['éLYSÉE', [2]],
  ['ΕΛΛΆΔΑ', [3]],
  ['straße', [4]],
  ['[é*]', [4]],
  ['é?', []],
  ['n_l', [5]],
  ['王', [6]],
  ['Çelik', [1]],
  ['ΓΙΏΡΓΟΣ', [7]],
  ["o'brien- ", [8]],
  ["O'BRIEN-ś", [8]],
  ['O’Hara–lee\u200b', [9]],
])('%s finds %j', (text, found) => {
  expect(whoHas(text, 'name')).toEqual(found)
})

test.each(['B-AB 123', 'bab123', 'BA–B123', 'b-a'])(
  '%s finds a number plate, however it is written',
  (text) => {
    const { sql, values } = withWords(text, [plates])
    // The first two plates differ only in their dash and blank. The text "b-a" finds both, as it
    // becomes "ba" and they become "BAB123".
    const rows = store.all(
      `SELECT plate FROM (SELECT 'B-AB 123' AS plate UNION SELECT 'B–AB\u00a0123' UNION SELECT 'X-Y 1') WHERE ${sql}`,
      values,
    )
    expect(rows).toEqual([{ plate: 'B-AB 123' }, { plate: 'B–AB\u00a0123' }])
  },
)

test.each([
  ['sliwinska', [0]],
  ['OZGUR celik', [1]],
  ['Élysee', [2]],
  ['[e*]', [4]],
  ['STRASSE', [4]],
  ['straße', [4]],
  ["o'brien-śmith", [8]],
])('by the name %s people are found: %j', (text, found) => {
  // Unlike a plain column, this lets "sliwinska" find Śliwińska and "STRASSE" find Straße.
  expect(whoHas(text, spelled('name'))).toEqual(found)
})
