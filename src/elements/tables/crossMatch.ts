import { same } from '@/core/compare'
import type { Id } from '@/core/ids'
import type { TableColumn, TableRow } from './sorted'

export interface CrossMatchAnswer {
  getCrossMatch?: { category: string; data: { question: Id; count: number }[] }[]
}

/** What a cross-match widget has: the counts, and the titles of its questions. */
export interface CrossMatchWidget {
  data?: CrossMatchAnswer | { data: CrossMatchAnswer }
  categoryName?: { id: Id; catName: string }[]
}

export interface CrossMatchDetails {
  getCrossMatchDetails?: TableRow[]
}

interface Table {
  columns: TableColumn[]
  rows: TableRow[]
}

/** The query service wraps its answers in `data`. */
const unwrapped = <T extends object>(answer: T | { data: T } | undefined): T | undefined =>
  answer && 'data' in answer ? answer.data : answer

const titled = (text: string) => text.charAt(0).toUpperCase() + text.slice(1)

/**
 * A row for each organisation and a column for each question that any of them has a count for. A row keeps the id of
 * a question beside its count, under the column's field followed by "id".
 */
export function countTable({ data, categoryName = [] }: CrossMatchWidget = {}): Table {
  const organisations = unwrapped(data)?.getCrossMatch ?? []
  const fields = new Map<string, string>()
  const columns: TableColumn[] = [{ field: 'category', title: 'Organisation', plain: true }]
  for (const { question } of organisations.flatMap((organisation) => organisation.data)) {
    const known = categoryName.find(({ id }) => same(id, question))
    if (!known || fields.has(String(question))) continue
    const plain = known.catName.replace(/[^a-z\d]/gi, '_')
    // Titles that differ only in signs would share a field.
    const field = columns.some((column) => column.field === plain) ? `${plain}_${question}_` : plain
    fields.set(String(question), field)
    columns.push({ field, title: titled(known.catName) })
  }
  const rows = organisations.map(({ category, data }) => {
    const row: TableRow = { category }
    for (const { question, count } of data) {
      const field = fields.get(String(question))
      if (field) Object.assign(row, { [field]: count, [`${field}id`]: question })
    }
    return row
  })
  return { columns, rows }
}

/** The words of a field's name: "incident count" of "incidentCount". */
const words = (field: string) => field.replace(/[A-Z]/g, (letter) => ` ${letter.toLowerCase()}`)

/** The answers that organisations have in common for one question. */
export function detailsTable(details?: CrossMatchDetails | { data: CrossMatchDetails }): Table {
  const fields = ['answer', 'incidentCount', 'organisationCount', 'totalProductStockValue']
  return {
    columns: fields.map((field) => ({ field, title: titled(words(field)) })),
    rows: unwrapped(details)?.getCrossMatchDetails ?? [],
  }
}
