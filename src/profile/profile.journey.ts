/*
 * Walks through the profile screens in one browser session, each part building on the one before.
 * A new colleague is given an e-mail address that is already in use, which leads to the existing
 * profile; that one is changed instead. Then the signed-in person opens their own profile for
 * password, picture and language. Waiting for texts and headings keeps the steps in order.
 */
import { expect } from 'vitest'
import { journey } from '../../tests/support/journey'
import { pickFiles } from '../../tests/support/pick'

journey(
  'somebody adds a colleague who is there already, changes them instead, and then their own picture and language',
  async ({ page, signIn }) => {
    await signIn({ route: '/dashboard?section=employment' })
    await page.getByRole('link', { name: 'Add staff' }).first().click()
    await page.getByLabel('First name *').fill('Mara')
    await page.getByLabel('Last name *').fill('Osei')
    await page.getByLabel('E-mail *').fill('mara.osei@example.org')
    // The number is wrapped in invisible marks for writing direction, which a copied number can
    // carry along.
    await page.getByLabel('Work mobile *').fill('\u202a07700 900123\u202c')
    await page.getByRole('button', { name: 'Save' }).click()
    await page.getByRole('link', { name: 'click here' }).click()
    // The half-filled form is given up here, so nothing of the new entry is saved.
    await page.getByRole('button', { name: 'Discard' }).click()

    await page.getByRole('heading', { name: 'Edit Staff' }).waitFor()
    await page.getByLabel('Job title').fill('Team leader')
    await page.getByRole('button', { name: 'Save' }).click()
    await page.getByText('The profile has been saved.').waitFor()
    await page.getByRole('heading', { name: 'Mara Osei', level: 1 }).waitFor()
    await page.getByText('Team leader').waitFor()
    const keys = page.getByRole('switch', { name: 'Keyholder of Harbour Gate Centre' })
    await keys.click()
    // Polled, because the click returns before the switch is sure to have changed.
    await expect.poll(() => keys.getAttribute('aria-checked')).toBe('false')

    await page.getByRole('link', { name: 'My profile' }).first().click()
    await page.getByRole('button', { name: 'Change password' }).click()
    await page.getByLabel('Current Password').waitFor()
    await page.goBack()
    // Going back must close the password form but stay on the profile, where the next step finds
    // its button.
    await page.getByLabel('Current Password').waitFor({ state: 'detached' })
    await page.getByRole('button', { name: 'Change picture' }).click()
    const dialog = page.getByRole('dialog', { name: 'Profile picture' })
    await pickFiles(dialog.getByRole('button', { name: 'Add photo' }))
    await dialog.getByRole('button', { name: 'Save' }).click()
    await page.getByText('The new picture is saved.').waitFor()
    await dialog.waitFor({ state: 'detached' })
    await page.locator('.record-gallery img').first().waitFor()

    await page.getByRole('combobox', { name: 'Language' }).click()
    await page.getByText('Français').click()
    await page.getByRole('button', { name: 'Change', exact: true }).click()
    // A French tab name shows that the texts themselves were replaced, not just the choice.
    await page.getByRole('tab', { name: 'Connexions récentes' }).waitFor()
  },
  'desktop',
)
