import { unparse } from 'papaparse'
import {
  cellOf,
  kindOf,
  textOf,
  type CellComponents,
  type GridColumn,
  type GridRow,
  type GridSource,
} from './column'
import type { GridSettings } from './settings'

const AT_ONCE = 4

/** The whole filtered list, in blocks as large as a service gives them: each may cost it a search of its own. */
export async function allRows(
  source: GridSource,
  { filters, sort }: Pick<GridSettings, 'filters' | 'sort'>,
  signal: AbortSignal,
  loaded: (rows: number) => void = () => {},
  block = 1000,
): Promise<GridRow[]> {
  const all: GridRow[] = []
  for (let ended = false; !ended;) {
    const pages = await Promise.all(
      // A list of one block is asked for only once.
      Array.from({ length: all.length ? AT_ONCE : 1 }, (_, place) =>
        source(all.length + place * block, block, filters, sort[0], signal),
      ),
    )
    all.push(...pages.flatMap(({ rows }) => rows))
    loaded(all.length)
    const { rows, total } = pages.at(-1)!
    ended = total === undefined ? rows.length < block : all.length >= total || !rows.length
  }
  return all
}

/** The rows with the columns that are shown in words. What a spreadsheet would take for a formula stays a text. */
export function csvOf(
  columns: readonly GridColumn[],
  cells: CellComponents,
  rows: readonly GridRow[],
): string {
  const written = columns.filter((column) => !column.hide && !column.pinned && kindOf(cells, column).text)
  return unparse(
    [
      written.map(({ headerName }) => headerName),
      ...rows.map((row) => written.map((column) => textOf(cells, column, row) || zero(column, row))),
    ],
    { escapeFormulae: true },
  )
}

/** Lists show a zero as nothing; in a file it counts. */
function zero(column: GridColumn, row: GridRow): string {
  return cellOf(column, row).value === 0 ? '0' : ''
}
