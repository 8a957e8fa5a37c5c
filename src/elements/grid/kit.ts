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
import { h, render, type AppContext, type VNode } from 'vue'
import { cellOf, kindOf, type CellComponents, type GridColumn, type GridRow } from './column'
import FilterCell from './FilterCell.vue'
import type { GridSettings } from './settings'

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
  cellHorizontalPadding: 12,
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

/** The grid's cells and filter row, drawn by our own components as part of the application. */
export function drawing(app: AppContext, cells: CellComponents, empty: string, settings: GridSettings) {
  const draw = (node: VNode, element: HTMLElement) => {
    node.appContext = app
    render(node, element)
  }

  class CellView implements ICellRendererComp<GridRow> {
    private readonly element = Object.assign(document.createElement('span'), { className: 'cell' })

    init(params: ICellRendererParams<GridRow>) {
      this.refresh(params)
    }
    refresh({ data, node, colDef }: ICellRendererParams<GridRow>) {
      const column = colDef!.context as GridColumn
      const { text, component } = kindOf(cells, column)
      if (data) {
        const cell = cellOf(column, data, node.rowIndex ?? 0)
        const words = text?.(cell)
        if (component && words !== '') draw(h(component, { cell, text: words }), this.element)
        else draw(h('span', words || empty), this.element)
      } else {
        draw(h('i', { class: 'awaited' }), this.element)
      }
      return true
    }
    getGui() {
      return this.element
    }
    destroy() {
      render(null, this.element)
    }
  }

  class FilterView implements IFloatingFilterComp {
    private readonly element = Object.assign(document.createElement('div'), { className: 'filter' })

    init({ column }: IFloatingFilterParams) {
      draw(h(FilterCell, { settings, field: column.getColId() }), this.element)
    }
    onParentModelChanged() {}
    getGui() {
      return this.element
    }
    destroy() {
      render(null, this.element)
    }
  }

  return { CellView, FilterView }
}

/** The grid has a filter row only for columns with a filter of its own kind. The settings filter in its place. */
export class NoFilter implements IFilterComp {
  init() {}
  getGui = () => document.createElement('div')
  isFilterActive = () => false
  doesFilterPass = () => true
  getModel = () => null
  setModel() {}
}
