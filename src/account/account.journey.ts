/*
 * Walks through a password change in the settings, from signing in to the closed dialog, and ends
 * by checking that keyboard focus is back on the button that opened it.
 */
import { expect } from 'vitest'
import { journey } from '../../tests/support/journey'

journey(
  'somebody changes their password in the settings',
  async ({ page, signIn }) => {
    await signIn()
    await page.getByText('Settings', { exact: true }).click()
    await page.getByText('Change password').click()
    await page.getByLabel('Current Password').fill('Harbour-Gate-1')
    // The exact match matters because the label of the repeated password contains these words too.
    await page.getByLabel('New Password', { exact: true }).fill('Harbour-Gate-11')
    await page.getByLabel('Repeat New Password').fill('Harbour-Gate-11')
    await page.getByRole('button', { name: 'Confirm' }).click()
    await page.getByText('Success! Password has been changed.').waitFor()
    await page.getByRole('dialog').getByRole('button', { name: 'Close' }).last().click()
    await page.getByText('Success!').waitFor({ state: 'detached' })
    const entry = page.getByRole('button', { name: 'Change password' })
    await expect.poll(() => entry.evaluate((button) => button === document.activeElement)).toBe(true)
  },
  'desktop',
)
