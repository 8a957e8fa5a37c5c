/*
 * Walks two pages of dev.html as a user would, with presses and keys. What the map tells its page
 * is read from the status paragraph, as plain text or as JSON. The steps build on each other: each
 * wait makes sure that one step has taken effect before the next begins.
 */
import { expect, vi } from 'vitest'
import { journey } from '../../../tests/support/journey'

journey('Somebody counts incidents by county and opens one of them', async ({ page }) => {
  await page.goto('dev.html#/LocationTracker')
  const told = page.locator('p[role=status]')
  await page.getByText('County Boundary').click()
  await told.getByText('Hampshire 10').waitFor()
  await page.getByRole('button', { name: 'Hampshire: 10' }).click()
  // One number and nine more after commas: the ten incidents that the Hampshire button counted.
  await told.getByText(/^Incidents \d+(, \d+){9}$/).waitFor()

  await page.getByText('County Boundary').click()
  await told.getByText('No counties').waitFor()
  // All incidents of a town stand at one place and are spread around it.
  const stack = page.locator('[aria-expanded=false]').getByText('10', { exact: true })
  const report = page.getByRole('button', { name: /^IR-\d+ - Security$/ }).first()
  // While the numbers still move to their places they can't be opened.
  await expect
    .poll(async () => {
      // Only a stack that is still closed matches, so another try doesn't press one that has
      // opened.
      if (await stack.count()) await stack.click()
      return report.isVisible()
    })
    .toBe(true)
  await report.press('Enter')
  const reference = await page.locator('.incident-window h3').innerText()
  await page.getByRole('button', { name: 'View' }).click()
  await told.getByText(`Open ${reference}`).waitFor()
  await page.getByRole('button', { name: 'Close popup' }).press('Enter')
  // Once the window is closed, the focus has to be back on the marker it belonged to, or keyboard
  // users would lose their place.
  await page.getByRole('button', { name: reference }).and(page.locator(':focus')).waitFor()

  await page.getByRole('button', { name: 'Show the map on the whole page' }).press('Enter')
  await page.getByRole('switch').press('Tab')
  await page.getByRole('button', { name: 'Show the map on the whole page' }).waitFor()
})

journey('Somebody draws an area to comment on, by key and by pointer', async ({ page }) => {
  await page.goto('dev.html#/LocationComments')
  const map = page.locator('.map-view').first()
  const told = page.locator('p[role=status]')
  const { x, y } = (await map.boundingBox())!
  // Measured before drawing starts, because the third corner is pressed on the middle of this
  // marker: a press there has to count as a corner too.
  const commented = (await map.getByRole('button', { name: 'Visit' }).boundingBox())!

  await map.getByRole('button', { name: 'Draw: Area' }).click()
  for (const [right, down] of [
    [x + 60, y + 60],
    [x + 200, y + 70],
    [commented.x + commented.width / 2, commented.y + commented.height / 2],
  ])
    await page.mouse.click(right, down)
  await map.getByRole('button', { name: 'Done' }).click()
  const area = JSON.parse(await told.innerText())
  // An area has no single place, so its coordinates are 0 and its corners are in `drawInfo`.
  expect(area).toMatchObject({ overlayType: 'polygon', latitude: 0, longitude: 0 })
  expect(area.drawInfo).toHaveLength(3)

  await map.getByRole('button', { name: 'Draw: Point' }).click()
  await map.getByLabel('The arrow keys move it').focus()
  await page.keyboard.press('ArrowUp')
  // The map glides there.
  await vi.waitFor(async () => {
    // Enter is pressed again on each try: one that comes before the map has moved north reports a
    // latitude that is still too low.
    await page.keyboard.press('Enter')
    const point = JSON.parse(await told.innerText())
    expect(point.overlayType).toBe('marker')
    expect(point.latitude).toBeGreaterThan(50.9039)
  }, 20_000)

  await map.getByRole('button', { name: 'Phone call' }).press('Enter')
  await page.getByRole('button', { name: 'View' }).click()
  await told.getByText('Open note 7').waitFor()
})
