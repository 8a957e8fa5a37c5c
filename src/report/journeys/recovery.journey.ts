/*
 * One journey prepares an incident with two offenders and a single product line, divides the
 * amount between them in the form, and saves. It then opens the report again to see that the
 * amounts come back. The preparation writes straight to the store, so it has to be finished before
 * the page loads the incident.
 */
import { expect } from 'vitest'
import { journey } from '../../../tests/support/journey'
import { FormPage } from '../../../tests/support/report/formPage'

journey('two offenders share what they have to pay, also when their report is changed', async (walk) => {
  const { page, signIn, service } = walk
  const form = new FormPage(page)
  const offenderDetails = [1, 2].map((id_usr) => ({ id_usr }))
  for (const [index, first_name] of ['Al', 'Bo'].entries()) {
    // With an empty last name the fields are labelled by the first name alone, as in Share of Al.
    service.store.update('offenders', offenderDetails[index].id_usr, { first_name, last_name: '' })
  }
  const offender = { isOffenderInvolved: 'yes', whyNot: '', offenderDetails, actionTaken: '' }
  // One product line per incident keeps the total predictable: the shares of 60.00 and 40.00
  // checked below add up to 100.00.
  const { id } = service.store.one<{ id: number }>(
    `SELECT incident_id AS id FROM incident_products JOIN incidents ON incidents.id = incident_id
     WHERE type_id = 101 AND org_id = 655 GROUP BY incident_id HAVING count(*) = 1 AND recovered LIMIT 1`,
  )!
  service.store.run(
    'UPDATE incident_products SET value = 10000, quantity = 1, recovered = 1 WHERE incident_id = ?',
    [id],
  )
  service.store.update('incidents', id, { sent: { offender } })

  const open = async () => {
    await page.goto(`dashboard.html#/incident/${id}/edit`)
    await form.openPart('Details')
    // The number of pages before the question is not fixed here, so each round either finds it or
    // presses Next once. The interval gives the next page time to appear before it is looked at.
    await expect
      .poll(
        async () => {
          if (await page.locator('#yesRec1').count()) return true
          await form.next()
          return false
        },
        { timeout: 30_000, interval: 500 },
      )
      .toBe(true)
  }
  await signIn()
  await open()
  await form.answer('Is there a civil recovery?', 'Yes')
  await form.next()
  await page.getByLabel('Share of Al').fill('60')
  await expect.poll(() => page.getByLabel('Share of Bo').inputValue()).toBe('40.00')
  await form.next()
  await form.save('Saved', 'Save changes')

  const { sent } = service.store.one<{ sent: string }>('SELECT sent FROM incidents WHERE id = ?', [id])!
  expect(JSON.parse(sent)).toMatchObject({
    civilRecovery: { hasCivilRec: 'yes', civilRecOffender: [1, 2] },
    offender: {
      offenderDetails: [
        { productStockValue: '60.00', recovery: 120 },
        { productStockValue: '40.00', recovery: 85 },
      ],
    },
  })
  // Visiting the dashboard in between makes the form open anew from what was saved.
  await page.goto('dashboard.html#/dashboard')
  await open()
  await page.getByText('£85.00').waitFor()
  await form.next()
  await page.mouse.wheel(0, 900)
  // The page must really be scrolled down first, or the check for 0 below would prove nothing.
  await expect.poll(() => page.evaluate(() => scrollY)).toBeGreaterThan(500)
  await form.openPart('People, goods and files')
  expect(await page.evaluate(() => scrollY)).toBe(0)
})
