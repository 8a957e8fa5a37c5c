/*
 * Two browser journeys fill in the report form through FormPage and then read the store of the
 * service to see what arrived. The first writes down a new person while the device is offline and
 * checks that the offender record appears with Submit, not earlier. The second picks a person from
 * the register and checks that the sent report carries the id of that record.
 */
import { expect } from 'vitest'
import { journey } from '../../../tests/support/journey'
import { FormPage } from '../../../tests/support/report/formPage'

journey(
  'somebody is written down without a network, and becomes an offender when the report is submitted',
  async ({ page, signIn, service, device }) => {
    const form = new FormPage(page)
    // This is a function because the table is read twice, before Submit and after it.
    const offenders = () =>
      service.store.all<{ id: number }>("SELECT id FROM offenders WHERE first_name = 'Jonathan'")
    await signIn({ route: '/createIncident' })
    // The page is restarted offline further down, so the service worker has to control it before
    // the network goes.
    await page.waitForFunction('navigator.serviceWorker.controller')
    await form.begin('Goods not recovered', 'Theft')
    await form.describeTheft()
    await device.offline()
    await page.getByText('You are offline.').waitFor()
    await form.answer('Was an offender involved?', 'Yes')
    await form.sayInvolved({ police: 'Yes' })
    await form.next()
    await form.next()
    await page.getByLabel('First name').fill('Jonathan')
    // No button was pressed since the name was typed, so it has to be kept while typing to survive
    // this.
    await device.restart()
    expect(await page.getByLabel('First name').inputValue()).toBe('Jonathan')
    await form.press('Back')
    await form.press('Keep')
    await page.getByRole('heading', { name: 'References' }).waitFor()
    await form.next()
    expect(await page.getByLabel('First name').inputValue()).toBe('Jonathan')
    await form.next()
    await form.pickPhoto('Add photo')
    await form.press('Save')
    await page.getByRole('button', { name: 'Replace' }).waitFor()
    await form.answer('Status', 'Got away')
    await device.online()

    await form.next()
    await form.denyGoods()
    // The device is online again here, so an empty list shows that the record waits for Submit and
    // not for the network.
    expect(offenders()).toEqual([])
    await form.press('Submit')
    await page.getByText('Thank you').waitFor()

    // Taking the first row apart fails if there is none, and the rest has to be empty so that one
    // person does not become two records.
    const [{ id }, ...others] = offenders()
    expect(others).toEqual([])
    await expect
      .poll(() => service.store.count("record_pictures WHERE kind = 'Offender' AND record_id = ?", [id]))
      .toBe(1)
  },
)

journey('a known offender is found by name, looked at and named', async ({ page, signIn, service }) => {
  const form = new FormPage(page)
  // The last name must not be empty because the buttons are looked up by both names, and the link
  // to an incident is needed for the IR button pressed below.
  const { id, first_name, last_name } = service.store.one<{
    id: number
    first_name: string
    last_name: string
  }>(
    `SELECT * FROM offenders WHERE org_id = 655 AND last_name <> '' AND id IN (
       SELECT record_id FROM record_links WHERE module = 258 AND other_module = 213) ORDER BY updated LIMIT 1`,
  )!
  await signIn({ route: '/createIncident' })
  await form.begin('Goods not recovered', 'Theft')
  await form.describeTheft()
  await form.answer('Was an offender involved?', 'Yes')
  await form.answer('How do you want to name them?', 'From the list')
  await form.sayInvolved()
  await form.next()
  await form.press('Clear')
  await page.getByRole('searchbox').fill(`${first_name} ${last_name}`)
  await page.getByRole('button', { name: new RegExp(`^${first_name} ${last_name}`) }).click()
  await page.getByText('Next and Save name this person').waitFor()
  // Going back before the person is named must neither lose the choice nor be stopped by it.
  await form.press('Back')
  await form.question('Was an offender involved?').waitFor()
  await form.next()
  await form.tap(page.getByRole('button', { name: new RegExp(`^${first_name} ${last_name}`) }))
  await page.getByText('Next and Save name this person').waitFor()
  // Looking at what they did before takes nobody away from the report.
  await form.tap(page.getByRole('button', { name: /IR-\d+/ }).first())
  await page.getByRole('dialog').getByText('Reported by').waitFor()
  await page.getByRole('button', { name: `Back to ${first_name} ${last_name}` }).click()
  await page.getByRole('dialog').waitFor({ state: 'detached' })
  await form.next()
  await page
    .getByRole('heading', { name: `${first_name} ${last_name}` })
    .first()
    .waitFor()
  await form.answer('Status', 'Detained')
  await form.save()
  const { sent } = service.store.one<{ sent: string }>('SELECT sent FROM incidents ORDER BY id DESC LIMIT 1')!
  expect(JSON.parse(sent).offender.offenderDetails).toMatchObject([{ id_usr: id, civil_recovery_it: 1 }])
})
