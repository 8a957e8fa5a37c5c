/*
 * Goes through one long visit to the activity wall in a real browser. The steps build on each
 * other: the category filter applied early decides what may appear later, and the item that the
 * first report brings is the one that is bookmarked, opened and deleted at the end. Reports are
 * written straight into the service's store, and the page's clock is then run forward instead of
 * waiting for the wall to ask again.
 */
import { expect } from 'vitest'
import { tellOfReport } from '../../service/data/messages/report'
import { journey } from '../../tests/support/journey'

const TICK = 30_000

journey(
  'The control room follows what goes on, and deals with single items',
  async ({ page, service, signIn }) => {
    // Comes before the sign-in opens the page, so that the timers its scripts start are those that
    // `runFor` moves on.
    await page.clock.install()
    await signIn({ email: 'joel.penhale@example.org', route: '/dashboard/2' })
    const urgent = page.getByRole('region', { name: 'Priority' })
    const activity = page.getByRole('region', { name: 'Latest activity' })
    const items = activity.getByRole('listitem')

    const alerts = urgent.getByRole('tab', { name: /^Alerts/ })
    await alerts.click()
    // The match is an array of one text, which becomes a number by way of that text: ['12'] gives
    // 12. Without digits it is null and gives 0, so the list would have to be empty.
    const count = Number(/\d+/.exec(await alerts.innerText()))
    await expect.poll(() => urgent.getByRole('listitem').count()).toBe(count)
    const newest = await items.first().innerText()
    await activity.getByRole('button', { name: 'Next page' }).click()
    await expect.poll(() => items.first().innerText()).not.toBe(newest)
    await activity.getByRole('button', { name: 'Previous page' }).click()
    await expect.poll(() => items.first().innerText()).toBe(newest)

    await page.getByRole('button', { name: 'Filter' }).click()
    await page.getByRole('combobox', { name: 'Category' }).click()
    await page.getByRole('option', { name: 'Security' }).click()
    await page.keyboard.press('Escape')
    await page.getByRole('button', { name: 'Apply' }).click()
    const chip = page.getByText('Category: Security')
    await chip.waitFor()

    // These fit the filter and have no report message yet. Each call of `report` takes the oldest
    // one left, and the journey needs two.
    const old = service.store.all<{ id: number; reference: string }>(
      `SELECT id, reference FROM incidents WHERE org_id = 655 AND category_id = 1 AND status = 1
       AND id NOT IN (SELECT record_id FROM messages WHERE type = 'report') ORDER BY date`,
    )
    const report = () => {
      const { id, reference } = old.shift()!
      service.store.run("UPDATE incidents SET created = datetime('now', 'localtime') WHERE id = ?", [id])
      tellOfReport(service.store, id)
      return reference
    }
    const reference = report()
    await page.clock.runFor(TICK)
    const item = items.filter({ hasText: reference })
    await item.waitFor()
    await chip.waitFor()

    // What comes meanwhile moves the item, and its open menu with it.
    const actions = item.getByRole('button', { name: 'Actions' })
    const menu = page.locator('.q-menu')
    // The gap is compared, not the place: with the button at 300 and the menu at 340 it is 40, and
    // a button pushed down to 420 needs the menu at 460.
    const distance = async () => (await menu.boundingBox())!.y - (await actions.boundingBox())!.y
    await actions.click()
    await menu.waitFor()
    await page.clock.runFor(1000)
    const [beside, { y: place }] = [await distance(), (await actions.boundingBox())!]
    report()
    await page.clock.runFor(TICK)
    await expect.poll(async () => (await actions.boundingBox())!.y).toBeGreaterThan(place)
    await expect.poll(distance).toBeCloseTo(beside, 0)
    await page.keyboard.press('Escape')

    const choose = async (action: string) => {
      await item.getByRole('button', { name: 'Actions' }).click()
      await page.locator('.q-menu').getByText(action, { exact: true }).click()
    }
    await choose('Bookmark')
    await item.getByRole('img', { name: 'Bookmarked' }).waitFor()
    await choose('Open message')
    await page.getByRole('region', { name: 'Message' }).getByText(reference).first().waitFor()
    // The filter has to outlast a visit to another page, or the item might be looked for in a
    // different list.
    await page.goBack()
    await chip.waitFor()
    await choose('Delete')
    await item.waitFor({ state: 'detached' })
  },
  'desktop',
)
