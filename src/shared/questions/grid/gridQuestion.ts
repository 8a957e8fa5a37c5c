import { same } from '@/core/compare'
import type { Grid, GridCell } from '@/shared/questions/question'

/** What a cell of a grid question is, by `template_column_option`. */
export const cellKinds = { question: 0, answer: 1, text: 2, choice: 3 } as const

/** Whether a cell waits for an answer. A choice that nobody made yet holds "0". */
export function isOpen({ template_column_option: option, template_column_value: value }: GridCell): boolean {
  const kind = Number(option)
  return kind === cellKinds.text ? !value : kind === cellKinds.choice && (!value || same(value, 0))
}

/** A cell with its place in the question's list. */
export interface PlacedCell extends GridCell {
  place: number
}

/** The cells come row by row in one list; the last row may be shorter. */
export function rowsOf({ columns, questions }: Grid): PlacedCell[][] {
  const width = columns.length
  const cells = questions.map((cell, place) => ({ ...cell, place }))
  return Array.from({ length: width && Math.ceil(cells.length / width) }, (_, row) =>
    cells.slice(row * width, (row + 1) * width),
  )
}

/** The same grid with another value in one cell. */
export function withValue(grid: Grid, place: number, value: string): Grid {
  const questions = grid.questions.map((cell, index) =>
    index === place ? { ...cell, template_column_value: value } : cell,
  )
  return { ...grid, questions }
}

/** The chosen option of a cell; a stored answer has only that one in place of the list. */
export function chosenOf({ template_dropdown_value: options, template_column_value: value }: GridCell) {
  return Array.isArray(options) ? options.find(({ id }) => same(id, value)) : options
}

/** The colours of a cell in which an option is chosen, with letters that stand out from it. */
export function coloursOf(cell: GridCell): { color: string; background: string } | undefined {
  const color = (chosenOf(cell) as { color?: string } | undefined)?.color ?? ''
  if (!/^[\da-f]{6}$/i.test(color)) return undefined
  const [red, green, blue] = [0, 2, 4].map((start) => parseInt(color.slice(start, start + 2), 16))
  const light = red * 0.299 + green * 0.587 + blue * 0.114 > 140
  return { color: light ? 'var(--text)' : 'var(--on-slate)', background: `#${color}` }
}

/** What stands in a cell, for whoever reads the answer. */
export function textOf(cell: GridCell): string {
  if (isOpen(cell)) return ''
  const { template_column_option: option, template_dropdown_value: options, template_column_value } = cell
  const isListed = Number(option) === cellKinds.choice && Array.isArray(options)
  return isListed ? (chosenOf(cell)?.question_options ?? '') : template_column_value
}
