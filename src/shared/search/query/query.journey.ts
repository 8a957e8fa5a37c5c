/*
 * Walks through searching in a browser, from choosing conditions to the rows that the list shows
 * for them. The first journey carries one search through Back, a reload, a restart of the device,
 * editing and deletion, so each of its steps needs what the earlier ones left behind. The second
 * makes a request fail, changes a search without running it and switches accounts, to see that
 * rows and search stay together. The last uses the keyboard alone and depends on where the focus
 * lands after each choice.
 */
import { expect } from 'vitest'
import { journey } from '../../../../tests/support/journey'

journey('Somebody puts a search together, keeps it, and runs it again another day', async (walk) => {
  const { page, signIn, device } = walk
  const button = (name: string | RegExp) =>
    page.getByRole('button', { name, exact: typeof name === 'string' })
  const choose = (name: string) => page.getByRole('option', { name }).first().click()
  const rows = page.getByText(/IR-\d+/)
  const firstRow = async () => (await rows.first().innerText()).match(/IR-\d+/)![0]

  await signIn({ route: '/incidentView' })
  await rows.first().waitFor()
  // Kept for comparison: the search has to replace this row, and clearing it has to bring the row
  // back.
  const newest = await firstRow()
  await button('Enter Query').click()
  await choose('Status')
  await page.getByRole('combobox', { name: 'Status' }).click()
  await choose('Open')
  await button('Add a condition').click()
  await choose('Venue')
  await page.getByRole('combobox', { name: 'Venues' }).click()
  await choose('Harbour Gate')
  // A pattern, because the button's name goes on after the operator, as in "AND: Both must hold".
  await button(/^AND/).click()
  await page.getByText('One of them is enough').click()
  await button('Add a condition').click()
  await choose('Date')
  // The day is still empty, so saving has to stop at that condition and say what it lacks.
  await button('Save').click()
  await page.getByText('Choose a day.').waitFor()
  await page.getByLabel('Select Date').fill('2026-12-24')
  await button('Save').click()
  // AND binds the date alone: Status OR Venue AND Date makes the date a must and leaves the other
  // two as alternatives, which the plain sentence doesn't tell.
  expect(await page.getByText('at least one of these').innerText()).toBe(
    'Finds: Date since 24/12/2026, and at least one of these: Status is Open, Venue is Harbour Gate Centre',
  )
  await button('Search').click()
  const sentence = page.getByText('Status is Open OR Venue is Harbour Gate Centre AND Date since 24/12/2026')
  await sentence.waitFor()
  // The sentence can appear before the new rows do, so the first row is polled until it changes.
  await expect.poll(firstRow).not.toBe(newest)
  const found = await firstRow()
  await button(new RegExp(found)).first().click()
  await page.waitForURL('**/detail')
  await page.goBack()
  await sentence.waitFor()
  expect(await firstRow()).toBe(found)

  await button('Saved filters').click()
  await button('Save').click()
  await page.getByText('Please add title').waitFor()
  await page.getByPlaceholder('Title').fill('Since Christmas Eve')
  // A page that is loaded again keeps the search, and the title that somebody began for it.
  await page.reload()
  await button('Saved filters').click()
  // The title is resumed only because the reloaded list still has the same query; for another one
  // it would be discarded.
  await page.getByText('This is what you had entered earlier.').waitFor()
  await page.getByRole('dialog').getByText('Status is Open').waitFor()
  await button('Save').click()
  await page.getByText('The search was saved.').waitFor()

  await device.restart()
  await button('Saved filters').click()
  await button('Since Christmas Eve').click()
  await sentence.waitFor()
  await expect.poll(firstRow).toBe(found)
  await button('Clear').click()
  await expect.poll(firstRow).toBe(newest)

  await button('Saved filters').click()
  await button('Edit Since Christmas Eve').click()
  // With the first condition gone, Venue moves to the front and its OR no longer counts, which
  // leaves Venue AND Date.
  await button('Status is Open').click()
  await button('Discard').click()
  await button('Save').click()
  await button('Since Christmas Eve').click()
  // Without the exact match the old sentence would do as well, since it contains this one.
  await page.getByText('Venue is Harbour Gate Centre AND Date since 24/12/2026', { exact: true }).waitFor()

  await button('Saved filters').click()
  await button('Delete Since Christmas Eve').click()
  await button('Delete').click()
  await page.getByText('No saved filters yet').waitFor()
})

journey(
  'Rows never stand under a search that they do not fit, nor under that of somebody else',
  async ({ page, service, signIn }) => {
    const button = (name: string) => page.getByRole('button', { name, exact: true })
    const status = async (name: string) => {
      await page.getByRole('combobox', { name: 'Status' }).click()
      await page.getByRole('option', { name, exact: true }).click()
    }
    const rows = page.getByText(/IR-\d+/)

    await signIn({ route: '/incidentView' })
    await rows.first().waitFor()
    await button('Enter Query').click()
    await page.getByRole('option', { name: 'Status' }).click()
    await status('Open')
    await page.getByText('Not searched for yet').waitFor()
    // Only one request is refused, so that trying again succeeds.
    service.refuseNext('elasticSearch', 500)
    await button('Search').click()
    await page.getByText('This could not be loaded.').waitFor()
    // The rows of the unfiltered list must not remain under a search that failed.
    expect(await rows.count()).toBe(0)
    await button('Try again').click()
    await rows.first().waitFor()

    await button('Change').click()
    await button('Status is Open').click()
    await status('Closed')
    await page.getByText('The list still shows Status is Open').waitFor()
    await button('Map').click()
    await button('Search').click()
    await button('List').click()
    // Counting from zero, this is the sixth match; waiting for it makes sure that the new rows are
    // there before "Open" is counted.
    await page.getByText('Closed', { exact: true }).nth(5).waitFor()
    expect(await page.getByText('Open', { exact: true }).count()).toBe(0)

    await signIn({ email: 'ravi.imlay@example.org', route: '/dashboard' })
    // Goes back to the list that the first account had searched; its history entry must not bring
    // that search to the second.
    while (!page.url().endsWith('/incidentView')) await page.goBack()
    await rows.first().waitFor()
    await button('Enter Query').waitFor()
  },
)

journey(
  'Somebody at a desk searches with the keyboard alone',
  async ({ page, signIn }) => {
    await signIn()
    await page.goto('dev.html#/Query')
    await page.getByRole('button', { name: 'Enter Query' }).focus()
    await page.keyboard.press('Enter')
    await page.getByRole('option', { name: 'Venue', exact: true }).waitFor()
    // Nobody is through with a list before it has faded in.
    await page.keyboard.type('venue', { delay: 60 })
    await page.keyboard.press('Enter')
    // Waits until the focus has moved there by itself; otherwise the next keys would go elsewhere.
    await page.getByRole('combobox', { name: 'Venues' }).and(page.locator(':focus')).waitFor()
    await page.keyboard.type('quays')
    await page.getByRole('option', { name: 'Quayside' }).first().waitFor()
    await page.keyboard.press('Enter')
    await page.getByRole('button', { name: 'Search', exact: true }).and(page.locator(':focus')).waitFor()
    await page.keyboard.press('Enter')
    // The venue was chosen by name, but the query asks for it by this column.
    await expect.poll(() => page.locator('pre').first().innerText()).toContain('siteId')

    await page.getByRole('button', { name: 'Add a condition' }).focus()
    await page.keyboard.press('Enter')
    await page.getByRole('option', { name: 'Status', exact: true }).waitFor()
    // Closes the list of fields without a choice; the operator in front of the new condition can
    // be changed all the same.
    await page.keyboard.press('Escape')
    await page.getByRole('button', { name: 'AND: Both must hold' }).focus()
    await page.keyboard.press('Enter')
    await page.locator('.q-menu:focus').getByText('One of them is enough').waitFor()
    await page.keyboard.press('ArrowDown')
    await page.keyboard.press('ArrowDown')
    await page.keyboard.press('Enter')
    await page.getByRole('button', { name: 'OR: One of them is enough' }).waitFor()
  },
  'desktop',
)
