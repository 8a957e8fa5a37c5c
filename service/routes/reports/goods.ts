/*
 * Translates the goods of a report between the lines of the form and the rows stored for an
 * incident, and adds up their totals. Rows hold money as whole pence and missing counts as 0,
 * while the form has amounts as text with two decimals. `describedBy` brings a line into the shape
 * of a row, so `totalsOf` can reckon both alike. `storedGoods` goes the other way and puts rows
 * that no sent line accounts for in front of the lines.
 */
import { listOf } from '../../../src/core/compare'
import type { Line } from '../../../src/core/laidOver'
import type { IncidentProduct } from '../../data/incidents/save'
import type { Store } from '../../store'
import type { SentReport } from './record'

/** A line of the form; odd spellings are those of the devices. */
export interface SentProduct extends Line {
  rowType?: string
  /**
   * The name of an area, not its id; `goodsOf` looks it up within the organisation and stores null
   * if none matches.
   */
  incident_where?: string
  incident_brand?: string
  incident_code?: string | number
  incident_name?: string
  /**
   * In pounds, unlike the `value` of a row, which is in pence.
   */
  incident_unitValue?: string | number
  incident_quantity?: string | number
  incident_checkbox?: boolean
  incident_recoverd_quantity?: string | number
  incident_recoverd_damaged?: string | number
  subTotal?: string | number
  /** Only of goods that the organisation knows by their kind. */
  kind_id?: number
  size?: string
}

/**
 * Reads leading digits only: "12 pcs" gives 12, "2.9" gives 2, and empty or other text gives 0.
 */
const pieces = (value: unknown) => parseInt(String(value ?? ''), 10) || 0

/** The goods as lists count and search them; without any, where the report says nothing of goods. */
export function goodsOf(
  store: Store,
  organisation: number,
  { product }: SentReport,
): IncidentProduct[] | undefined {
  // An empty list is not the same as none: it yields [], goods that were all taken out.
  if (!Array.isArray(product?.allProduct)) return undefined
  return product.allProduct.filter(Boolean).map((line) => ({
    ...describedBy(line),
    area_id:
      store.one<{ id: number }>('SELECT id FROM areas WHERE org_id = ? AND name = ?', [
        organisation,
        String(line.incident_where ?? ''),
      ])?.id ?? null,
  }))
}

/**
 * Rounding matters, as 19.99 * 100 falls just short of 1999 in floating point. A price that isn't
 * a number counts as 0.
 */
const describedBy = (line: SentProduct): IncidentProduct => ({
  kind_id: Number(line.kind_id) || 0,
  name: String(line.incident_name ?? ''),
  brand: String(line.incident_brand ?? ''),
  code: String(line.incident_code ?? ''),
  size: String(line.size ?? ''),
  value: Math.round(Number(line.incident_unitValue) * 100) || 0,
  quantity: pieces(line.incident_quantity),
  recovered: pieces(line.incident_recoverd_quantity),
  damaged: pieces(line.incident_recoverd_damaged),
})

/** The part of a report with these goods, and what they come to. */
export const withGoods = (sent: SentReport['product'], allProduct: SentProduct[]): SentReport['product'] => ({
  allProduct,
  totalProductValue: { ...sent?.totalProductValue, ...totalsOf(allProduct.map(describedBy), sent) },
})

type Row = Required<IncidentProduct> & { id: number; place: string | null }

/** The goods of an incident as the form has them: those that its device sent, and what files have brought besides. */
export function storedGoods(
  store: Store,
  incident: number,
  sent: SentReport['product'],
): SentReport['product'] {
  // Empty entries are left out as in `goodsOf`, so that lines and rows can be compared by number.
  const lines = listOf(sent?.allProduct).filter(Boolean)
  const rows = store.all<Row>(
    `SELECT incident_products.*, areas.name AS place FROM incident_products LEFT JOIN areas ON areas.id = area_id
     WHERE incident_id = ? ORDER BY incident_products.id DESC`,
    [incident],
  )
  // Rows come newest first, and the sent lines are taken to stand for the oldest. With 5 rows and
  // 3 lines, the 2 newest were brought. Without the lower bound of 0, fewer rows than lines would
  // give `slice` a negative end, which counts from the back.
  const brought = rows.slice(0, Math.max(0, rows.length - lines.length))
  if (!brought.length) return sent
  // New ids go on above the highest one sent: after 3, two brought rows get 5 and 4, still newest
  // first.
  const last = Math.max(0, ...lines.map(({ id }) => Number(id) || 0))
  return {
    allProduct: [
      ...brought.map((row, index) => ({
        id: last + brought.length - index,
        key: `row ${row.id}`,
        rowType: 'save',
        incident_where: row.place ?? '',
        incident_brand: row.brand,
        incident_code: row.code,
        incident_name: row.name,
        incident_unitValue: money(row.value),
        incident_quantity: row.quantity,
        incident_checkbox: row.recovered > 0,
        incident_recoverd_quantity: row.recovered || '',
        incident_recoverd_damaged: row.damaged || '',
        subTotal: money(row.value * row.quantity),
        kind_id: row.kind_id,
        size: row.size,
      })),
      ...lines,
    ],
    totalProductValue: { ...sent?.totalProductValue, ...totalsOf(rows, sent) },
  }
}

const money = (pence: number) => (pence / 100).toFixed(2)

/** What all goods come to, as the form has it. */
function totalsOf(rows: IncidentProduct[], sent: SentReport['product']) {
  const sum = (amount: (row: IncidentProduct) => number) =>
    rows.reduce((total, row) => total + amount(row), 0)
  const [back, damaged] = (['recovered', 'damaged'] as const).map(
    (name) => (row: IncidentProduct) => row[name] ?? 0,
  )
  // These override the totals sent, except `stockLoad`, which is carried over. One row of 4 pieces
  // at 250 pence with 1 recovered gives a `totalItemVal` of "10.00" and a `recProdectVal` of
  // "2.50".
  return {
    recProdect: sum(back),
    recProdectVal: money(sum((row) => row.value * back(row))),
    demProduct: sum(damaged),
    demProducVal: money(sum((row) => row.value * damaged(row))),
    totalItem: sum((row) => row.quantity),
    totalItemVal: money(sum((row) => row.value * row.quantity)),
    productCheck: false,
    stockLoad: sent?.totalProductValue?.stockLoad ?? 0,
  }
}
