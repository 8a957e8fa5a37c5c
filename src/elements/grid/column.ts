import type { Component } from 'vue'
import type { RowPage } from '@/core/loaded'
import type { Find } from '@/elements/select/options'
import type { Choice, FilterKind, GridFilters } from './filters'

export type GridRow = Record<string, unknown>

export interface Sort {
  colId: string
  sort: 'asc' | 'desc'
}

/** Where the rows come from, a block at a time. The page has a `total` once the end of the list is known. */
export type GridSource = (
  start: number,
  limit: number,
  filters: GridFilters,
  /** Each further one orders rows that tie on the earlier ones. */
  sort: readonly Sort[],
  signal: AbortSignal,
  /** When the list was begun of which this is a block. */
  began: Date,
) => Promise<RowPage<GridRow>>

export interface ActionDetail {
  type: string
  data: GridRow
}

/** Something that can be done with a row. */
export interface RowAction {
  /** Names it for whoever handles it. */
  type: string
  /** Names it for people; without it the type does. */
  label?: string
  /** Name of a symbol or the symbol itself; see symbols.ts. */
  icon?: string
  exec?: (detail: ActionDetail) => unknown
}

export interface GridColumn {
  /** The field that it shows; names the column in filters, sorting and stored orders. */
  field: string
  headerName: string
  width?: number
  /** How much of that it needs at least, where there is little room. */
  narrowest?: number
  /** Goes where there is no room for the others. */
  givesWay?: boolean
  /** Hidden until somebody shows it. */
  hide?: boolean
  sortable?: boolean
  /** By a text unless said otherwise. */
  filter?: FilterKind | false
  /** What a set filter offers. */
  choices?: Find<Choice>
  pinned?: 'right'
  /** A picture, which stands before the record on a phone. */
  picture?: boolean
  /** Name of one of the grid's cell components; without it the value is shown in words. */
  cellRenderer?: string
  cellRendererParams?: {
    /** What a click on the value does. */
    linkAction?: RowAction
    rowActions?: RowAction[]
  }
  /** What it shows where that is no field of its own. */
  value?: (row: GridRow) => unknown
}

export interface Cell {
  value: unknown
  data: GridRow
  /** Place of the row in the whole list. */
  rowIndex: number
  column: GridColumn
}

/** How a kind of cell shows its value. */
interface CellComponent {
  /** In words, as exported files and the list on a phone have it too. */
  text?: (cell: Cell) => string
  /** In exported files, where these have other words. */
  filed?: (cell: Cell) => string
  /** Draws what is more than words; gets `cell` and `text`. Where there are no words, a value without any has nothing to draw. */
  component?: Component
}

export type CellComponents = Record<string, CellComponent>

/** A row on a phone. */
export interface Card {
  title: string
  text: string
  state?: string
}

/** Settings of the pages; a field counts as given when it is there. */
export interface ListConfig {
  paginationPageSize?: number
  cacheBlockSize?: number
  /** Pages hold as many rows as fit, unless this is off. */
  paginationAutoPageSize?: boolean
}

/** A column as somebody arranged it. */
export interface ColumnState {
  colId: string
  hide: boolean
}

export function cellOf(column: GridColumn, data: GridRow, rowIndex = 0): Cell {
  return { value: column.value ? column.value(data) : data[column.field], data, rowIndex, column }
}

export function textOf(cells: CellComponents, column: GridColumn, data: GridRow): string {
  return kindOf(cells, column).text?.(cellOf(column, data)) ?? ''
}

export function kindOf(
  cells: CellComponents,
  { cellRenderer = 'emptyCellRenderer' }: GridColumn,
): CellComponent {
  return cells[cellRenderer]
}

export function perform(action: RowAction | undefined, data: GridRow): void {
  action?.exec?.({ type: action.type, data })
}

export function actionName({ label, type }: RowAction): string {
  const words = type.replaceAll('_', ' ')
  return label ?? words.charAt(0).toUpperCase() + words.slice(1)
}
