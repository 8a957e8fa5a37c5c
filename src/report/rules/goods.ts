import type { OutcomeTypeLink } from '../model/configuration'
import type { ProductLine, ProductTotals } from '../model/parts/goods'
import type { ReportState } from '../model/reportPart'
import { money, pence, sum } from './money'

/** A text, or a number other than 0. */
export const isFilled = (value: unknown): boolean => (typeof value === 'string' ? value !== '' : !!value)

/** The whole number that a text begins with; not a number where it begins with none. */
export const whole = (value: unknown): number => parseInt(String(value ?? ''), 10)

/** What so many pieces are worth, as a text, or 0 while one of the two is unknown. */
export const subTotal = (price: unknown, quantity: unknown) =>
  isFilled(price) && isFilled(quantity) ? money(pence(Number(price) * Number(quantity))) : 0

/** Goods that nobody got back have no number of pieces that are back, or damaged. */
export const settled = (line: ProductLine): ProductLine =>
  line.incident_checkbox
    ? line
    : { ...line, incident_checkbox: false, incident_recoverd_quantity: '', incident_recoverd_damaged: '' }

type Member = keyof ProductLine & string

/** The numbers of pieces count only what is described; the values count all that has a price. */
export function totalsOf(lines: ProductLine[], described: Member[], stockLoad: unknown): ProductTotals {
  const all = lines.map(settled)
  const with_ = (...members: Member[]) => all.filter((line) => members.every((name) => isFilled(line[name])))
  const priced = ['incident_unitValue', 'incident_quantity'] as const
  const pieces = (of: Member) => sum(with_(...described, ...priced, of).map((line) => whole(line[of]) || 0))
  const value = (of: Member, ...needed: Member[]) => {
    const counted = with_('incident_unitValue', of, ...needed)
    return money(pence(sum(counted.map((line) => Number(line.incident_unitValue) * Number(line[of])))))
  }
  return {
    recProdect: pieces('incident_recoverd_quantity'),
    recProdectVal: value('incident_recoverd_quantity'),
    demProduct: pieces('incident_recoverd_damaged'),
    demProducVal: value('incident_recoverd_damaged', 'incident_quantity', ...described),
    totalItem: pieces('incident_quantity'),
    totalItemVal: value('incident_quantity'),
    productCheck: false,
    stockLoad,
  }
}

/** What a line must say to be counted. A venue without parts has no place to name. */
export const describing = (hasPlaces: boolean, stockLoad: unknown): Member[] => [
  ...(hasPlaces ? ['incident_where'] : []),
  ...(isFilled(stockLoad) ? [] : ['incident_brand']),
]

/** Whether goods follow the organisation's stock: a type that doesn't say leaves that as the incident has it. */
export const stockOf = (link: OutcomeTypeLink | undefined, { stockLoad }: Pick<ReportState, 'stockLoad'>) =>
  link?.load_stock_value ?? stockLoad ?? 0

/** Goods from the organisation's stock and others can't stand in one list: those that another type asked for are none. */
export function goodsOf(report: ReportState, link: OutcomeTypeLink | undefined): Partial<ReportState> {
  const { products, productTotals: totals } = report
  const stockLoad = stockOf(link, report)
  if (Array.isArray(totals) || String(totals.stockLoad || 0) === String(stockLoad || 0)) return {}
  return products.length ? { products: [], productTotals: [] } : { productTotals: { ...totals, stockLoad } }
}

/** Somebody said that there were no goods. */
export const noGoods = (stockLoad: unknown): ProductTotals => ({
  ...{ recProdect: 0, recProdectVal: 0, demProduct: 0, demProducVal: 0, totalItem: 0, totalItemVal: 0 },
  productCheck: true,
  stockLoad,
})
