/*
 * Fixed choices that the widget dialog offers and that a saved widget is checked against: types,
 * page sizes, refresh intervals and number formats. The id of a refresh interval is its length in
 * minutes, with 0 for none.
 */
import { widgetTypes, type WidgetChoices } from '../../../src/shared/widgets/widget'

/** What the dialog of a widget offers, whoever asks. */

export const typeNames = {
  [widgetTypes.list]: 'List',
  [widgetTypes.bars]: 'Bar chart',
  [widgetTypes.pie]: 'Pie chart',
  [widgetTypes.counts]: 'Table of counts',
  [widgetTypes.crossMatch]: 'Cross match',
}

/**
 * Object.entries gives keys as text, so the ids are made numbers again for the strict comparison
 * in savedWidget.
 */
export const types = Object.entries(typeNames).map(([id, name]) => ({
  id: Number(id) as WidgetChoices['types'][number]['id'],
  name,
}))

export const recordCounts: WidgetChoices['recordCounts'] = [5, 10, 20, 50].map((value) => ({ value }))

export const refreshIntervals: WidgetChoices['refreshIntervals'] = [
  { id: 0, name: 'Never' },
  { id: 1, name: 'Every minute' },
  ...[5, 15, 30].map((id) => ({ id, name: `Every ${id} minutes` })),
  { id: 60, name: 'Every hour' },
]

export const formats: WidgetChoices['formats'] = [
  { id: 1, name: '1,234', format: '#,##0' },
  { id: 2, name: '1234', format: '0' },
  { id: 3, name: '1.2K', format: 'short' },
]
