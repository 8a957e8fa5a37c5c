/*
 * Tries the picker elements outside the application's own screens, on a development page. The
 * first journey signs in, chooses a venue by typing and reads the resulting event from the page.
 * The second writes bare markup, where attributes are the only way to set an element up.
 */
import { expect } from 'vitest'
import { journey } from '../../../tests/support/journey'

journey(
  'a page of its own shows the service’s venues in our elements and hears what is chosen',
  async ({ page }) => {
    await page.goto('dev.html#/PickerElements')
    await page.getByRole('textbox', { name: 'E-mail' }).fill('dana.whitlow@example.org')
    await page.locator('[type=password]').fill('Harbour-Gate-1')
    await page.getByRole('button', { name: 'Sign in' }).click()

    await page.locator('qn-dropdown').first().click()
    await page.keyboard.type('Harbour Gate')
    await page.getByRole('option', { name: 'Harbour Gate Centre' }).click()
    await page.getByText(/^itemChange: .*"name":"Harbour Gate Centre"/).waitFor()
  },
  'desktop',
)

journey('plain markup says what an element is like', async ({ page }) => {
  await page.goto('dev.html#/PickerElements')
  await page.getByRole('textbox', { name: 'E-mail' }).waitFor()
  await page.evaluate(() => {
    document.body.innerHTML = `
      <qn-dropdown label="Gates" show-caret="false"></qn-dropdown>
      <qn-dropdown label="Shops" show-caret></qn-dropdown>`
    const pickers = document.querySelectorAll<HTMLElement & { complete(): void }>('qn-dropdown')
    // Attached in the same step as the markup, so an init event sent after it is heard and
    // answered.
    for (const picker of pickers) picker.addEventListener('init', () => picker.complete())
  })
  // The text "false" must switch the caret off, while the bare attribute switches it on: no icon
  // for Gates, one for Shops.
  for (const [name, icons] of Object.entries({ Gates: 0, Shops: 1 })) {
    await page.getByRole('combobox', { name }).waitFor()
    await expect.poll(() => page.locator(`[label=${name}] svg`).count()).toBe(icons)
  }
})
