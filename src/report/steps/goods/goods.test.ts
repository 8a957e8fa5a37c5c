/*
 * Drives the pages for goods and for equipment through a whole form, as somebody filling in a
 * report would, and checks both the lines on the page and what reaches the report. `openGoods`
 * prepares a report with an outcome, a type and a venue, since the lines for goods depend on all
 * three. New lines come first, so `lines[0]` is the one added last. Where a step asks something,
 * its promise is kept, the question answered through `questions`, and the promise awaited only
 * then; awaiting it at once would wait for an answer that nobody gives.
 */
import { afterEach, describe, expect, it, vi } from 'vitest'
import { fields } from '@/shared/questions/formFields'
import { phone } from '../../../../tests/support/phone'
import { service, signIn } from '../../../../tests/support/service'
import { configuration } from '@/core/configuration'
import { questions } from '@/ui/dialogs'
import { notices } from '@/ui/notices'
import { openPages } from '../../../../tests/support/report/openPages'
import type { OutcomeTypeLink } from '../../model/configuration'
import type { StoredReport } from '../../model/reportPart'
import { totalsOf } from '../../rules/goods'
import type { EquipmentStep } from './equipment.step'
import type { ProductsStep } from './products.step'

/**
 * The venue in `openGoods` refers to these by id, as "1,2", while lines name them by title.
 */
const areas = [
  { id_vna: 1, title_vna: 'Shop floor' },
  { id_vna: 2, title_vna: 'Entrance' },
]
/**
 * Place and quantity are left out, for each test to add where it needs them.
 */
const jacket = { incident_name: 'Jacket', incident_brand: 'Tarn', incident_unitValue: '2.50' }

/**
 * The outcome and type are those of the link in `openGoods`, so a stored report meets the same
 * rules as a new one.
 */
const classified = { incidentId: 4, categoryID: 1, outcomeID: 5, typeId: 10 }

async function openGoods(link: Partial<OutcomeTypeLink> = {}, stored?: StoredReport) {
  const opened = await openPages<ProductsStep>([[fields.products], [fields.start]], {
    areas,
    start: { stored },
  })
  const { form, report } = opened
  Object.assign(report, { outcomeID: 5, typeId: 10 })
  report.chooseVenue({ id: 7, swasareas: '1,2' })
  // The link applies because its outcome and type are those given to the report just above; `link`
  // adds the rules under test.
  const links = [{ outcome_id: 5, type_id: 10, ...link }]
  form.configure({ incident: { ...form.configuration.incident, outcome_type_link: links } })
  // Entered after the outcome, venue and link are set, so that the first line can follow them,
  // such as one with a usual value.
  form.steps[0].enter!('opening')
  return opened
}

afterEach(async () => {
  vi.useRealTimers()
  await configuration.clear()
})

describe('goods', () => {
  it('are entered line by line, the next one where the last one was', async () => {
    const { form, report, step } = await openGoods()
    step.add()
    step.change(step.lines[0], { ...jacket, incident_where: 'Entrance' })
    step.fill(step.lines[0], 'incident_quantity', 3)
    step.fill(step.lines[0], 'incident_checkbox', true)
    step.fill(step.lines[0], 'incident_recoverd_quantity', 1)
    step.add()
    // Adding a line saves the one before and hands on its place; name and brand are not expected
    // to carry over.
    expect(step.lines.map((line) => [line.id, line.rowType, line.incident_where])).toEqual([
      [2, 'add', 'Entrance'],
      [1, 'save', 'Entrance'],
    ])
    // A hat with neither brand nor value is incomplete, which keeps the page from going on.
    step.fill(step.lines[0], 'incident_name', 'Hat')
    await form.next()
    expect(form.banner).toEqual([
      "'Where?', 'Brand', 'Product Name',Unit Value' and 'Quantity' Columns are mandatory",
    ])
    expect(step.errorOf(step.lines[0], 'incident_brand')).toBe('Required')
    const removed = step.remove(step.lines[0])
    questions[0].answer(true)
    await removed
    // This line stays untouched and is gone from the report after the next press, without being
    // complained about.
    step.add()
    await form.next()
    expect(form.page?.fields).toEqual([fields.start])
    // 3 jackets at 2.50 are worth 7.50, and the one that came back 2.50.
    expect(report.products).toMatchObject([{ subTotal: '7.50', incident_recoverd_quantity: 1 }])
    expect(report.productTotals).toMatchObject({
      ...{ totalItem: 3, totalItemVal: '7.50', recProdect: 1, recProdectVal: '2.50', demProduct: 0 },
      productCheck: false,
    })
  })

  it('were in the part of the venue that the report names in the end, unless somebody chooses one', async () => {
    const { form, report, step, outbox } = await openGoods()
    report.swasAreaID = 1
    // No place is given here, so this line follows the report, while the next one has chosen its
    // own.
    step.add(jacket)
    step.fill(step.lines[0], 'incident_quantity', 1)
    step.add({ ...jacket, incident_quantity: 1, incident_where: 'Shop floor' })
    const places = () =>
      step.lines.map((line) => step.fieldsOf(line).find(({ as }) => as === 'choice')?.shown)
    expect([places(), report.productTotals]).toMatchObject([['Shop floor', 'Shop floor'], { totalItem: 2 }])
    report.swasAreaID = 2
    // The line that chose comes first and keeps its place; the older one moves with the report.
    expect(places()).toEqual(['Shop floor', 'Entrance'])
    await form.next()
    await form.submit()
    // What is sent names the place for both lines, also for the one where nobody chose any.
    const goods = [{ incident_where: 'Shop floor' }, { incident_where: 'Entrance' }]
    expect(outbox.last.product).toMatchObject({ allProduct: goods })
  })

  it('can be none, which somebody has to say', async () => {
    const { form, report, step } = await openGoods()
    await form.next()
    expect(form.banner).toEqual(['Please add a product'])
    // With a line there, saying that there are none asks first, since the line is lost.
    step.add()
    const said = step.sayNone(true)
    questions[0].answer(true)
    await said
    await form.next()
    expect([form.page?.fields, report.products]).toEqual([[fields.start], []])
    expect(report.productTotals).toMatchObject({ totalItemVal: 0, productCheck: true })
    await form.back()
    await step.sayNone(false)
    // Taking it back clears the totals too, so that the report no longer says that there were
    // none.
    expect([step.hasNone, report.productTotals]).toEqual([false, []])
  })

  it('never have more pieces back or damaged than there are', async () => {
    const { step } = await openGoods()
    step.add({ ...jacket, incident_quantity: 5, incident_checkbox: true, incident_recoverd_quantity: 4 })
    // The limit for damaged pieces is the 4 that came back, not all 5.
    expect(step.fieldsOf(step.lines[0]).at(-1)).toMatchObject({ label: 'Damaged', most: 4 })
    step.change(step.lines[0], { incident_recoverd_damaged: 2 })
    step.fill(step.lines[0], 'incident_quantity', 3)
    // With 3 pieces left, the 4 that came back shrink to 3, and the damaged ones are emptied
    // although 2 would still fit.
    expect(step.lines).toMatchObject([{ incident_recoverd_quantity: 3, incident_recoverd_damaged: '' }])
    step.fill(step.lines[0], 'incident_quantity', '')
    // An emptied quantity goes back to 1.
    expect(step.lines[0].incident_quantity).toBe(1)
  })

  it('begin with the usual value where the organisation has one, and keep apart from those of its stock', async () => {
    const { form, step, report } = await openGoods({ load_stock_default_value: '9.99' })
    // The line with the usual value is shown but not yet part of the report, or merely opening the
    // page would add goods.
    expect([step.lines[0].incident_unitValue, report.products]).toEqual(['9.99', []])
    step.change(step.lines[0], { ...jacket, incident_where: 'Entrance' })
    form.configure({
      incident: {
        ...form.configuration.incident,
        outcome_type_link: [{ outcome_id: 5, type_id: 10, load_stock_value: 1 }],
      },
    })
    // With `load_stock_value` the page shows other lines, so the jacket isn't among them, and a
    // brand is no longer needed.
    expect([step.lines.length, step.neededFor({}).includes('incident_brand')]).toEqual([0, false])
  })

  it('of a stored report stay when they are worth nothing', async () => {
    const zero = { totalItemVal: '0.00' }
    const draft = { ...classified, product: { allProduct: [{ id: 1 }], totalProductValue: zero } }
    // Both drafts have a total of 0.00; what tells them apart is whether a line is listed.
    const { step } = await openGoods({}, draft)
    expect([step.hasNone, step.lines.length]).toEqual([false, 1])
    const none = await openGoods({}, { ...classified, product: { allProduct: [], totalProductValue: zero } })
    expect(none.step.hasNone).toBe(true)
  })

  it('can be scanned on a phone', async () => {
    const { step } = await openGoods({ load_stock_default_value: '9.99' })
    phone.scan = () => ({ ScanResult: '5012345678900' })
    await step.scan()
    expect(step.lines[0]).toMatchObject({ incident_code: '5012345678900', incident_quantity: 1 })
    // The usual value of 9.99 is not put on a scanned product.
    expect(step.lines[0].incident_unitValue).toBeUndefined()
    phone.scan = () => Promise.reject(Object.assign(new Error('Cancelled'), { code: 'OS-PLUG-BARC-0006' }))
    await step.scan()
    // An error with this code means that somebody cancelled, so no question comes up.
    expect([step.lines.length, questions.length]).toEqual([2, 0])
    phone.scan = () => Promise.reject(new Error('No camera'))
    const failed = step.scan()
    // The question appears only after the scan has failed, so it is waited for; it points to
    // entering the product by hand.
    await expect.poll(() => questions[0]?.text).toBe('Please use manually option')
    questions[0].answer(true)
    await failed
  })
})

// 0.125 is exact in binary and rounds up, whereas 1.005 is held as slightly less and rounds down
// to 1.00. Three times 0.10 gives a little over 0.30, which rounding removes.
it.each([
  [{ incident_unitValue: '0.125' }, '0.13'],
  [{ incident_unitValue: 1.005 }, '1.00'],
  [{ incident_unitValue: '0.10', incident_quantity: 3 }, '0.30'],
  [{ incident_unitValue: '' }, '0.00'],
])('goods with %j are worth %s', (line, value) => {
  expect(totalsOf([{ incident_quantity: 1, ...line }], [], 0).totalItemVal).toBe(value)
})

describe('equipment', () => {
  // Lacks a description, so a line made from it alone is incomplete.
  const radio = { equipment_status: 'Of interest', equipment_approxValue: '120' }

  it('may be left out, but what is named must have a value', async () => {
    const { form, report, step } = await openPages<EquipmentStep>([[fields.equipment], [fields.start]])
    await form.next()
    expect(form.page?.fields).toEqual([fields.start])
    await form.back()
    step.add()
    step.change(step.lines[0], { ...radio, equipment_quantity: 2, equipment_assetNumber: 'RD-0001' })
    await form.next()
    // 2 radios at 120 count for nothing yet, as the description is missing, and the total of 0
    // stops the page.
    expect([form.banner, form.page?.fields]).toEqual([['Please add a equipment'], [fields.equipment]])
    step.change(step.lines[0], { equipment_description: 'Radio' })
    // The charger has no value, but doesn't stop the page now that the radios are worth 240.00.
    step.add({ equipment_description: 'Charger' })
    step.add()
    await form.next()
    expect(form.page?.fields).toEqual([fields.start])
    // The charger comes first as the newer line; the untouched third one is gone.
    expect(report.linked_equipment_incident).toMatchObject([
      { rowType: 'save' },
      { rowType: 'save', subTotal: '240.00' },
    ])
  })

  it('is found in the register by its number', async () => {
    // Comes before the page is opened, because the step settles whether numbers can be looked up
    // when it is made.
    await signIn()
    const { step } = await openPages<EquipmentStep>([[fields.equipment], [fields.start]])
    expect(step.looksUp).toBe(true)
    // The number comes from the service's own data, so its title is known to compare the
    // description with.
    const { asset_number, title } = service.store.one<{ asset_number: string; title: string }>(
      "SELECT asset_number, title FROM vehicles WHERE asset_number LIKE 'RD%' LIMIT 1",
    )!
    step.add({ equipment_assetNumber: asset_number })
    await step.lookUp(step.lines[0])
    expect(step.lines[0].equipment_description).toContain(title)
    step.change(step.lines[0], { equipment_assetNumber: 'XX-1' })
    await step.lookUp(step.lines[0])
    // An unknown number leaves the line where it is and gives a notice.
    expect([step.lines.length, notices.at(-1)?.text]).toEqual([1, 'No equipment has this number.'])
  })
})
