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

/** The whole filtered list, in blocks as large as the service gives them: each may cost it a search of its own. */
export async function allRows(
  source: GridSource,
  { filters, sort }: Pick<GridSettings, 'filters' | 'sort'>,
  signal: AbortSignal,
  loaded: (rows: number) => void = () => {},
  block = 1000,
): Promise<GridRow[]> {
  const all: GridRow[] = []
  let expected = 0
  for (let atOnce = 1; ;) {
    const pages = await Promise.all(
      Array.from({ length: atOnce }, (_, place) =>
        source(all.length + place * block, block, filters, sort[0], signal),
      ),
    )
    const short = pages.findIndex(({ rows }) => rows.length < block)
    // Behind a block that isn't full there may be a gap, so it is gone on from there.
    all.push(...pages.slice(0, short < 0 ? undefined : short + 1).flatMap(({ rows }) => rows))
    loaded(all.length)
    expected = Math.max(expected, pages[0].total ?? 0)
    const came = pages[Math.max(short, 0)].rows.length
    if (!came) break
    // Such a block is the last one, or all that the service gives at once. Only asking again tells.
    if (short >= 0) block = came
    atOnce = short < 0 || all.length < expected ? AT_ONCE : 1
  }
  if (all.length < expected) {
    throw new Error(`Only ${all.length} of ${expected} rows came, so nothing was saved. Please try again.`)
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
