/*
 * Checks three small helpers of the interface: the letters that stand for a name, the addresses a
 * picture may come from, and the question of a dialog. The last works through a shared list, where
 * the test answers in place of a person.
 */
import { expect, it } from 'vitest'
import { confirm, questions } from './dialogs'
import { initials } from './names'
import { safeSource } from './sources'

it.each([
  ['Callum Frayne', 'CF'],
  ['Ana Maria de la Cruz', 'AC'],
  ['Jo', 'J'],
  ['Unknown male, red cap', '?'],
  ['', '?'],
])('stands for %j with %s', (name, letters) => expect(initials(name)).toBe(letters))

it.each([
  ['https://example.org/a.png', true],
  [' file:///data/a.jpg', true],
  ['content://media/1', true],
  ['data:image/png;base64,iVBORw0KGgo=', true],
  ['./images/logo.png', true],
  ['data:text/html,hello', false],
  ['javascript:alert(1)', false],
  ['java\nscript:alert(1)', false],
  ['', false],
])('lets a picture come from %j: %s', (address, allowed) =>
  expect(safeSource(address) !== undefined).toBe(allowed),
)

it('asks and takes the answer', async () => {
  const asked = confirm({ text: 'Delete this draft?', yes: 'Delete' })
  expect(questions).toMatchObject([{ text: 'Delete this draft?', yes: 'Delete', no: 'No' }])
  // The answer settles the promise and also takes the question off the list.
  questions[0].answer(true)
  expect(await asked).toBe(true)
  expect(questions).toEqual([])
})
