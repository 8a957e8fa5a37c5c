/*
 * Drives a browser through two visits to the directories, from signing in to the last click. The
 * first goes from a narrowed staff list to a card and a profile and back, and expects the list to
 * stay narrowed yet call a number changed meanwhile. The second keeps a card open beside the
 * keyholders, even over a reload. Each step starts from the page that the one before it left, so
 * their order matters, and what arrives late is waited for or polled.
 */
import { expect } from 'vitest'
import { journey } from '../../tests/support/journey'

journey(
  'Somebody finds a colleague, calls them and looks at their profile',
  async ({ page, service, signIn }) => {
    await signIn({ route: '/staff-directory' })
    await page.getByRole('button', { name: 'Categories and letters' }).click()
    await page.getByRole('tab', { name: 'Management' }).click()
    // By default a name matches as a part and in either case, so without exact "B" would also
    // match the button "Beth Anscombe".
    await page.getByRole('button', { name: 'B', exact: true }).click()
    const rows = page.getByRole('listitem')
    await expect.poll(() => rows.count()).toBe(1)
    await page.getByRole('link', { name: 'Call Beth Anscombe' }).waitFor()

    await page.getByRole('button', { name: 'Beth Anscombe' }).click()
    const mobile = page.getByRole('link', { name: 'Mobile M: 07700' })
    expect(await mobile.getAttribute('href')).toMatch(/^tel:07700\d+$/)
    await page.getByText('Venue manager').waitFor()
    await page.getByText('Offline').waitFor()

    await page.getByRole('button', { name: 'View Profile' }).click()
    await page.getByText('Northfield Park').first().waitFor()
    await page.waitForURL(/\/profile\/\d+/)
    await page.goBack()
    await mobile.waitFor()
    // Changed only after the old number was seen on the card, so the link checked below must come
    // from newer data.
    service.store.run("UPDATE users SET work_mobile = '07700 900111' WHERE last_name = 'Anscombe'")
    await page.getByRole('link', { name: 'Back' }).click()
    // The list is as they left it, and calls the number that somebody has by now.
    const call = page.getByRole('link', { name: 'Call Beth Anscombe' })
    await expect.poll(() => call.getAttribute('href')).toBe('tel:07700900111')
    expect(await rows.count()).toBe(1)
  },
)

journey(
  'Whoever is in the control room keeps the list of keyholders beside the one they call',
  async ({ page, signIn }) => {
    await signIn({ route: '/employmentMain?pane=keyholderDirectory' })
    await page.getByRole('searchbox', { name: 'Venue, name or number' }).fill('harbour gate')
    await expect.poll(() => page.locator('tbody tr').count()).toBe(3)
    await page.getByRole('button', { name: 'Nia Prosser' }).click()
    const card = page.getByRole('region', { name: 'Keyholders' })
    await card.getByRole('heading', { name: 'Nia Prosser' }).waitFor()
    await page.getByRole('button', { name: 'Mara Osei' }).click()
    await card.getByRole('heading', { name: 'Mara Osei' }).waitFor()
    await page.reload()
    await card.getByRole('heading', { name: 'Mara Osei' }).waitFor()
    // Three again, as before the reload: the words of the search have outlasted it, not only the
    // card.
    await expect.poll(() => page.getByRole('link', { name: /^Call / }).count()).toBe(3)
    // All others are there too, within reach of the wheel.
    await page.getByRole('searchbox', { name: 'Venue, name or number' }).fill('')
    const calls = page.getByRole('link', { name: /^Call / })
    await expect.poll(() => calls.count()).toBeGreaterThan(20)
    // The wheel turns whatever lies under the pointer, so the pointer has to be over the list
    // first.
    await calls.first().hover()
    await page.mouse.wheel(0, 5000)
    await expect.poll(async () => (await calls.last().boundingBox())!.y).toBeLessThan(900)
    await page.locator('.reading').getByRole('button', { name: 'Close' }).click()
    await page.getByText('Home Number').waitFor()
    await expect.poll(() => page.locator(':focus').textContent()).toContain('Mara Osei')
  },
  'desktop',
)
