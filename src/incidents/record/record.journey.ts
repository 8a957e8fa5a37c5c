/*
 * Follows readers of incidents in a browser: through the list and back, at an address they may not
 * open, and down a page on their way. The journeys press faster than answers arrive, cut the
 * network and delay a request, then check that the page shows the incident it should. Incidents
 * are told apart by their headings, since the address and the buttons look alike on all of them.
 */
import { expect } from 'vitest'
import { journey } from '../../../tests/support/journey'

journey(
  'Somebody reads an incident of the list, goes on to the next ones and finds the list as they left it',
  async ({ page, signIn, service, device }) => {
    // The bookmark is expected to be unset on the next incident, so none may be left over from the
    // test data.
    service.store.run('DELETE FROM bookmarks')
    await signIn({ route: '/incidentView/1' })
    const first = page.getByRole('button', { name: /^IR-/ }).first()
    await first.click()
    const heading = page.getByRole('heading', { level: 1, name: /^Security: IR-/ })
    await heading.waitFor()
    const title = await heading.textContent()

    const next = page.getByRole('button', { name: 'Next' })
    const previous = page.getByRole('button', { name: 'Previous' })
    // Matches the heading of any incident but the first, so waiting for it proves that the page
    // has moved on.
    const another = page.getByRole('heading', { level: 1, name: 'IR-' }).filter({ hasNotText: title! })
    // The presses don't wait for the incidents between, so the page has to cope with answers that
    // are overtaken.
    for (let presses = 0; presses < 4; presses++) await next.click()
    await another.waitFor()
    const shown = (await another.textContent())!
    const isShown = () => page.getByRole('heading', { level: 1, name: shown }).waitFor()

    // Whoever gets no further without a network is back in one press.
    await device.offline()
    // This press can't load anything, and the single press on “Previous” after it must lead back
    // to the incident that was shown, not to the one before that.
    await next.click()
    await page.getByText('No connection.').waitFor()
    await previous.click()
    await isShown()
    await device.online()

    // The answer to a press on one incident says nothing about the next.
    const bookmark = page.getByRole('button', { name: 'Bookmark' })
    const answered = page.waitForResponse(/BookmarkIncident/)
    // Holds the first bookmark request for half a second, long enough to go on to the next
    // incident before its answer. Later requests pass without delay.
    await page.route(/BookmarkIncident/, (route) => setTimeout(() => void route.continue(), 500), {
      times: 1,
    })
    await bookmark.click()
    await next.click()
    await another.filter({ hasNotText: shown }).waitFor()
    // Only after the late answer has come does the check below mean anything: before it, the
    // button would be unset in any case.
    await answered
    expect(await bookmark.getAttribute('aria-pressed')).toBe('false')
    await previous.click()
    await isShown()
    expect(await bookmark.getAttribute('aria-pressed')).toBe('true')

    // The id comes from the address, and its reference in the store must be in the heading. That
    // ties address and content together after all the going to and fro.
    const id = /incident\/(\d+)\//.exec(page.url())![1]
    const { reference } = service.store.one<{ reference: string }>(
      'SELECT reference FROM incidents WHERE id = ?',
      [id],
    )!
    expect(shown).toContain(reference)
    // After a reload nothing is left of the list that led here, so the address alone must bring
    // the same incident back.
    await page.reload()
    await page.getByRole('heading', { level: 1, name: reference }).waitFor()

    // The wheel takes people past a map that they haven't pressed.
    await page.locator('.leaflet-container').first().hover()
    await page.mouse.wheel(0, 400)
    await expect.poll(() => page.evaluate(() => scrollY)).toBeGreaterThan(0)

    await page.getByRole('link', { name: 'Back', exact: true }).click()
    await page.waitForURL(/#\/incidentView\/1/)
    await first.waitFor()
  },
  'desktop',
)

journey(
  'Whoever may not see an incident is told so, at its address too',
  async ({ page, signIn, service }) => {
    const { id } = service.store.one<{ id: number }>(
      'SELECT id FROM incidents WHERE category_id = 1 AND status = 1 AND venue_id <> 2 LIMIT 1',
    )!
    // The same address gives two different messages: one person is told that the incident is
    // restricted, the other that it no longer exists.
    for (const email of ['tom.brandt@example.org', 'elin.varga@example.org']) {
      await signIn({ email, route: `/incident/${id}/detail` })
      const told = email.startsWith('tom') ? 'Incident is Restricted' : 'This incident no longer exists.'
      await page.getByText(told).waitFor()
    }
  },
)

journey(
  'Somebody on their way reads first what they need there, and looks up who it was',
  async ({ page, signIn }) => {
    await signIn({ route: '/incident/600/detail' })
    await page.getByRole('heading', { name: 'Trolley pushed out without paying' }).waitFor()
    const parts = page.locator('main h2')
    // How many people it names depends on the day.
    const order = (await parts.allTextContents()).map((text) => text.trim().replace(/ \d+$/, ''))
    expect(order.slice(0, 5)).toEqual([
      'Trolley pushed out without paying',
      'What happened?',
      'Who was involved?',
      'What was done?',
      'Files',
    ])
    await page.getByRole('button', { name: 'Who was involved?' }).click()
    const involved = page.getByRole('region', { name: 'Who was involved?' })
    await involved.getByRole('button').nth(1).click()
    await page.getByRole('dialog').getByRole('button', { name: 'Back to IR-20600' }).click()
    await page.getByText('Goods recovered: Theft').waitFor()

    // The part above closes, and takes none of the next one out of sight.
    for (const name of ['What was done?', /^Files/]) {
      const heading = page.getByRole('button', { name })
      await heading.click()
      // The place is polled because the page may still be moving after the press. The heading has
      // to come to rest more than 60 pixels below the top edge.
      await expect.poll(async () => (await heading.boundingBox())!.y).toBeGreaterThan(60)
    }
  },
)
