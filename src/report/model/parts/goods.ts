import { isOn, listOf } from '@/core/compare'
import type { Id } from '@/core/ids'
import { lineName, type Line } from '@/core/laidOver'
import { fields } from '@/shared/questions/formFields'
import { totalsOf } from '../../rules/goods'
import { definePart } from '../reportPart'
import type { CivilRecoveryPart } from './civilRecovery'

/** Odd spellings are the server's. */
export interface ProductLine extends Line {
  rowType?: 'add' | 'save'
  incident_where?: Id
  incident_brand?: Id
  incident_code?: Id
  incident_name?: Id
  incident_unitValue?: Id
  incident_quantity?: Id
  incident_checkbox?: unknown
  incident_recoverd_quantity?: Id
  incident_recoverd_damaged?: Id
  subTotal?: Id
  [member: string]: unknown
}

/** `totalProductValue`: numbers of items, and values as texts with two decimals. */
export interface ProductTotals {
  recProdect?: Id
  recProdectVal?: Id
  demProduct?: Id
  demProducVal?: Id
  totalItem?: Id
  totalItemVal?: Id
  /** Somebody said that there were no goods. */
  productCheck?: boolean
  stockLoad?: unknown
  /** Why there is no civil recovery. */
  whyNotIssued?: string
}

declare module '../reportPart' {
  interface ReportState {
    products: ProductLine[]
    productTotals: ProductTotals | []
    /** How a stored report treats stock; a new one goes by its outcome and type. */
    stockLoad?: unknown
  }
  interface StoredReport {
    product?: { allProduct: ProductLine[]; totalProductValue: ProductTotals | []; load_stock_value?: unknown }
  }
}

const stockIn = (totals: ProductTotals | []) => (Array.isArray(totals) ? undefined : totals.stockLoad)

/** The server wants the reason against civil recovery here too. */
const withReason = (totals: ProductTotals | [], { hasCivilRec, whyNot = '' }: CivilRecoveryPart) =>
  Array.isArray(totals) || !hasCivilRec ? totals : { ...totals, whyNotIssued: whyNot }

export default definePart({
  together: true,
  lists: [
    {
      of: ({ products }) => products,
      put(report, lines) {
        report.products = lines
        report.productTotals = totalsOf(lines, [], stockIn(report.productTotals) ?? report.stockLoad)
      },
      namesOf: (line) => [lineName(line)],
      numbered: true,
    },
  ],
  askedBy: [fields.products],
  start: () => ({ products: [], productTotals: [], stockLoad: undefined }),
  send: ({ products, productTotals, civilRecovery }) => ({
    product: { allProduct: products, totalProductValue: withReason(productTotals, civilRecovery) },
  }),
  restore: {
    product({ allProduct, totalProductValue, load_stock_value }, report) {
      // Where nobody said in which part of the venue goods were, a submitted incident doesn't begin to.
      const unsaid = !isOn(report.isDraft) && { incident_where: '' }
      report.products = listOf(allProduct).map((line) => ({ ...unsaid, ...line }))
      report.productTotals =
        load_stock_value == null ? totalProductValue : { ...totalProductValue, stockLoad: load_stock_value }
      report.stockLoad = load_stock_value
    },
  },
})
