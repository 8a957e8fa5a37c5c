/*
 * Turns mouse presses, drags and arrow keys in the grid into a rectangle of marked cells. The
 * handlers in `events` change the range and then call `show`, which brings the `marked` class of
 * the cells and `figures` in line with it. Places are a displayed row index and a column field, so
 * a mark belongs to positions and not to records.
 */
import type {
  CellKeyDownEvent,
  CellMouseDownEvent,
  CellMouseOverEvent,
  FullWidthCellKeyDownEvent,
  GridApi,
} from 'ag-grid-community'
import { nextTick, reactive } from 'vue'
import { cellOf, type GridRow } from './column'
import { CellRange, figuresOf, type Place } from './range'
import type { GridSettings } from './settings'

type Placed = Pick<CellMouseDownEvent<GridRow>, 'rowIndex' | 'column'>

const placeOf = ({ rowIndex, column }: Placed): Place => ({ row: rowIndex!, field: column.getColId() })

/** Cells that somebody marks, by dragging or with Shift and the arrow keys, and what their numbers come to. */
export class Marking {
  figures: ReturnType<typeof figuresOf>
  private readonly range: CellRange

  constructor(
    private readonly settings: GridSettings,
    private readonly grid: () => HTMLElement,
  ) {
    // Hidden columns are left out, so a range drawn across one takes in neither its cells nor its
    // numbers.
    this.range = new CellRange(() => settings.columns.flatMap(({ field, hide }) => (hide ? [] : field)))
    return reactive(this) as this
  }

  /** What the grid has to report. */
  get events() {
    return {
      onCellMouseDown: (cell: CellMouseDownEvent<GridRow>) => {
        if ((cell.event as MouseEvent).shiftKey) this.range.extend(placeOf(cell))
        else this.range.begin(placeOf(cell))
        this.show(cell.api)
      },
      onCellMouseOver: (cell: CellMouseOverEvent<GridRow>) => {
        // `buttons` is a bit mask; 1 means that the main button alone is held.
        if ((cell.event as MouseEvent).buttons !== 1) return
        this.range.extend(placeOf(cell))
        this.show(cell.api)
      },
      onCellKeyDown: async (cell: CellKeyDownEvent<GridRow> | FullWidthCellKeyDownEvent<GridRow>) => {
        const { key, shiftKey } = cell.event as KeyboardEvent
        if (!key.startsWith('Arrow') || !('column' in cell)) return
        // The event names the cell where the key was pressed; the focused cell is read a tick
        // later, once the arrow has moved it.
        await nextTick()
        const now = cell.api.getFocusedCell()
        // Shift and Down in row 2 begins at 2 and extends to 3. The next press finds a size of 2,
        // keeps that beginning and extends to 4.
        if (!this.range.size || !shiftKey) this.range.begin(placeOf(cell))
        if (shiftKey && now) this.range.extend(placeOf(now))
        this.show(cell.api)
      },
      // Scrolling brings in cell elements without the class, so it is set again.
      onViewportChanged: ({ api }: { api: GridApi<GridRow> }) => this.show(api),
    }
  }

  /** Whether more is marked than the cell where somebody clicked. */
  get isMarked(): boolean {
    return this.range.size > 0
  }

  clear(): void {
    this.range.begin()
    this.figures = undefined
  }

  private show(api: GridApi<GridRow>): void {
    const { rows, columns, size } = this.range
    for (const cell of this.grid().querySelectorAll('.ag-cell')) {
      const row = Number(cell.closest('.ag-row')!.getAttribute('row-index'))
      const marked = size > 0 && rows.includes(row) && columns.includes(cell.getAttribute('col-id')!)
      cell.classList.toggle('marked', marked)
    }
    const shown = this.settings.columns.filter(({ field }) => columns.includes(field))
    // Values come from the row data, not the elements, so marked rows out of sight count too.
    const values = (size ? rows : []).flatMap((row) => {
      const data = api.getDisplayedRowAtIndex(row)?.data
      return data ? shown.map((column) => cellOf(column, data).value) : []
    })
    this.figures = figuresOf(values)
  }
}
