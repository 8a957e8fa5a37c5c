/*
 * Drives the pickers of the development page as people do, once by pointer and once by keyboard on
 * a desktop. Each journey signs in, chooses entries and reads the result from the field itself;
 * the steps build on the page as the ones before left it.
 */
import { expect } from 'vitest'
import { journey } from '../../../../tests/support/journey'

journey('Somebody finds a venue by typing, and others by scrolling', async ({ page, signIn, device }) => {
  await signIn()
  await page.goto('dev.html#/Pickers')
  const venue = page.getByRole('combobox', { name: /^Venue/ })
  await venue.click()
  await page.getByRole('combobox', { name: 'Search Venues' }).fill('quays')
  await page.getByRole('option', { name: 'Quayside Car Park' }).click()
  expect(await venue.innerText()).toMatch(/^Quayside Car Park \(/)

  const linked = page.getByRole('combobox', { name: 'Linked venues' })
  await linked.click({ position: { x: 8, y: 8 } })
  const entries = page.getByRole('option')
  // Entries come in pages of 50, so index 49 is the last of the first page. Scrolling to it has to
  // bring the next page, without which there is no index 55 to click.
  await entries.nth(49).scrollIntoViewIfNeeded()
  await entries.nth(55).click()
  const name = (await entries.nth(55).innerText()).split('\n')[0]
  await page.getByRole('button', { name: 'Done' }).click()
  expect(await linked.innerText()).toContain(name)

  // From here on the search has to be answered from what is on the device.
  await device.offline()
  await venue.click()
  await page.getByRole('combobox', { name: 'Search Venues' }).fill('harbour')
  await page.getByRole('option', { name: 'Harbour Gate Centre' }).click()
  expect(await venue.innerText()).toMatch(/^Harbour Gate Centre/)
})

journey(
  'Somebody at a desk chooses with the keyboard alone',
  async ({ page, signIn }) => {
    await signIn()
    await page.goto('dev.html#/Pickers')
    const venue = page.getByRole('combobox', { name: /^Venue/ })
    await venue.focus()
    await page.keyboard.type('station arc')
    await page.keyboard.press('Enter')
    await expect.poll(() => venue.innerText()).toMatch(/^Station Arcade/)

    const reporters = page.getByRole('combobox', { name: 'Reported by' })
    await reporters.focus()
    await page.keyboard.press('Enter')
    // Keys pressed before the entries are there would have nothing to choose.
    await page.getByRole('dialog', { name: 'Staff' }).getByRole('option').first().waitFor()
    // The first Enter chooses one entry, two steps down and Enter choose another, and Escape
    // closes the list, hence "2 selected".
    for (const key of ['Enter', 'ArrowDown', 'ArrowDown', 'Enter', 'Escape']) await page.keyboard.press(key)
    expect(await reporters.innerText()).toBe('2 selected')
    // Closing has to give the focus back to the field, or somebody without a mouse loses their
    // place.
    await expect.poll(() => reporters.evaluate((field) => field === document.activeElement)).toBe(true)

    // Whoever has a mouse closes a list where they opened it.
    await reporters.click()
    await page.getByRole('dialog', { name: 'Staff' }).waitFor()
    await reporters.click()
    await page.getByRole('dialog', { name: 'Staff' }).waitFor({ state: 'hidden' })
  },
  'desktop',
)
