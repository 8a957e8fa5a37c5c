/*
 * Walks through the sign-in at an identity service, and through the same page when none is set up.
 * The first journey replaces `appconfig.js` before it opens a page, since the pages read their
 * settings from it while they load; the second leaves it as the service delivers it.
 */
import type { Page } from 'playwright-core'
import { hostedConfiguration } from '../../service/routes/hosted/configuration'
import { journey } from '../../tests/support/journey'

const signedInElsewhere = (page: Page) =>
  page.route('**/appconfig.js', (route) =>
    route.fulfill({ contentType: 'text/javascript', body: hostedConfiguration() }),
  )

journey('a person signs in at the identity service of their organisation', async ({ page }) => {
  await signedInElsewhere(page)
  await page.goto('index.html')
  await page.getByText('The code has expired please login again').waitFor()
  await page.getByRole('link', { name: 'Login' }).click()

  await page.getByLabel('E-mail').fill('ravi.imlay@example.org')
  await page.getByLabel('Password').fill('Station-Arcade-2')
  // The address with the code is passed through quickly, so the waiting starts before the key
  // press. It is kept to be opened a second time.
  const returned = page.waitForRequest(/auth\.html\?code=/)
  await page.keyboard.press('Enter')
  await page.waitForURL(/dashboard\.html/)
  await page.getByRole('heading', { name: /Ravi$/ }).waitFor()

  // A code lets in once.
  await page.goto((await returned).url())
  await page.getByText('The code has expired please login again').waitFor()
})

journey('without an identity service the page leads to our own sign-in', async ({ page }) => {
  // The page leads away by itself, so waiting for it to load completely could fail.
  await page.goto('auth.html', { waitUntil: 'commit' })
  await page.waitForURL(/index\.html/)
  await page.getByRole('button', { name: 'Sign in' }).waitFor()
})
