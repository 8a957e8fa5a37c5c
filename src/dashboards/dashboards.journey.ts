/*
 * Drives one browser session in which each step needs what the one before has left: the dashboard
 * "Nights" gets a widget, the widget's bar leads to a list, and the second sign-in looks at the
 * same tile. The locators are looked up anew at each use, so they still hold after the reload and
 * for the other user.
 */
import { expect } from 'vitest'
import { journey } from '../../tests/support/journey'

journey(
  'Somebody puts a dashboard together, follows a bar to its incidents, and shares it with a colleague who only looks',
  async ({ page, signIn }) => {
    const dialog = page.getByRole('dialog')
    const button = (name: string) => page.getByRole('button', { name, exact: true })
    // The list stays open between several options, so only then Escape has to close it.
    const choose = async (field: string, ...options: string[]) => {
      await dialog.getByRole('combobox', { name: field }).click()
      for (const name of options) await page.getByRole('option', { name, exact: true }).click()
      if (options.length > 1) await page.keyboard.press('Escape')
    }
    const menu = page.locator('#appSideBar')

    await signIn({ route: '/multidashboard/new' })
    await page.getByLabel('Title').fill('Nights')
    await button('Save').click()
    await page.getByText('No widgets yet').waitFor()
    await menu.getByRole('link', { name: 'Nights' }).waitFor()

    await button('Add widget').click()
    await choose('Type', 'Bar chart')
    await choose('Filter', 'All incidents')
    await choose('Count by', 'Type')
    await choose('Options', 'Theft', 'Vehicle', 'Fraud')
    await dialog.getByLabel('From *', { exact: true }).fill('01-01-2020')
    await dialog.getByLabel('To *', { exact: true }).fill('31-12-2030')
    await choose('Numbers', '1,234')
    await dialog.getByLabel('Name').fill('What happened')
    await choose('Renews itself', 'Never')
    await button('Save').click()
    const tile = page.getByRole('article', { name: 'What happened' })
    // A digit after the colon shows that the counts have arrived, not just the tile.
    await tile.getByRole('button', { name: /^Fraud: \d/ }).waitFor()

    await button('More for What happened').click()
    await page.getByText('Width').click()
    await page.getByText('The whole row').waitFor()
    await page.keyboard.press('Escape')
    await page.reload()
    const bar = tile.getByRole('button', { name: /^Fraud/ })
    // "Fraud: 12" is split into the name and "12", and the list must then say "of 12"; no number
    // is fixed here.
    const [, count] = (await bar.innerText()).split(': ')
    // Measured after the reload, so the width must have been stored.
    expect((await tile.boundingBox())!.width).toBeGreaterThan(1000)
    await bar.press('Enter')
    await page.getByText('What happened · Fraud').waitFor()
    await page
      .getByRole('status')
      .filter({ hasText: `of ${count}` })
      .waitFor()
    await page.goBack()

    await button('Share').click()
    await dialog.getByRole('combobox', { name: 'Staff' }).click()
    await page.getByPlaceholder('Search Staff').fill('Ravi')
    await page.getByRole('option', { name: 'Ravi Imlay' }).click()
    await page.keyboard.press('Escape')
    await button('Save').click()
    await page.getByText('The sharing is saved.').waitFor()

    await signIn({ email: 'ravi.imlay@example.org', route: '/dashboard' })
    await menu.getByRole('link', { name: 'Nights' }).click()
    await tile.getByRole('button', { name: /^Theft/ }).waitFor()
    // count() does not wait, so the bar above must be there first; on a page still empty this
    // would pass for nothing.
    expect(await button('Add widget').count()).toBe(0)
  },
  'desktop',
)
