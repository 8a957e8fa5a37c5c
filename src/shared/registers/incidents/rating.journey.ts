/*
 * Holds back the answer to the reason's note until the person has gone on to the dashboard, then
 * lets it fail. The refusal must still be told there, with the server's own words.
 */
import { journey } from '../../../../tests/support/journey'

journey(
  'Somebody who went on from a slow server hears that the status was refused',
  async ({ page, service, signIn }) => {
    const { id } = service.store.one<{ id: number }>(
      'SELECT id FROM incidents WHERE org_id = 655 AND category_id = 1 AND status = 1 ORDER BY date DESC',
    )!
    await page.clock.install()
    await signIn({ route: `/incident/${id}/detail` })
    let answer = () => {}
    // `answer` becomes the resolver of `slow`, so the test decides when the route replies.
    const slow = new Promise<void>((done) => (answer = done))
    await page.route('**/insertComms', async (route) => {
      await slow
      await route.fulfill({ status: 500, json: { error: 'Closed for today.' } })
    })
    await page.getByRole('button', { name: /^Status:/ }).click()
    await page.getByRole('menuitemradio', { name: 'Closed' }).click()
    const reason = page.getByRole('textbox', { name: 'Reason' })
    await reason.fill('The shop takes it no further.')
    // Listening starts before the click, so that the request can't slip by.
    const asked = page.waitForRequest('**/insertComms')
    await page.getByRole('button', { name: 'Change status' }).click()
    await asked
    // The installed clock skips 21 seconds at once; the form must close although the request is
    // still open.
    await page.clock.runFor(21_000)
    await reason.waitFor({ state: 'hidden' })
    await page.evaluate(() => (location.hash = '/dashboard'))
    await page.getByText('Welcome Dana').waitFor()
    answer()
    await page.getByText('The status was not changed. Closed for today.').waitFor()
  },
)
