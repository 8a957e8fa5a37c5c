/*
 * Follows one request for time off through two people: an officer makes it on a phone, a manager
 * approves it, and the officer finds the answer. The locators are made once and used in both
 * sessions, since they are looked up anew each time.
 */
import { expect } from 'vitest'
import { journey } from '../../tests/support/journey'

journey(
  'An officer asks for two days off on a phone, and sees that the manager approved them',
  async ({ page, service, signIn }) => {
    // With the table empty, the request made here is the only one, which the tab "Approved 1"
    // relies on further down.
    service.store.run('DELETE FROM time_off')
    const officer = { email: 'mara.osei@example.org', route: '/dashboard?section=employment' }
    await signIn(officer)
    const module = page.getByRole('link', { name: /^Holidays & Leave/ })
    await module.click()
    const dialog = page.getByRole('dialog')
    const add = page.getByRole('button', { name: 'Add New', exact: true })
    await add.click()
    await dialog.getByRole('button', { name: 'Save' }).click()
    // `count` doesn't wait: both messages must be there as soon as the click is done.
    expect(await dialog.getByText('This field is required').count()).toBe(2)
    await dialog.getByLabel('Select type').click()
    const choice = page.getByRole('option', { name: 'Annual leave' })
    await choice.click()
    // What was chosen in gets the focus back.
    await choice.waitFor({ state: 'detached' })
    await dialog.getByText('Multiple Day').click()
    await dialog.getByLabel('From Date').fill('2099-03-02')
    await dialog.getByLabel('To Date').fill('2099-03-03')
    // Going back with something written asks first, and the form must still be there after "Keep
    // editing".
    await page.goBack()
    await page.getByRole('button', { name: 'Keep editing' }).click()
    for (const day of ['First day', 'Last day']) {
      await dialog.getByRole('radiogroup', { name: day }).getByText('Full Day').click()
    }
    await dialog.getByRole('button', { name: 'Save' }).click()
    const request = page.getByRole('listitem').filter({ hasText: '2 – 3 Mar 2099' })
    await request.getByText('Pending').waitFor()
    // Both the first and the last day were set to full, so 2 to 3 March makes 2 days.
    await request.getByText('Annual leave · 2 days').waitFor()

    await signIn({ email: 'ravi.imlay@example.org', route: '/holidayMain' })
    await page.reload()
    await page.getByRole('combobox', { name: 'Staff' }).click()
    await page.getByRole('combobox', { name: 'Search Staff' }).fill('mara')
    await page.getByRole('option', { name: 'Mara Osei' }).click()
    await request.getByRole('button').click()
    // Nothing is changed yet, so there is nothing to save until a status is chosen.
    expect(await dialog.getByRole('button', { name: 'Save' }).isDisabled()).toBe(true)
    await dialog.getByLabel('Select Status').click()
    await page.getByRole('option', { name: 'Approved' }).click()
    // Nobody picks the approver: choosing "Approved" fills in the manager who is signed in.
    await dialog.getByRole('combobox', { name: 'Approved By' }).getByText('Ravi Imlay').waitFor()
    await dialog.getByRole('button', { name: 'Save' }).click()
    await page.getByRole('tab', { name: 'Approved 1' }).click()
    await request.waitFor()

    await signIn(officer)
    await page.reload()
    await module.click()
    await request.getByText('Approved').waitFor()
    await request.getByRole('button').click()
    await dialog.getByText(/^Ravi Imlay · /).waitFor()
    // This time nothing was written, so going back closes the dialog without a question and leaves
    // the list in place.
    await page.goBack()
    await dialog.waitFor({ state: 'detached' })
    await add.waitFor()
  },
)
