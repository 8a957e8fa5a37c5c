/*
 * Follows one conference on a phone from booking to completion. It checks that the end moves along
 * with the start, that the saved record shows both days, and that the number can be dialled from
 * there.
 */
import { expect } from 'vitest'
import { journey } from '../../tests/support/journey'

journey(
  'Somebody books a conference across midnight, dials in and completes it (phone)',
  async ({ page, signIn }) => {
    await signIn()
    await page.goto('dashboard.html#/conferenceBridge')
    await page.getByRole('link', { name: 'Book conference' }).click()
    await page.getByLabel('Title').fill('Snow on the roofs')
    await page.getByLabel('Begins', { exact: true }).fill('31-12-2030')
    await page.getByLabel('Begins: time').fill('23:45')
    // It moves along, to the next day.
    await expect.poll(() => page.getByLabel('Ends', { exact: true }).inputValue()).toBe('01-01-2031')
    // 23:45 plus the usual 30 minutes is 00:15. The poll above has already seen the date move, so
    // the time can be read once without waiting.
    expect(await page.getByLabel('Ends: time').inputValue()).toBe('00:15')
    await page.getByRole('combobox', { name: 'Who takes part' }).click()
    await page.getByRole('option', { name: 'Control room' }).click()
    await page.getByLabel('Conference number').fill('020 7946 0199')
    await page.getByRole('button', { name: 'Save' }).click()
    await page.getByText('The conference has been booked.').waitFor()
    await page.getByRole('button', { name: 'Open', exact: true }).click()

    await page.getByText('31 Dec 2030, 23:45 to 1 Jan 2031, 00:15').waitFor()
    const dial = page.getByRole('link', { name: '020 7946 0199' })
    expect(await dial.getAttribute('href')).toBe('tel:020 7946 0199')
    await page.getByRole('button', { name: /^More/ }).click()
    await page.getByText('Complete', { exact: true }).click()
    // Completing asks for confirmation, and looking inside the alert dialog keeps this button
    // apart from the menu entry of the same name.
    await page.getByRole('alertdialog').getByRole('button', { name: 'Complete' }).click()
    await page.getByText('The conference is completed.').waitFor()
  },
)
