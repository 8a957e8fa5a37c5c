/*
 * Drives the incident page in a browser against the test service, from the press of a button to
 * what the page or the service then holds. Each journey picks its incident from the store, signs
 * in straight at that incident's address and goes on through roles and visible text. Several
 * depend on timing: they begin to wait for a response or a download before the press that causes
 * it, or hold a request back on purpose.
 */
import { expect } from 'vitest'
import { journey } from '../../../../tests/support/journey'

/**
 * The newest incident comes first. The category is left open, so that one journey can take two
 * different incidents by asking for two categories.
 */
const idOf =
  'SELECT id, reference FROM incidents WHERE org_id = 655 AND status = 1 AND category_id = ? ORDER BY date DESC'

journey(
  'Somebody closes an incident with a reason, finds it in the audit trail, and links another by its reference',
  async ({ page, service, signIn }) => {
    const { id } = service.store.one<{ id: number }>(idOf, [1])!
    // The second category makes sure that this is not the incident that is open, which the search
    // would leave out of its results.
    const other = service.store.one<{ id: number; reference: string }>(idOf, [2])!
    await signIn({ route: `/incident/${id}/detail` })
    await page.getByRole('button', { name: /^Status:/ }).click()
    await page.getByRole('menuitemradio', { name: 'Closed' }).click()
    await page.getByRole('button', { name: 'Change status' }).click()
    // The first press has no reason yet and must lead to this request instead of a new status.
    // Only the second press, with the reason filled in, closes the incident.
    await page.getByText('Please give a reason.').waitFor()
    await page.getByRole('textbox', { name: 'Reason' }).fill('The shop takes it no further.')
    await page.getByRole('button', { name: 'Change status' }).click()
    await page.getByRole('button', { name: 'Status: Closed. Change' }).waitFor()

    await page.getByRole('button', { name: /^Notes \d/ }).waitFor()
    await page.getByText('The shop takes it no further.').waitFor()
    await page.getByRole('button', { name: 'Audit trail' }).click()
    await page.getByText(/^Dana Whitlow · Today/).waitFor()

    // What was told lies above the last rows of the page for as long as it stays.
    const told = page.locator('.notice').getByRole('button', { name: 'Close' })
    // The notices are counted anew after each press, because every closed one changes the list.
    // The loop ends when none is left to cover the rows.
    while (await told.count()) await told.last().click()
    await page.getByRole('button', { name: /^Incidents/ }).click()
    await page.getByRole('searchbox', { name: /^Link an incident/ }).fill(other.reference)
    await page.getByRole('button', { name: `Link: ${other.reference}` }).click()
    // The linked incident was chosen with status 1, and its row shows that as “Open”. The exact
    // match keeps longer texts with that word out.
    await page.locator('.linked-incidents').getByText('Open', { exact: true }).waitFor()
    // Whoever listens is not sent back to the top of the page when the row goes away.
    await page.getByRole('button', { name: `Unlink ${other.reference}` }).press('Enter')
    // Looks inside the element that has the focus, so the text alone is not enough: the focus must
    // have moved to where the empty list is announced.
    await page.locator(':focus').getByText('No linked incidents yet.').waitFor()
  },
)

journey(
  'What somebody types into a part of the page stays there while the incident changes',
  async ({ page, service, signIn }) => {
    const { id } = service.store.one<{ id: number }>(idOf, [2])!
    await signIn({ route: `/incident/${id}/detail` })
    await page.getByRole('tab', { name: 'Incidents' }).click()
    const search = page.getByRole('searchbox', { name: /^Link an incident/ })
    // Two letters are below the three that start a search, so the text stays in the field without
    // any results coming in.
    await search.fill('IR')
    await page.getByRole('button', { name: /^Status:/ }).click()
    // The wait begins before the press, since a quick answer could otherwise pass unseen and leave
    // the journey waiting.
    const renewed = page.waitForResponse(/getIncidentDetails/)
    await page.getByRole('menuitemradio', { name: 'In review' }).click()
    await renewed
    // The status stands on the page more than once. Waiting for its second place makes sure that
    // the new record has been drawn before the field is read.
    await page.getByText('In review', { exact: true }).nth(1).waitFor()
    expect(await search.inputValue()).toBe('IR')
  },
  'desktop',
)

journey(
  'Somebody has a PDF made of an incident and gets it',
  async ({ page, service, signIn }) => {
    const { id, reference } = service.store.one<{ id: number; reference: string }>(idOf, [1])!
    await signIn({ route: `/incident/${id}/detail` })
    await page.getByRole('tab', { name: 'Export' }).click()
    await page.getByRole('button', { name: 'Create report for the police' }).click()
    // The download is listened for before the press that starts it, and awaited afterwards.
    // Awaiting it here would block the journey before the button is pressed.
    const downloading = page.waitForEvent('download')
    await page
      .getByRole('button', { name: new RegExp(`^Download ${reference} report for the police`) })
      .click()
    expect((await downloading).suggestedFilename()).toMatch(/\.pdf$/)
  },
  'desktop',
)

journey(
  'Somebody who turns their phone while they send a report back goes on writing, and its reporter is led to it',
  async ({ page, service, signIn }) => {
    const { id, reference } = service.store.one<{ id: number; reference: string }>(idOf, [1])!
    // The last part signs in as the reporter and expects to be told, so the report gets a known
    // reporter before anybody opens it.
    service.store.run('UPDATE incidents SET reporter_id = 6 WHERE id = ?', [id])
    // The phone begins on its side, 844 wide and 390 high. The two numbers change places when it
    // is turned, and once more before the result is read.
    await page.setViewportSize({ width: 844, height: 390 })
    await signIn({ route: `/incident/${id}/detail` })
    await page.getByRole('button', { name: 'Send back' }).click()
    const message = page.getByRole('textbox', { name: 'Message' })
    await message.fill('Who was the second man?')
    await page.setViewportSize({ width: 390, height: 844 })
    // The button goes away in the upright layout. Waiting for that proves that the page has
    // changed over before the message is read; otherwise the old layout could pass the test.
    await page.getByRole('button', { name: 'Send back' }).waitFor({ state: 'detached' })
    expect(await message.inputValue()).toBe('Who was the second man?')
    await page.getByRole('button', { name: /^Save/ }).click()
    await page.setViewportSize({ width: 844, height: 390 })
    await page.getByText(/^Sent back by Dana/).waitFor()

    await signIn({ email: 'mara.osei@example.org' })
    await page
      .getByRole('button', { name: RegExp(`^Dana Whitlow has sent back your report ${reference}`) })
      .click()
    await page.getByText('Who was the second man?').waitFor()
  },
)

journey(
  'Somebody takes back a status that is still on its way, though the priority was quicker',
  async ({ page, service, signIn }) => {
    const { id } = service.store.one<{ id: number }>(idOf, [1])!
    await signIn({ route: `/incident/${id}/detail` })
    let arrive = () => {}
    // The promise runs its function at once, so from here on arrive is what lets the held requests
    // go.
    const slow = new Promise<void>((done) => (arrive = done))
    const sent: (string | null)[] = []
    await page.route('**/IncidentReportStatusUpdate/**', async (route) => {
      // The status is noted before the request is held, so the list shows what the page sent and
      // in which order, even while nothing has reached the service.
      sent.push(new URLSearchParams(route.request().postData()!).get('name_it'))
      await slow
      await route.continue()
    })
    const choose = async (rating: string, value: string) => {
      await page.getByRole('button', { name: RegExp(`^${rating}:`) }).click()
      await page.getByRole('menuitemradio', { name: value, exact: true }).click()
    }
    await choose('Status', 'In review')
    const accepted = page.waitForResponse(/updatePriority/)
    await choose('Priority', 'High')
    await accepted
    // The page as it is at the service would still have the old status.
    await page.waitForResponse(/getIncidentDetails/, { timeout: 1000 }).catch(() => {})
    await choose('Status', 'Open')
    arrive()
    // Both choices must have been sent, the older one first. The list is polled because the second
    // request may leave only after the first was let go.
    await expect.poll(() => sent).toEqual(['In review', 'Open'])
  },
)
