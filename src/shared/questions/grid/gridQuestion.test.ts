/*
 * Checks on plain objects how cells of a grid are judged open, laid out in rows, changed and
 * coloured.
 */
import { expect, test } from 'vitest'
import { coloursOf, isOpen, rowsOf, withValue } from './gridQuestion'

test.each([
  [0, '', false],
  [1, '0', false],
  [2, '', true],
  [2, '0', false],
  [3, '0', true],
  [3, '2', false],
])('a cell of kind %i that holds %j waits for an answer: %s', (option, value, open) => {
  expect(isOpen({ template_column_option: option, template_column_value: value })).toBe(open)
})

test('a grid question has rows as long as its columns, and colours for what is chosen', () => {
  const options = [
    { id: 1, question_options: 'Good', color: '17734a' },
    { id: 2, question_options: 'Worn', color: 'ffc94d' },
    { id: 3, question_options: 'Other', color: '' },
  ]
  const cell = { template_column_option: 3, template_column_value: '0', template_dropdown_value: options }
  const grid = { columns: Array(3).fill({ template_column_name: '' }), questions: Array(7).fill(cell) }
  expect(rowsOf(grid).map((row) => row.length)).toEqual([3, 3, 1])
  // Without columns the width is 0, which must give no rows rather than a division by zero.
  expect(rowsOf({ ...grid, columns: [] })).toEqual([])

  const answered = withValue(grid, 4, '2')
  expect(rowsOf(answered)[1][1]).toMatchObject({ template_column_value: '2', place: 4 })
  // All seven places hold this one object, so a change made in place would show here.
  expect(grid.questions[4]).toBe(cell)
  // Brightness decides the letters: 17734a comes to about 83, under the limit of 140, and ffc94d
  // to about 203. No option has the id 0, and option 3 has an empty colour.
  const colours = ['0', '1', '2', '3'].map((value) => coloursOf({ ...cell, template_column_value: value }))
  expect(colours).toEqual([
    undefined,
    { color: 'var(--on-slate)', background: '#17734a' },
    { color: 'var(--text)', background: '#ffc94d' },
    undefined,
  ])
})
