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
