/*
 * Drives the incident list in a browser and checks that the filter, the page of rows, the scroll
 * position and the map's settings are still there after a reload, a step back or a turned phone.
 * Each journey signs in at /incidentView by itself. Where totals matter they are counted in the
 * service's own store, so they follow its data. Waiting for a locator doubles as an assertion,
 * since one that never appears fails the journey.
 */
import type { Locator } from 'playwright-core'
import { expect } from 'vitest'
import { journey } from '../../../tests/support/journey'

journey(
  'Somebody narrows the incidents, finds those of a county on the map, and each list again as they left it',
  async ({ page, service, signIn }) => {
    const { count } = service.store.one<{ count: number }>(
      'SELECT count(*) AS count FROM incidents WHERE org_id = 655 AND status = 1',
    )!
    // Takes a number or a piece of a pattern, such as '5\\d\\d' further down. The anchors matter:
    // without the last one a total of 12 would also be found in "1–12 of 120".
    const rows = (total: string | number) => page.getByText(RegExp(`^\\d+–\\d+ of ${total}$`))

    await signIn({ route: '/incidentView' })
    await page.getByRole('button', { name: 'Filter', exact: true }).click()
    await page.getByRole('dialog').getByRole('combobox', { name: 'Status' }).click()
    await page.getByRole('option', { name: 'Open', exact: true }).click()
    await page.keyboard.press('Escape')
    await page.getByRole('button', { name: 'Apply' }).click()
    await rows(count).waitFor()
    await page.getByRole('button', { name: 'Next page' }).click()
    // The lookahead refuses a range that starts at 1, so this text proves that the list is past
    // its first page. "1–25 of 80" fails, "26–50 of 80" fits, and so does "11–20 of 80", because
    // there the first 1 isn't followed by the dash.
    const second = page.getByText(RegExp(`^(?!1–)\\d+–\\d+ of ${count}$`))
    await second.waitFor()
    await page.reload()
    await second.waitFor()
    await page.getByRole('button', { name: 'Remove Status: Open' }).waitFor()

    await page.getByRole('button', { name: 'Open', exact: true }).first().click()
    await page.waitForURL(/\/incident\/\d+\/detail$/)
    await page.goBack()
    await second.waitFor()

    await page.getByRole('button', { name: 'Map' }).click()
    await page.getByRole('switch', { name: 'County Boundary' }).click()
    const county = page.getByRole('row', { name: /Hampshire/ })
    // The last cell of the county's row holds its number of incidents, which the list must give as
    // its total once the county is pressed.
    const inCounty = await county.getByRole('cell').last().textContent()
    await county.getByText('Hampshire').click()
    await rows(inCounty!.trim()).waitFor()
    await page.goBack()
    await county.waitFor()
    expect(await page.getByRole('switch', { name: 'County Boundary' }).isChecked()).toBe(true)
    // Others may lie above it.
    await page.getByRole('button', { name: /^Hampshire: / }).press('Enter')
    await page.getByText('Incidents in Hampshire').waitFor()
    await page.goBack()
    await county.waitFor()
    // The map stands in the place of the list.
    await page.goBack()
    await second.waitFor()
    // The link opens the list afresh, so nothing that was chosen before may narrow it now.
    await page
      .getByRole('link', { name: /^Incident reports/ })
      .last()
      .click()
    await rows('5\\d\\d').waitFor()
    // The total above lies between 500 and 599. Only with fewer open incidents than that does it
    // prove that the filter is gone.
    expect(count).toBeLessThan(500)
  },
  'desktop',
)

journey(
  'What a search finds is the same in the list, on the map and by county, until a filter takes its place',
  async ({ page, service, signIn }) => {
    const rows = (where: string) => {
      const { count } = service.store.one<{ count: number }>(
        `SELECT count(*) AS count FROM incidents WHERE org_id = 655 AND ${where}`,
      )!
      // Only a first page fits, so a search or filter that left somebody on a later page would
      // fail here.
      return { count, shown: page.getByText(RegExp(`^1–\\d+ of ${count}$`)) }
    }
    const open = rows('status = 1')
    const button = (name: string) => page.getByRole('button', { name, exact: true })
    // The field is sought within the part that is given, but its options on the whole page, as
    // they needn't be drawn inside that part.
    const chooseStatus = async (within: Locator, name: string) => {
      await within.getByRole('combobox', { name: 'Status' }).click()
      await page.getByRole('option', { name, exact: true }).click()
    }

    await signIn({ route: '/incidentView' })
    // Turning the page first makes the search prove that it starts again from the first row.
    await button('Next page').click()
    await button('Enter Query').click()
    await page.getByRole('option', { name: 'Status' }).click()
    await chooseStatus(page.getByRole('region', { name: 'Advanced search' }), 'Open')
    await button('Search').click()
    await open.shown.waitFor()

    await page.getByRole('button', { name: /^IR-/ }).first().click()
    await page.waitForURL(/detail$/)
    await page.goBack()
    await open.shown.waitFor()

    await button('Map').click()
    await page.getByRole('switch', { name: 'County Boundary' }).click()
    const cells = page.getByRole('row').getByRole('cell')
    await cells.first().waitFor()
    // Names become NaN and are dropped together with zeros: "Hampshire", "12", "Kent", "0" leaves
    // only 12. What remains are the counts of the counties, which must add up to what the search
    // found.
    const numbers = (await cells.allInnerTexts()).map(Number).filter(Boolean)
    expect(numbers.reduce((sum, number) => sum + number)).toBe(open.count)
    await button('List').click()

    await button('Filter').click()
    await chooseStatus(page.getByRole('dialog'), 'Closed')
    await page.keyboard.press('Escape')
    await button('Apply').click()
    await rows('status = 3').shown.waitFor()
    // The button bears this name again once the query has given way to the filter.
    await button('Enter Query').waitFor()
  },
  'desktop',
)

journey(
  'Somebody presses a row far down the list and comes back to the same rows, also in a lower window',
  async ({ page, signIn }) => {
    await signIn({ route: '/incidentView' })
    const shown = page.locator('.page-switch').getByRole('status')
    // The number of the first row on the page: "226–250 of 512" gives 226.
    const first = async () => Number((await shown.innerText()).match(/^\d+/)![0])
    const next = page.getByRole('button', { name: 'Next page' })
    // Nine turns lead to the tenth page. Each waits until the range has changed, or the next press
    // could come before the list has moved on.
    for (let turned = 0; turned < 9; turned++) {
      const before = await shown.innerText()
      await next.click()
      await expect.poll(() => shown.innerText()).not.toBe(before)
    }
    // The row sought below is the first of this page, so a page that still holds it can't begin
    // after this number, however many rows fit.
    const left = await first()
    const references = page.getByRole('gridcell', { name: /^IR-/ })
    const reference = await references.first().innerText()
    const row = page.getByRole('row').filter({ hasText: reference })

    // Marking cells opens nothing.
    const cells = row.getByRole('gridcell')
    // Dragging from the third cell to the fifth marks at least three, hence the wait for a third
    // marked one.
    await cells.nth(2).dragTo(cells.nth(4))
    await page.locator('.marked').nth(2).waitFor()
    expect(page.url()).toContain('/incidentView')

    await cells.nth(3).click()
    await page.waitForURL('**/detail')
    // The window shrinks while the incident is open, so the list has to work out its pages anew on
    // the way back.
    await page.setViewportSize({ width: 1440, height: 760 })
    await page.goBack()
    await row.waitFor()
    expect(await first()).toBeLessThanOrEqual(left)
    const low = await shown.innerText()
    await page.setViewportSize({ width: 1440, height: 900 })
    // A higher window holds more rows, so the range must change before the row is looked for
    // again; otherwise the old page would pass.
    await expect.poll(() => shown.innerText()).not.toBe(low)
    // Notices may have taken the room of a row since, and pages begin elsewhere then.
    await row.waitFor()
    expect(await first()).toBeLessThanOrEqual(left)
  },
  'desktop',
)

journey(
  'Somebody on a phone comes back to the incident that they changed far down the list',
  async ({ page, service, signIn }) => {
    await signIn({ route: '/incidentView' })
    const references = page.getByText(/IR-\d+/)
    await references.nth(49).waitFor()
    const far = references.nth(60)
    // The 61st reference comes only with more scrolling. isVisible answers at once instead of
    // waiting, so the loop scrolls to the last one until it is there.
    while (!(await far.isVisible())) await references.last().scrollIntoViewIfNeeded()
    await far.evaluate((element) => element.scrollIntoView({ block: 'center' }))
    const place = await page.evaluate(() => scrollY)
    const reference = (await far.innerText()).match(/IR-\d+/)![0]
    await page.getByRole('button', { name: reference }).first().click()
    await page.waitForURL(/\/incident\/\d+\/detail$/)
    // Changes the incident in the store, behind the back of the page: 1 becomes 3 and anything
    // else becomes 1. The list can show the new status only by asking for it again.
    const { status } = service.store.one<{ status: number }>(
      'UPDATE incidents SET status = iif(status = 1, 3, 1) WHERE reference = ? RETURNING status',
      [reference],
    )!
    await page.goBack()
    const row = page.getByRole('listitem').filter({ hasText: reference })
    await row.getByText(status === 1 ? 'Open' : 'Closed', { exact: true }).waitFor()
    // The place must be the same to the pixel, although the row was drawn anew.
    await expect.poll(() => page.evaluate(() => scrollY)).toBe(place)
  },
)

journey('Somebody who turns their phone goes on at the same incident', async ({ page, signIn }) => {
  await signIn({ route: '/incidentView' })
  const far = page.getByRole('listitem').nth(30)
  // Nobody turns their phone before it has drawn what they scrolled to.
  await far.evaluate((element) => {
    element.scrollIntoView({ block: 'start' })
    return new Promise((drawn) => requestAnimationFrame(drawn))
  })
  const reference = (await far.innerText()).match(/IR-\d+/)![0]
  // Lying on its side the phone is wide enough for the grid, so the incident is looked for as a
  // cell and, once upright, as a list item again.
  await page.setViewportSize({ width: 844, height: 390 })
  await page.getByRole('gridcell', { name: reference }).waitFor()
  await page.setViewportSize({ width: 390, height: 844 })
  const item = page.getByRole('listitem').filter({ hasText: reference })
  // Both bounds together put the top of the item inside the window, which is 844 high. Polling
  // allows for the list still moving to its place.
  await expect.poll(async () => (await item.boundingBox())?.y).toBeLessThan(600)
  await expect.poll(async () => (await item.boundingBox())?.y).toBeGreaterThan(0)
})
