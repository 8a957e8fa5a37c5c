/*
 * Drives the injuries dialog in a browser, once through to a saved result and once against a
 * request that gets no reply. The first journey reads its answers back from the page; the second
 * moves a fake clock forward to reach the messages about saving.
 */
import { journey } from '../../../../tests/support/journey'

journey(
  'Somebody tells how a person was hurt, closes that halfway, goes on and looks at it',
  async ({ page, signIn }) => {
    await signIn()
    await page.goto('dev.html#/Injuries')
    const dialog = page.getByRole('dialog')
    const next = () => dialog.getByRole('button', { name: 'Next' }).click()
    await page.getByText('Yes', { exact: true }).first().click()
    await dialog.getByRole('button', { name: 'Left arm' }).click()
    await dialog.getByText('Yes', { exact: true }).click()
    await dialog.getByText('Wrist').click()
    await next()
    await dialog.getByText('Yes', { exact: true }).click()
    await dialog.getByLabel('Given by').fill('Dana')
    // A touch on the cross loses nothing.
    await dialog.getByRole('button', { name: 'Close' }).first().click()
    await page.getByRole('button', { name: 'How they were hurt' }).click()
    // With the one before the closing these make five, as many as the second journey presses
    // without a break, so the dialog has to reopen where it was left.
    for (let pages = 0; pages < 4; pages++) await next()
    await dialog.getByRole('button', { name: 'Save' }).click()
    await dialog.waitFor({ state: 'detached' })

    await page.getByRole('button', { name: 'Show the injuries' }).click()
    await dialog.getByRole('button', { name: 'Left arm, hurt' }).click()
    await dialog.getByRole('checkbox', { name: 'Wrist', checked: true }).waitFor()
  },
  'phone',
)

journey(
  'Somebody who went on from a server that never answers hears that the injuries were not saved',
  async ({ page, signIn }) => {
    // Has to come before the page loads, so that the page's timers run on this clock.
    await page.clock.install()
    await signIn()
    // The handler neither fulfils nor continues the request, which therefore stays pending.
    await page.route('**/addinjury', () => {})
    await page.goto('dev.html#/Injuries')
    const dialog = page.getByRole('dialog')
    await page.getByText('Yes', { exact: true }).first().click()
    await dialog.getByRole('button', { name: 'Left arm' }).click()
    await dialog.getByText('Yes', { exact: true }).click()
    for (let pages = 0; pages < 5; pages++) await dialog.getByRole('button', { name: 'Next' }).click()
    // Waiting starts before the click, or a quick request could be missed.
    const asked = page.waitForRequest('**/addinjury')
    await dialog.getByRole('button', { name: 'Save' }).click()
    await asked
    await page.clock.runFor(21_000)
    await page.getByRole('button', { name: 'How they were hurt' }).click()
    await page.getByText('What you entered before is still being saved.').waitFor()
    await page.getByRole('link', { name: 'Back' }).click()
    await page.getByRole('link', { name: 'Lists' }).waitFor()
    // With the 21 seconds above, 82 seconds have passed on the fake clock since the request.
    await page.clock.runFor(61_000)
    await page.getByText(/^Injuries: Sam Okafor: not saved\. .*is there again/).waitFor()
  },
)
