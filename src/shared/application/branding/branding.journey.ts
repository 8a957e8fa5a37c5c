/*
 * Loads the page under changing answers for the organisation's sheet and compares the accent
 * colour that results, each load building on what the earlier ones stored.
 */
import { expect } from 'vitest'
import { journey } from '../../../../tests/support/journey'

journey("pages wear the organisation's look until it takes it back", async ({ page }) => {
  const accent = async (status: number, body = '') => {
    await page.route('**/getDynamicTheme', (route) => route.fulfill({ status, body }))
    await page.goto('index.html')
    // The last two sheets to come are the organisation's and the deployment's.
    await page.locator('style[media=""]').nth(1).waitFor({ state: 'attached' })
    return page.evaluate(() => getComputedStyle(document.documentElement).getPropertyValue('--accent'))
  }
  const own = await accent(200)
  expect(await accent(200, ':root { --accent: teal }')).toBe('teal')
  expect(await accent(503)).toBe('teal')
  expect(await accent(200, '<!doctype html><title>Guest network</title>')).toBe('teal')
  // An empty text with status 200 replaces the stored sheet, whereas 503 and a page leave it.
  expect(await accent(200)).toBe(own)
})
