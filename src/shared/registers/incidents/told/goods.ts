/*
 * Prepares the goods and equipment of an incident for display. `goodsColumns` ties the functions
 * for a single product together: each column gets its cell from a product through `value`. The
 * totals below the table come from sums in the record and aren't added up from the products.
 * Prices go through `money`, which shows a missing number as £0.00.
 */
import { listOf } from '@/core/compare'
import { entered, joined } from '@/shared/records/record'
import type { Column } from '@/ui/columns'
import type { IncidentDetailRecord, IncidentGoods } from '../details'
import { money, type Wording } from './wording'

/**
 * Taken from the list in `IncidentGoods`, so it follows that type; `NonNullable` is there because
 * a list that may be missing can't be indexed.
 */
export type Product = NonNullable<IncidentGoods['products']>[number]

/**
 * The brackets are added only around a code that exists, so a product without one doesn't show
 * “()”.
 */
export const productName = ({ product_brand: brand, product_code: code, product_name: name }: Product) =>
  joined(' ', brand, code && `(${code})`, name)

/** What came back, and how much of that was damaged. */
export function recoveredOf({ recovered_qty, damaged_qty }: Product, { label }: Wording): string {
  // Missing and unreadable quantities become 0 and read “No (0)”. Damage is told only when
  // something came back: 3 recovered and 1 damaged read “Yes (3), damaged (1)” in English.
  const recovered = Number(recovered_qty) || 0
  if (!recovered) return 'No (0)'
  return `Yes (${recovered}), ${label('incident', 2681, 'Damaged').toLowerCase()} (${Number(damaged_qty) || 0})`
}

/**
 * Worked out here and not read from the record: 2.50 times 4 gives £10.00. If either number is
 * missing, the product is NaN and comes out as £0.00.
 */
export const worthOf = ({ unit_value, quantity }: Product) => money(Number(unit_value) * Number(quantity))

/**
 * `value` gets the whole product and not one field, since the recovered and worth columns each
 * combine two.
 */
interface GoodsColumn extends Column<Product> {
  value(product: Product): unknown
}

/** The columns for these goods: those that people name themselves have no kind or size. */
export function goodsColumns(products: Product[], words: Wording): GoodsColumn[] {
  const { label } = words
  const all: GoodsColumn[] = [
    {
      name: 'product_type',
      label: label('incident', 2448, 'Product type'),
      value: ({ product_type }) => product_type,
    },
    { name: 'name', label: label('app_common', 3434, 'Product'), value: productName },
    {
      name: 'product_size',
      label: label('incident', 3609, 'Size'),
      value: ({ product_size }) => product_size,
      optional: true,
    },
    {
      name: 'unit_value',
      label: label('app_common', 3049, 'Unit value'),
      value: ({ unit_value }) => money(unit_value),
      number: true,
    },
    { name: 'quantity', label: 'Qty', value: ({ quantity }) => quantity, number: true },
    {
      name: 'recovered',
      label: label('incident', 2453, 'Recovered'),
      value: (product) => recoveredOf(product, words),
    },
    { name: 'worth', label: label('app_common', 3379, 'Total'), value: worthOf, number: true },
  ]
  // Kind and size stay as soon as one product has them, and both go when there are no products.
  // The lookup works because these two columns are named after the fields they show, so a new name
  // for either must match its field.
  return all.filter(
    ({ name }) =>
      (name !== 'product_type' && name !== 'product_size') || products.some((product) => product[name]),
  )
}

/** How many there were in all, and what they were worth. */
export const goodsTotals = (sums: IncidentGoods, { label }: Wording) =>
  (
    [
      [
        label('app_common', 3479, 'Recovered'),
        sums.recovered_products_quantity,
        sums.recovered_products_value,
      ],
      [label('incident', 2682, 'Damaged'), sums.damaged_products_quantity, sums.damaged_products_value],
      [label('incident', 2683, 'Total'), sums.total_products_quantity, sums.total_products_value],
    ] as const
  ).map(([name, quantity, value]) => ({ name, quantity: quantity ?? 0, value: money(value) }))

/** The equipment that it was about. */
export const equipmentOf = ({ linked_equipment_incident: lines }: IncidentDetailRecord, { label }: Wording) =>
  listOf(lines).map((line) => ({
    title: `${label('app_common', 3065, 'Asset number')} ${entered(line.asset_no_vtk) ?? '-'}`,
    text: `${label('app_common', 3060, 'Quantity')} ${line.equipment_quantity ?? 0} · ${label('incident', 2744, 'Sub-total')} ${money(line.equipment_sub_total)}`,
    status: entered(line.status_vtk),
  }))
