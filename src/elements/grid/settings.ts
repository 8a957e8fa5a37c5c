import { reactive } from 'vue'
import type { ColumnState, GridColumn, Sort } from './column'
import { filterText, isSet, type GridFilter, type GridFilters } from './filters'

/** What somebody set in a grid. It outlives new rows and new definitions of the columns, and holds in every layout. */
export class GridSettings {
  filters: GridFilters = {}
  sort: Sort[] = []
  /** The columns as somebody arranged them; nothing while they stand as defined. */
  arrangement?: ColumnState[]

  constructor(private readonly defined: () => readonly GridColumn[]) {
    return reactive(this) as this
  }

  get columns(): GridColumn[] {
    return arranged(this.defined(), this.arrangement)
  }

  /** The columns that somebody may show and hide. */
  get choosable(): GridColumn[] {
    return this.columns.filter(({ pinned }) => !pinned)
  }

  get filterable(): GridColumn[] {
    return this.columns.filter(({ filter }) => filter !== false)
  }

  /** The filters in words. */
  get chosen(): { field: string; label: string }[] {
    return this.columns.flatMap(({ field, headerName }) =>
      this.filters[field] ? [{ field, label: `${headerName}: ${filterText(this.filters[field])}` }] : [],
    )
  }

  /** Changes some filters and keeps the others; what is empty goes. */
  filter(changes: Record<string, GridFilter | undefined>): void {
    const next = Object.fromEntries(
      Object.entries({ ...this.filters, ...changes }).filter(([, filter]) => isSet(filter)),
    ) as GridFilters
    // The same filters again would only load the list anew.
    if (JSON.stringify(next) !== JSON.stringify(this.filters)) this.filters = next
  }

  arrange(columns: ColumnState[]): void {
    const now = columns.map(({ colId, hide }) => ({ colId, hide: !!hide }))
    const before = this.columns.map(stateOf)
    if (JSON.stringify(now) !== JSON.stringify(before)) this.arrangement = now
  }

  show(fields: readonly string[], shown: boolean): void {
    this.arrange(
      this.columns.map((column) =>
        fields.includes(column.field) ? stateOf({ ...column, hide: !shown }) : stateOf(column),
      ),
    )
  }

  /** Puts a column at the place of another. */
  move(field: string, to: string): void {
    const states = this.columns.map(stateOf)
    const place = (wanted: string) => states.findIndex(({ colId }) => colId === wanted)
    const target = place(to)
    if (place(field) < 0 || target < 0) return
    const [moved] = states.splice(place(field), 1)
    states.splice(target, 0, moved)
    this.arrange(states)
  }
}

const stateOf = ({ field, hide }: GridColumn): ColumnState => ({ colId: field, hide: !!hide })

/** The columns in the order and visibility of an arrangement; those that it doesn't know come last. */
function arranged(columns: readonly GridColumn[], arrangement: ColumnState[] = []): GridColumn[] {
  const known = arrangement.flatMap(({ colId, hide }) => {
    const column = columns.find(({ field }) => field === colId)
    return column ? [{ ...column, hide }] : []
  })
  const fields = new Set(arrangement.map(({ colId }) => colId))
  return [...known, ...columns.filter(({ field }) => !fields.has(field))]
}
