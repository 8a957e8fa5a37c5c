/*
 * Fits AG Grid to the app: its modules, a theme from the page's CSS variables, and classes that
 * the grid creates and destroys itself. Cells are drawn by rendering Vue nodes into an element
 * that the grid holds. Filters stay outside the grid: it only provides places under the headers,
 * while a filter that lets every row pass stands in for its own.
 */
import {
  ColumnApiModule,
  CustomFilterModule,
  EventApiModule,
  InfiniteRowModelModule,
  PaginationModule,
  RowApiModule,
  RowSelectionModule,
  themeQuartz,
  type ICellRendererComp,
  type ICellRendererParams,
  type IFilterComp,
  type IFloatingFilterComp,
  type IFloatingFilterParams,
} from 'ag-grid-community'
import { h, render, shallowReactive, type AppContext, type VNode } from 'vue'
import { cellOf, kindOf, type CellComponents, type GridColumn, type GridRow } from './column'

export const modules = [
  ColumnApiModule,
  CustomFilterModule,
  EventApiModule,
  InfiniteRowModelModule,
  PaginationModule,
  RowApiModule,
  RowSelectionModule,
]

export const theme = themeQuartz.withParams({
  accentColor: 'var(--slate)',
  backgroundColor: 'var(--card)',
  borderColor: 'var(--line-soft)',
  cellHorizontalPadding: 10,
  fontFamily: 'inherit',
  fontSize: 14,
  foregroundColor: 'var(--text)',
  headerBackgroundColor: 'var(--page)',
  headerColumnResizeHandleColor: 'var(--line)',
  headerFontSize: 13,
  headerFontWeight: 600,
  headerHeight: 42,
  headerTextColor: 'var(--text-soft)',
  rangeSelectionBorderColor: 'var(--focus)',
  rowHeight: 50,
  rowHoverColor: 'var(--hover)',
  selectedRowBackgroundColor: 'var(--accent-pale)',
  wrapperBorder: false,
  wrapperBorderRadius: 0,
})

/** Draws the grid's cells with our own components. */
export function drawnCells(app: AppContext, cells: CellComponents, empty: string) {
  // The grid makes an instance by itself, so the app, the kinds of cells and the text for empty
  // ones come from the enclosing call.
  return class CellView implements ICellRendererComp<GridRow> {
    private readonly element = Object.assign(document.createElement('span'), { className: 'cell' })

    init(params: ICellRendererParams<GridRow>) {
      this.refresh(params)
    }
    /**
     * Draws into the same element again. A row without data is still awaited; otherwise the column
     * definition must carry our GridColumn in `context`.
     */
    refresh({ data, node, colDef }: ICellRendererParams<GridRow>) {
      if (!data) return this.draw(h('i', { class: 'awaited' }))
      const column = colDef!.context as GridColumn
      const { text, component } = kindOf(cells, column)
      const cell = cellOf(column, data, node.rowIndex ?? 0)
      const words = text?.(cell)
      this.element.title = words ?? ''
      // Empty words bring up the `empty` text even where there is a component. Words are undefined
      // for a kind without `text`, and then the component draws.
      if (!component || words === '') return this.draw(h('span', words || empty))
      return this.draw(h(component, text ? { cell, text: words } : { cell }))
    }
    getGui() {
      return this.element
    }
    destroy() {
      // Rendering nothing unmounts the component, so that its cleanup runs.
      render(null, this.element)
    }

    private draw(node: VNode) {
      // Without this the node would not find what is registered or provided on the app.
      node.appContext = app
      render(node, this.element)
      return true
    }
  }
}

/** The places under the headers that wait for a filter, each with the field of its column. */
export function filterPlaces() {
  // Reactive, so that whoever reads it follows places as they come and go; shallow, so that the
  // elements stay plain.
  const places = shallowReactive(new Map<HTMLElement, string>())

  class FilterPlace implements IFloatingFilterComp {
    private readonly element = Object.assign(document.createElement('div'), { className: 'filter' })

    init({ column }: IFloatingFilterParams) {
      places.set(this.element, column.getColId())
    }
    /**
     * Nothing to follow, as NoFilter never has a model.
     */
    onParentModelChanged() {}
    getGui() {
      return this.element
    }
    destroy() {
      places.delete(this.element)
    }
  }

  return { places, FilterPlace }
}

/** The grid has a filter row only for columns with a filter of its own kind. The settings filter in its place. */
export class NoFilter implements IFilterComp {
  /**
   * Never active and without a model, so the grid itself holds no row back.
   */
  init() {}
  getGui = () => document.createElement('div')
  isFilterActive = () => false
  doesFilterPass = () => true
  getModel = () => null
  setModel() {}
}
