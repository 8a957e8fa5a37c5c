/*
 * Follows one stolen product from the form into the store and back onto the page. The form is
 * filled in with the keyboard and with counting buttons, the draft is saved, and the stored row is
 * compared before the incident is opened again.
 */
import { expect } from 'vitest'
import { journey } from '../../../tests/support/journey'
import { FormPage } from '../../../tests/support/report/formPage'

journey(
  'three stolen things, one of them back, are named with a thumb',
  async ({ page, signIn, service }) => {
    const form = new FormPage(page)
    await signIn({ route: '/createIncident' })
    await form.begin('Goods recovered', 'Theft')
    await form.write('Where were the goods found?', 'In a bag')
    await form.next()
    await form.describeTheft()
    await form.denyOffenders()
    await form.sayInvolved()
    await form.next()

    await form.press('Add a product')
    // The field that comes first has the keyboard already.
    for (const text of ['Rain jacket', 'Tarn', '45,00']) {
      await page.keyboard.type(text)
      await page.keyboard.press('Enter')
    }
    await page.getByLabel('Where?').click()
    await page.getByRole('option', { name: 'Entrance' }).click()
    // Two presses have to give three, so the quantity starts at 1. The single press for Recovered
    // has to give 1, so that count starts at 0.
    for (let more = 0; more < 2; more++) await form.press('One more: Quantity *')
    await page.getByText('All or some were recovered').click()
    await form.press('One more: Recovered *')
    await form.save()

    const goods = 'SELECT name, value, quantity, recovered FROM incident_products ORDER BY id DESC LIMIT 1'
    // The price is typed with a comma and stored in pence: 45,00 becomes 4500. It is the price of
    // one piece, not of all three, which would be 13500.
    expect(service.store.one(goods)).toEqual({ name: 'Rain jacket', value: 4500, quantity: 3, recovered: 1 })

    // The draft was saved last, so the highest id is its own.
    const { id } = service.store.one<{ id: number }>('SELECT max(id) AS id FROM incidents')!
    await page.goto(`dashboard.html#/incident/${id}/edit`)
    await page.getByText('3 × £45.00, 1 recovered, Entrance').waitFor()
  },
)
