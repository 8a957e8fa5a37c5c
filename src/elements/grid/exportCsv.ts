import { csvRows } from '@/core/csv'
import { JoinedRows } from '@/core/joined'
import { cellOf, kindOf, type CellComponents, type GridColumn, type GridRow, type GridSource } from './column'
import type { GridSettings } from './settings'

/** Small enough that others are answered between two parts. */
const AT_ONCE = 500

/** The whole filtered list as it is while it is read. */
export async function allRows(
  source: GridSource,
  { filters, sort }: Pick<GridSettings, 'filters' | 'sort'>,
  signal: AbortSignal,
  loaded: (rows: number) => void = () => {},
): Promise<GridRow[]> {
  const all: GridRow[] = []
  const list = new JoinedRows<GridRow>((start, limit, ...asked) =>
    source(start, limit, filters, sort, ...asked),
  )
  for (;;) {
    const { rows, total = 0 } = await list.read(all.length, AT_ONCE, signal)
    all.push(...rows)
    loaded(all.length)
    // Only asking again tells whether a part that isn't full was the last one, or all that the service gives at once.
    if (rows.length) continue
    if (all.length >= total) return all
    throw new Error(`Only ${all.length} of ${total} rows came, so nothing was saved. Please try again.`)
  }
}

/** The rows with the columns that are shown in words. */
export function csvOf(
  columns: readonly GridColumn[],
  cells: CellComponents,
  rows: readonly GridRow[],
): string {
  const written = columns.filter((column) => !column.hide && !column.pinned && kindOf(cells, column).text)
  return csvRows([
    written.map(({ headerName }) => headerName),
    ...rows.map((row) => written.map((column) => filedText(cells, column, row))),
  ])
}

/** Lists show a zero as nothing; in a file it counts. */
function filedText(cells: CellComponents, column: GridColumn, row: GridRow): string {
  const { text, filed = text } = kindOf(cells, column)
  const cell = cellOf(column, row)
  return filed?.(cell) || (cell.value === 0 ? '0' : '')
}
