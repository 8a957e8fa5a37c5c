/*
 * Walks through one guard's visit in a real browser page: a new alert shows up by itself, then a
 * report is saved while the device is offline and appears among the drafts once it is online
 * again. The steps build on each other, so their order matters.
 */
import { sendMessage } from '../../service/data/messages/send'
import { sentTime } from '../../service/times'
import { journey } from '../../tests/support/journey'

const MINUTE = 60_000

journey(
  'a guard sees what is new and reports without a network',
  async ({ page, service, signIn, device }) => {
    // Installed before the page sets any timers, so that runFor can drive them later.
    await page.clock.install()
    await signIn({ email: 'mara.osei@example.org' })
    await page.getByRole('heading', { name: 'Welcome Mara' }).waitFor()
    const alerts = page.locator('section', { hasText: 'Latest alerts' })
    await alerts.getByRole('listitem').first().waitFor()
    // The list is fetched anew when their number has changed.
    await page.getByRole('button', { name: /^Alert.*: [1-9]/ }).waitFor()

    const [subject, content] = ['Lost boy in a red coat', 'He is five and called Ben.']
    sendMessage(
      service.store,
      { type: 'alert', org_id: 655, sender_id: 1, date: sentTime(new Date()), subject, content },
      [6],
    )
    // Fires the page's timers for five minutes without really waiting that long.
    await page.clock.runFor(5 * MINUTE)
    await alerts.getByText(subject).waitFor()

    // The controller is null until a service worker has taken over the page; going offline earlier
    // would leave nothing to answer its requests.
    await page.waitForFunction('navigator.serviceWorker.controller')
    await device.offline()
    await page.getByRole('link', { name: 'Health and safety' }).click()
    await page.getByRole('button', { name: 'Next' }).click()
    await page.getByText('First aid given').waitFor()

    await page.getByRole('button', { name: 'Save draft' }).click()
    await page.getByRole('button', { name: 'Save', exact: true }).click()
    await page.getByRole('heading', { name: 'Saved on this device' }).waitFor()
    await page.getByRole('link', { name: 'Home' }).click()
    await device.online()
    await page.getByRole('heading', { name: 'Your drafts' }).waitFor()
  },
)
