/*
 * Checks in a browser that a list of vehicles is found again as it was left, with its search, page
 * and scroll position. The first journey runs on a phone and a desktop with many added vehicles,
 * whose plates, colours and creators follow from one number, so the expected rows can be worked
 * out. The second starts from a link straight to the list.
 */
import { expect } from 'vitest'
import type { Size } from '../../tests/support/browser'
import { journey, type Journey } from '../../tests/support/journey'

/** Six hundred vehicles, of which the newest come first. */
function park(service: Journey['service']) {
  // Number n gives plate ZQ(1000 + n), n minutes old. Even numbers are Blue and created by 1, odd
  // ones Red and created by 2: 42 becomes ZQ1042, Blue.
  service.store.run(
    `WITH RECURSIVE numbers (n) AS (SELECT 1 UNION ALL SELECT n + 1 FROM numbers WHERE n < 600)
     INSERT INTO vehicles (org_id, plate, make, colour, venue_id, created_by, updated)
     SELECT 655, 'ZQ' || (1000 + n), 'Corvane', CASE n % 2 WHEN 0 THEN 'Blue' ELSE 'Red' END, 1, 1 + n % 2,
       datetime('now', 'localtime', '-' || n || ' minutes') FROM numbers`,
  )
}

for (const size of ['phone', 'desktop'] satisfies Size[]) {
  journey(
    `Somebody looks into a vehicle of a filtered list and finds the list again (${size})`,
    async ({ page, service, signIn }) => {
      await signIn()
      park(service)
      await page.goto('dashboard.html#/vehicle')
      await page.getByText('Full Plate 642').waitFor()
      await page.getByRole('searchbox', { name: 'Plate, make or colour' }).fill('blue zq')
      // Half of the 600 are Blue. Twenty stand on a page, so ZQ1042, the 21st of them, opens the
      // second page, and ZQ1116, the 58th, is on the third.
      await page.getByText('All 300').waitFor()
      await page.getByRole('button', { name: 'Next' }).click()
      await page.getByRole('link', { name: 'ZQ1042' }).waitFor()
      await page.getByRole('textbox', { name: 'Page' }).fill('3')
      await page.keyboard.press('Enter')
      const link = page.getByRole('link', { name: 'ZQ1116' })
      await link.scrollIntoViewIfNeeded()
      const place = await page.evaluate(() => scrollY)
      // At the top of the page, coming back to the same place would prove nothing.
      expect(place).toBeGreaterThan(0)

      await link.click()
      const heading = (plate: string) => page.getByRole('heading', { name: plate, level: 1 }).waitFor()
      await heading('ZQ1116')
      // The next record is ZQ1117, a Red one that the search leaves out, so this button does not
      // follow the filtered list.
      await page.getByRole('button', { name: 'Next' }).click()
      await heading('ZQ1117')
      const address = page.url()
      await page.getByRole('link', { name: 'Back' }).click()
      await link.waitFor()
      // The position is polled because the list may be drawn before it has been scrolled.
      await expect.poll(() => page.evaluate(() => scrollY)).toBe(place)
      expect(await page.getByRole('searchbox', { name: 'Plate, make or colour' }).inputValue()).toBe(
        'blue zq',
      )
      expect(await page.getByRole('textbox', { name: 'Page' }).inputValue()).toBe('3')
      if (size === 'desktop') {
        await page.getByRole('navigation').getByRole('link', { name: 'Vehicles' }).first().click()
        // The menu opens the list without the search: the 600 added here and the 56 there were
        // before.
        await page.getByText('All 656').waitFor()
      }

      // A new page has no list behind it, so the address alone must be enough to show the record.
      const other = await page.context().newPage()
      await other.goto(address)
      await other.getByRole('heading', { name: 'ZQ1117' }).waitFor()

      await page.goto('dashboard.html#/vehicle?type=my_vehicle')
      await page.getByRole('heading', { name: 'My vehicles' }).waitFor()
      await page.getByRole('link', { name: 'ZQ1002' }).click()
      await heading('ZQ1002')
      await page.reload()
      await heading('ZQ1002')
      await page.goBack()
      await page.getByRole('heading', { name: 'My vehicles' }).waitFor()
      await page.getByRole('link', { name: 'ZQ1002' }).waitFor()
      // ZQ1001 was created by 2 and must be missing, even after the reload in between.
      expect(await page.getByRole('link', { name: 'ZQ1001' }).count()).toBe(0)
    },
    size,
  )
}

journey('Somebody whom a link led to the list finds it as they left it', async ({ page, signIn }) => {
  await signIn({ route: '/vehicle' })
  const search = page.getByRole('searchbox', { name: 'Plate, make or colour' })
  await search.fill('corvane')
  // Until the count of the unfiltered list has gone, the first link could still belong to that
  // list.
  await page.getByText('All 56').waitFor({ state: 'detached' })
  await page.getByRole('listitem').getByRole('link').first().click()
  await page.getByRole('link', { name: 'Edit' }).waitFor()
  await page.goBack()
  expect(await search.inputValue()).toBe('corvane')
})
