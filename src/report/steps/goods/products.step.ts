import { configuration } from '@/core/configuration'
import { isOn, same } from '@/core/compare'
import { scanBarcode } from '@/core/device/barcodeScanner'
import { fields } from '@/shared/questions/formFields'
import { confirm, inform } from '@/ui/dialogs'
import type { ProductLine } from '../../model/parts/goods'
import { placesOf, placing } from '../../rules/areas'
import { describing, isFilled, noGoods, settled, subTotal, totalsOf, whole } from '../../rules/goods'
import { defineStep, type Missing, type Press } from '../contract'
import { LinesStep, piecesOf, type LineField } from './linesStep'

type Member = keyof ProductLine & string

/** The settings of the menu configuration say what a line needs; without them, these five are needed. */
const columns: [member: Member, setting: string, usual: boolean][] = [
  ['incident_where', 'Where', true],
  ['incident_brand', 'Brand', true],
  ['incident_code', 'Barcode', false],
  ['incident_name', 'ProductName', true],
  ['incident_unitValue', 'UnitValue', true],
  ['incident_quantity', 'Qty', true],
  ['incident_recoverd_quantity', 'RecoveredYes', false],
]

/** Fewer pieces can't have more of them back. Of several, somebody has to say how many are. */
const following: Partial<Record<string, (value: unknown, line: ProductLine) => Partial<ProductLine>>> = {
  incident_quantity(value, { incident_recoverd_quantity: back }) {
    const incident_quantity = whole(value) || 1
    const incident_recoverd_quantity = whole(back) > incident_quantity ? incident_quantity : back
    return { incident_quantity, incident_recoverd_quantity, incident_recoverd_damaged: '' }
  },
  incident_checkbox: (isBack, { incident_quantity }) => ({
    incident_recoverd_quantity: isBack && whole(incident_quantity) === 1 ? 1 : '',
    incident_recoverd_damaged: '',
  }),
  incident_recoverd_quantity: () => ({ incident_recoverd_damaged: '' }),
}

/** The goods that were stolen, lost or damaged, and how many of them are back. */
export class ProductsStep extends LinesStep<ProductLine> {
  readonly title = this.label('Goods')
  readonly addLabel = 'Add a product'
  override get strict(): Press[] {
    return ['submit']
  }

  private get report() {
    return this.form.report
  }

  private get totals() {
    const { productTotals } = this.form.asked
    return Array.isArray(productTotals) ? {} : productTotals
  }

  protected get stored(): ProductLine[] {
    return this.form.asked.products
  }

  /** Nobody said so in a stored report whose goods are worth nothing, but it has none. */
  get hasNone(): boolean {
    const { productCheck, totalItemVal } = this.totals
    const isWorthless = totalItemVal !== undefined && Number(totalItemVal) === 0
    return !this.stored.length && (isOn(productCheck) || (this.report.editing && isWorthless))
  }

  /** What all lines come to, and what of it is back. */
  get sums() {
    const { totalItem = 0, totalItemVal = '0.00', ...back } = this.totals
    return [
      { label: 'In total', pieces: totalItem, value: totalItemVal },
      { label: 'Recovered', pieces: back.recProdect ?? 0, value: back.recProdectVal ?? '0.00' },
      { label: 'Damaged', pieces: back.demProduct ?? 0, value: back.demProducVal ?? '0.00' },
    ].filter(({ value }, index) => !index || Number(value))
  }

  /** Where in the venue the goods may have been. */
  get places(): string[] {
    return placesOf(this.report.venue, this.form.configuration.areas) ?? []
  }

  override enter() {
    super.enter()
    if (this.hasNone) this.offered = []
  }

  /** Most goods of one incident were at one place. */
  protected start(): Partial<ProductLine> {
    const incident_where = this.lines[0]?.incident_where
    const { defaultValue } = this.stock
    return {
      incident_quantity: 1,
      ...(incident_where && { incident_where }),
      ...(isFilled(defaultValue) && { incident_unitValue: defaultValue }),
    }
  }

  async scan(): Promise<void> {
    try {
      const incident_code = await scanBarcode('Place')
      if (incident_code) this.add({ ...this.start(), incident_unitValue: undefined, incident_code })
    } catch {
      await inform({ text: 'Please use manually option' })
    }
  }

  fieldsOf(line: ProductLine): LineField<ProductLine>[] {
    const most = whole(line.incident_quantity)
    const places = { member: 'incident_where', label: 'Where?', as: 'choice', options: this.places } as const
    const { incident_where } = this.placed(line)
    const recovered = most > 1 ? 'All or some were recovered' : 'It was recovered'
    return [
      { member: 'incident_name', label: 'Product Name' },
      { member: 'incident_brand', label: 'Brand' },
      { member: 'incident_unitValue', label: 'Unit Value', as: 'money' },
      { member: 'incident_quantity', label: 'Quantity', as: 'count' },
      ...(this.places.length ? [{ ...places, shown: incident_where }] : []),
      { member: 'incident_code', label: 'Code' },
      { member: 'incident_checkbox', label: recovered, as: 'switch' },
      ...(line.incident_checkbox ? this.backFields(line) : []),
    ]
  }

  private backFields(line: ProductLine): LineField<ProductLine>[] {
    const most = whole(line.incident_quantity) || 1
    const mostDamaged = whole(line.incident_recoverd_quantity) || most
    const count = { as: 'count', wide: true } as const
    return [
      { ...count, member: 'incident_recoverd_quantity', label: 'Recovered', most },
      { ...count, member: 'incident_recoverd_damaged', label: 'Damaged', least: 0, most: mostDamaged },
    ]
  }

  override fill(line: ProductLine, member: Member, value: unknown): void {
    this.change(line, { [member]: value, ...following[member]?.(value, line) })
  }

  async sayNone(isSo: boolean): Promise<void> {
    const { length } = this.stored
    const text = length === 1 ? 'The product will be deleted.' : `${length} products will be deleted.`
    if (isSo && length && !(await confirm({ text, yes: 'Delete', no: 'Cancel', danger: true }))) return
    this.offered = []
    this.put([])
    if (isSo) this.report.productTotals = noGoods(this.stock.load)
    this.form.banner = []
  }

  protected put(lines: ProductLine[]): void {
    const { load } = this.stock
    const described = describing(this.places.length > 0, load)
    for (const line of lines) line.subTotal = subTotal(line.incident_unitValue, line.incident_quantity)
    this.offered = []
    this.report.products = lines
    this.report.productTotals = lines.length ? totalsOf(lines.map(this.placed), described, load) : []
  }

  /** A line with the place that follows from the report as long as nobody chooses one. */
  private get placed() {
    return placing(this.report, this.form.original, this.form.configuration.areas)
  }

  protected override lackedBy(line: ProductLine) {
    return super.lackedBy(this.placed(line))
  }

  neededFor(line: ProductLine): Member[] {
    const menu = configuration.get('appMenuConfig')
    const settings = columns.map(([, name]) => menu?.[`config_mandatory_fields_inci_prod_${name}`])
    const isSet = settings.some((setting) => setting !== undefined)
    const needed = columns.filter(([, , usual], index) => (isSet ? same(settings[index], 1) : usual))
    return needed.map(([member]) => member).filter((member) => !this.isPointless(member, line))
  }

  private isPointless(member: Member, line: ProductLine): boolean {
    if (member === 'incident_recoverd_quantity') return !line.incident_checkbox
    const dependent = member === 'incident_where' || member === 'incident_brand'
    return dependent && !describing(this.places.length > 0, this.stock.load).includes(member)
  }

  override missing(press: Press): Missing {
    if (this.hasNone) return {}
    const { gaps } = this
    if (Object.keys(gaps).length) {
      const value = press === 'next' ? 'Unit Value' : "'Unit Value"
      const banner = `'Where?', 'Brand', 'Product Name',${value}' and 'Quantity' Columns are mandatory`
      return { ...gaps, banner }
    }
    const isWorthless = !this.stored.length || Number(this.totals.totalItemVal) === 0
    const goods = isWorthless && 'Please add a product'
    return { goods, banner: goods }
  }

  protected finished = settled

  wordsOf(line: ProductLine) {
    const { incident_brand, incident_name, incident_code, incident_where } = this.placed(line)
    const back = line.incident_checkbox && `${line.incident_recoverd_quantity || 'some'} recovered`
    return {
      title: [incident_brand, incident_name].filter(Boolean).join(' ') || String(incident_code ?? ''),
      about: [piecesOf(line.incident_quantity, line.incident_unitValue), back, incident_where],
    }
  }
}

export default defineStep({
  field: fields.products,
  step: ProductsStep,
  view: () => import('./ProductsStep.vue'),
})
