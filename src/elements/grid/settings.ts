import { reactive } from 'vue'
import type { PagedList } from '@/core/loaded'
import type { ColumnState, GridColumn, GridRow, RowAction, Sort } from './column'
import { filterText, isSet, type GridFilter, type GridFilters } from './filters'

/**
 * What somebody set in a grid. It outlives new rows and holds in every layout. A screen that keeps it and hands it to
 * the next grid has that go on where the last one was left.
 */
export class GridSettings {
  filters: GridFilters = {}
  /** What the screen filters itself, as the columns show it; whoever changes it there takes it from the screen. */
  beside?: { filters: () => GridFilters; release: (fields: string[]) => void }
  sort: Sort[] = []
  /** The place of the row with which the shown page begins. */
  firstRow = 0
  /** The rows of the list on a phone, and the place of the first that is in sight there. */
  cards?: PagedList<GridRow>
  topRow = 0
  /** The columns as somebody arranged them, for as long as they are defined as they were then. */
  private own?: { arrangement: ColumnState[]; of: string }

  constructor(private defined: () => readonly GridColumn[] = () => []) {
    return reactive(this) as this
  }

  define(columns: () => readonly GridColumn[]): this {
    this.defined = columns
    return this
  }

  get arrangement(): ColumnState[] | undefined {
    return this.own?.of === this.definition ? this.own.arrangement : undefined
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

  /** What a press on a row does: the same as one on the value that names it. */
  get opens(): RowAction | undefined {
    return this.columns.find(({ cellRendererParams }) => cellRendererParams?.linkAction)?.cellRendererParams!
      .linkAction
  }

  /** The filters in words. */
  get chosen(): { field: string; label: string }[] {
    return this.columns.flatMap(({ field, headerName }) =>
      this.filters[field] ? [{ field, label: `${headerName}: ${filterText(this.filters[field])}` }] : [],
    )
  }

  /** What a column is filtered by, here or by the screen. */
  filterOf(field: string): GridFilter | undefined {
    return this.filters[field] ?? this.beside?.filters()[field]
  }

  /** Changes some filters and keeps the others; what is empty goes. */
  filter(changes: Record<string, GridFilter | undefined>): void {
    const known = this.beside?.filters() ?? {}
    const taken = Object.keys(changes).filter((field) => field in known)
    const next = Object.fromEntries(
      Object.entries({ ...this.filters, ...changes }).filter(([, filter]) => isSet(filter)),
    ) as GridFilters
    // The same filters again would only load the list anew.
    if (JSON.stringify(next) !== JSON.stringify(this.filters)) this.filters = next
    if (taken.length) this.beside!.release(taken)
  }

  arrange(columns: ColumnState[]): void {
    const now = columns.map(({ colId, hide }) => ({ colId, hide: !!hide }))
    const before = this.columns.map(stateOf)
    if (JSON.stringify(now) !== JSON.stringify(before)) this.own = { arrangement: now, of: this.definition }
  }

  /** Forgets the place in the list: the next grid begins at its start, with rows of its own. */
  leave(): void {
    this.firstRow = 0
    this.cards = undefined
  }

  /** Shows the columns as they are defined. */
  restore(): void {
    this.own = undefined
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

  private get definition(): string {
    return JSON.stringify(this.defined().map(stateOf))
  }
}

const stateOf = ({ field, hide }: GridColumn): ColumnState => ({ colId: field, hide: !!hide })

/** The columns in the order and visibility of an arrangement. */
function arranged(columns: readonly GridColumn[], arrangement: ColumnState[] = []): GridColumn[] {
  const known = arrangement.flatMap(({ colId, hide }) => {
    const column = columns.find(({ field }) => field === colId)
    return column ? [{ ...column, hide }] : []
  })
  return known.length ? known : [...columns]
}
