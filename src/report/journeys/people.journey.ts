/*
 * One journey sends a report with police, keyholder calls and a colleague, then opens it for
 * editing and looks for the same answers. It compares the JSON stored with the newest incident
 * first, so a failure there points to sending, and a later one to reading the report back.
 */
import { expect } from 'vitest'
import { journey } from '../../../tests/support/journey'
import { FormPage } from '../../../tests/support/report/formPage'

journey('police, keyholders and colleagues come back when their report is changed', async (walk) => {
  const { page, signIn, service, device } = walk
  const form = new FormPage(page)
  // The name selects both the section with the button and the dialog, so a call cannot be noted
  // for the wrong person unnoticed.
  const call = async (name: string, outcome: string) => {
    await page.locator('section', { hasText: name }).getByRole('button', { name: 'Work mobile' }).click()
    await page.getByRole('dialog', { name }).getByText(outcome).click()
    await form.press('Save')
  }
  const sent = () =>
    JSON.parse(
      service.store.one<{ sent: string }>('SELECT sent FROM incidents ORDER BY id DESC LIMIT 1')!.sent,
    )

  await signIn({ route: '/createIncident' })
  await form.classify('Goods not recovered', 'Theft')
  await form.chooseVenue('Harbour Gate Centre')
  await form.next()
  await form.write('Title', 'Two bottles')
  await form.next()
  await form.describeTheft()
  await form.denyOffenders()
  await form.sayInvolved({ police: 'Yes', colleagues: 'Yes' })
  await form.choose('Who was it?', /^Tom Brandt/)
  await form.press('Done')
  await form.next()
  await page.getByRole('textbox', { name: 'Police log number' }).fill('412')
  await form.next()
  await form.sayNoGoods()
  await call('Nia Prosser', 'No answer')
  // A phone may close the page while somebody talks.
  await page.getByRole('button', { name: 'Work mobile' }).nth(1).click()
  await page.getByRole('textbox', { name: 'Note' }).fill('On her way')
  // The dialog is open with a note but no outcome yet. It has to be open again after the restart,
  // because the next line answers in it without pressing Work mobile.
  await device.restart()
  await page.getByRole('dialog', { name: 'Mara Osei' }).getByText('Answered').click()
  await form.press('Save')
  await form.save()

  // Arrays have to match in length here, so there must be exactly three keyholders in this order.
  // The empty object accepts whatever the first one holds.
  expect(sent()).toMatchObject({
    securityIncident: { isPoliceInform: 'yes', respondingOfficer: { police_log_number: '412' } },
    // Whoever writes the report has keys, too.
    keyholder: [
      {},
      { work_mobile: { call_log_outcome: 'No answer' } },
      { work_mobile: { call_log_outcome: 'Answered', call_log_note: 'On her way' } },
    ],
    linkedStaff: { isSet: true, linkedStaff: [{ caption: 'Tom Brandt' }] },
  })

  const { id } = service.store.one<{ id: number }>('SELECT max(id) AS id FROM incidents')!
  await page.goto(`dashboard.html#/incident/${id}/edit`)
  await form.openPart('Details')
  await form.next()
  await page.getByRole('button', { name: 'Remove Tom Brandt' }).waitFor()
  // The loop variable hides the outer page only within this line. Three steps lead from the
  // colleagues to the keyholders, which isAt then confirms.
  for (let page = 0; page < 3; page++) await form.next()
  await form.isAt('Keyholders')
  await page.getByRole('button', { name: 'Work mobile' }).nth(1).click()
  expect(await page.getByRole('textbox', { name: 'Note' }).inputValue()).toBe('On her way')
})
