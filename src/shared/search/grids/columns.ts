import { same } from '@/core/compare'
import { dataBaseObj } from '@/core/tables'
import { apostrophes } from '@/shared/questions/question'
import type { GridColumn, GridRow, RowAction } from '@/elements/grid/column'
import type { FilterKind } from '@/elements/grid/filters'
import {
  incidentChoices,
  listedChoices,
  organisationChoices,
  type Choice,
  type Choices,
} from '@/shared/search/rows/choices'
import type { IncidentColumnDefinition, ListColumn } from '@/shared/search/rows/columns'
import type { IncidentSource } from '@/shared/search/rows/source'

/** What can be done with a row, at the right edge. */
export function actionsColumn(rowActions: RowAction[]): GridColumn {
  return {
    field: 'actions',
    headerName: 'Actions',
    width: Math.max(75, 48 * rowActions.length + 8),
    filter: false,
    sortable: false,
    pinned: 'right',
    cellRenderer: 'actionCellRenderer',
    cellRendererParams: { rowActions },
  }
}

/** The columns of the staff and venue lists for a grid; a click on the name does the link's action. */
export function gridColumns(
  columns: ListColumn[],
  linkAction: RowAction | undefined,
  rowActions: RowAction[],
): GridColumn[] {
  return [
    ...columns.map(({ path, title, filter, choices, hidden, shows }) => ({
      field: path,
      headerName: title,
      filter: filter ?? (false as const),
      choices,
      hide: hidden,
      sortable: false,
      cellRenderer: shows && `${shows}CellRenderer`,
      cellRendererParams: shows === 'title' ? { linkAction } : undefined,
    })),
    actionsColumn(rowActions),
  ]
}

export interface IncidentListConfig extends IncidentSource {
  /** The choices of some columns' filters, by path, in place of the service's own. */
  dataSource?: Record<string, Choice[]>
}

const kinds: Record<string, { filter: FilterKind; cellRenderer?: string }> = {
  date: { filter: 'date', cellRenderer: 'dateCellRenderer' },
  reference: { filter: 'text', cellRenderer: 'titleCellRenderer' },
  number: { filter: 'number' },
  string: { filter: 'text' },
  set: { filter: 'set' },
  count: { filter: 'number', cellRenderer: 'commCellRenderer' },
}

/** Whole times, and references of seven digits. */
const legible: Record<string, number | undefined> = { date: 144, reference: 102 }

/** The part of their width in which words can still be told apart. */
const WORDS = 0.75

const chips = ['status', 'priority', 'severity']
const unfiltered = ['reportedBy', 'score', 'venues', 'comments']

/** The columns of the incident list for a grid: of those made from questions only the category's own. */
export function incidentGridColumns(
  definitions: IncidentColumnDefinition[],
  config: IncidentListConfig,
  linkAction: RowAction | undefined,
  rowActions: RowAction[],
): GridColumn[] {
  const applies = ({ field }: IncidentColumnDefinition) =>
    !config.category || field.type !== 'dynamic' || !!field.category?.includes(String(config.category))
  return [
    ...definitions.filter(applies).map((definition): GridColumn => {
      const { title, field, dataType, width, hidden, sortable = false } = definition
      const { filter, cellRenderer } = kinds[dataType] ?? kinds.string
      const isShort = dataType in legible || chips.includes(field.path)
      const choices = choicesOf(definition, config)
      const column: GridColumn = {
        field: field.path,
        headerName: title,
        width: Math.max(width || 105, legible[dataType] ?? 0),
        narrowest: isShort ? undefined : Math.max(80, Math.round((width || 105) * WORDS)),
        hide: hidden,
        sortable,
        choices,
        filter: !unfiltered.includes(field.path) && (choices ? 'set' : filter === 'set' ? 'text' : filter),
      }
      if (field.type === 'dynamic') return { ...column, value: (row) => answerIn(row, definition) }
      return {
        ...column,
        cellRenderer: chips.includes(field.path) ? 'chipCellRenderer' : cellRenderer,
        cellRendererParams: dataType === 'reference' ? { linkAction } : undefined,
      }
    }),
    // A press on the row leads to all of them.
    { ...actionsColumn(rowActions), givesWay: true },
  ]
}

/** Columns of which the service knows the values. */
const listed = [
  'item',
  'type',
  'status',
  'severity',
  'priority',
  'outcome',
  'category',
  'reportedBy',
  'venues',
]

function choicesOf(
  { field, options }: IncidentColumnDefinition,
  config: IncidentListConfig,
): Choices | undefined {
  const { path } = field
  const given = options?.length ? options : config.dataSource?.[path]
  if (given) return listedChoices(() => given)
  if (listed.includes(path)) return incidentChoices(config.url, path)
  if (path === 'organisation') return organisationChoices
  return path === 'productLocation' ? areaChoices : undefined
}

const areaChoices = listedChoices(async () => {
  const areas = await dataBaseObj.firstRow<{ id_vna: string; title_vna: string }[]>('listSwasArea')
  return (areas ?? []).map(({ id_vna, title_vna }) => ({ id: id_vna, label: title_vna }))
})

function answerIn(row: GridRow, { field, options }: IncidentColumnDefinition): unknown {
  const answers = (row.custom_questions ?? []) as Record<string, unknown>[]
  const answer = answers.find(({ question_id }) => same(question_id, field.question_id))
  const given = answer?.[field.answerPath ?? 'answer']
  // Texts to choose from come as the server writes them.
  return options?.length && typeof given === 'string' ? apostrophes(given) : given
}
