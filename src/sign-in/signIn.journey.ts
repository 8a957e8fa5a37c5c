/*
 * Plays whole sign-ins in a browser, from the first page to the home page, with typing and
 * clicking as a person would do it. Each journey gets a page, and where needed the service whose
 * store it can change. The helpers act or wait, and a wait that runs out fails the journey, so
 * many steps need no separate assertion.
 */
import type { Page } from 'playwright-core'
import { expect } from 'vitest'
import { journey } from '../../tests/support/journey'

/**
 * The click does not wait for an answer; each journey has to wait for the outcome it expects. The
 * exact label matters because getByLabel otherwise matches parts of labels too.
 */
async function signIn(page: Page, email: string, password: string): Promise<void> {
  await page.getByLabel('E-mail').fill(email)
  await page.getByLabel('Password', { exact: true }).fill(password)
  await page.getByRole('button', { name: 'Sign in' }).click()
}

const answer = (page: Page, question: string) => page.getByRole('textbox', { name: question })
/**
 * Resolves once the heading is visible, so it serves both as a check and as a pause before the
 * next input.
 */
const heading = (page: Page, name: string) => page.getByRole('heading', { name, exact: true }).waitFor()

journey('a person signs in and finds the home page', async ({ page }) => {
  await page.goto('index.html')
  await signIn(page, 'dana.whitlow@example.org', 'wrong')
  await page.getByText('Login Error : Invalid Credentials').waitFor()

  // What is typed next is the password.
  await expect.poll(() => page.evaluate('document.activeElement.type')).toBe('password')
  // Selects whatever the field still holds, so that the new password replaces it and is not added
  // to it.
  await page.keyboard.press('Control+A')
  await page.keyboard.type('Harbour-Gate-1')
  await page.keyboard.press('Enter')
  await page.waitForURL(/dashboard\.html/)
  await page.getByRole('heading', { name: /Dana$/ }).waitFor()
})

journey('a service that goes away during the download leaves nothing half', async ({ page }) => {
  // The sign-in itself goes through; only the download of the configuration after it is cut off.
  await page.route(/GetAllConfig/, (request) => request.abort())
  await page.goto('index.html')
  await signIn(page, 'dana.whitlow@example.org', 'Harbour-Gate-1')
  await page.getByText('Failed to download configuration').waitFor()
  // Waits only for the response to begin, because this page is expected to send the person back to
  // the sign-in before it is of any use.
  await page.goto('dashboard.html', { waitUntil: 'commit' })
  await heading(page, 'Sign in')

  await page.unroute(/GetAllConfig/)
  await signIn(page, 'dana.whitlow@example.org', 'Harbour-Gate-1')
  await page.getByRole('heading', { name: /Dana$/ }).waitFor()
})

journey('a person who must change their password does so and is in', async ({ page }) => {
  await page.goto('index.html')
  await signIn(page, 'sofia.quarrie@example.org', 'Northfield-5')
  await heading(page, 'Change Password')
  await page.getByLabel('Current Password').fill('Northfield-5')
  await page.getByLabel('New Password', { exact: true }).fill('Northfield')
  await page.getByLabel('Repeat New Password').fill('Northfield')
  await page.keyboard.press('Enter')
  await page.getByText('New password does not meet the requirements').waitFor()
  // The current password is not filled in again: the form has to keep it after the refusal.
  await page.getByLabel('New Password', { exact: true }).fill('Northfield-55')
  await page.getByLabel('Repeat New Password').fill('Northfield-55')
  await page.keyboard.press('Enter')
  await page.waitForURL(/dashboard\.html/)
})

journey('a PIN is chosen, and opens a locked device', async ({ page, service }) => {
  service.store.run('UPDATE users SET is_pin_allowed = 1 WHERE email = ?', ['ravi.imlay@example.org'])
  await page.goto('index.html')
  await signIn(page, 'ravi.imlay@example.org', 'Station-Arcade-2')
  await page.waitForURL(/dashboard\.html/)

  // The first sign-in went straight to the home page. It takes another one with the password
  // before a PIN can be chosen.
  await page.goto('index.html')
  await page.getByRole('button', { name: 'Use your password' }).click()
  await signIn(page, 'ravi.imlay@example.org', 'Station-Arcade-2')
  await heading(page, 'Enter a 6 digit PIN for quick access in the future')
  // Each refusal empties the digits, so the second weak PIN starts afresh and is not appended to
  // the first.
  for (const weak of ['123456', '112345']) {
    await page.keyboard.type(weak)
    await page.keyboard.press('Enter')
    await page.getByText('Please enter a different PIN').waitFor()
  }
  // The same six digits go in twice, this time by the buttons. Waiting for the title first keeps
  // the second round from starting before the pane asks for the repetition.
  for (const title of ['Enter a 6 digit PIN for quick access in the future', 'Repeat PIN']) {
    await heading(page, title)
    for (const digit of '135792') await page.getByRole('button', { name: digit, exact: true }).click()
    await page.getByRole('button', { name: 'Continue' }).click()
  }
  await page.waitForURL(/dashboard\.html/)

  // The lock is set behind the back of the open home page, and no navigation follows: the page
  // must notice it and ask for the passcode by itself.
  await page.evaluate(() => localStorage.setItem('locked', '1'))
  await heading(page, 'Ravi Enter Passcode')
  await page.keyboard.type('135792')
  await page.keyboard.press('Enter')
  await page.waitForURL(/dashboard\.html/)
})

journey('a person proves with two answers that it is them', async ({ page }) => {
  await page.goto('index.html')
  await signIn(page, 'owen.tarrant@example.org', 'Tramyard-8')
  await answer(page, 'What was the name of your first pet?').fill('Biscuit')
  await answer(page, 'In which town were you born?').fill('Leeds')
  await page.keyboard.press('Enter')
  await page.getByText('Your answers do not match.').waitFor()
  // Only the wrong answer is corrected, so 'Biscuit' must still stand in the first field.
  await answer(page, 'In which town were you born?').fill('Poole')
  await page.keyboard.press('Enter')
  await page.waitForURL(/dashboard\.html/)
})

journey('a forgotten password is replaced, and only the new one works', async ({ page }) => {
  await page.goto('index.html')
  await page.getByRole('button', { name: 'Forgotten password?' }).click()
  await heading(page, 'Forgotten password')
  await page.getByLabel('E-mail').fill('dana.whitlow@example.org')
  await page.keyboard.press('Enter')
  await answer(page, 'What was the name of your first pet?').fill('Biscuit')
  await answer(page, 'In which town were you born?').fill('Poole')
  await page.getByLabel('New Password', { exact: true }).fill('Harbour-Gate-11')
  await page.getByLabel('Repeat New Password').fill('Harbour-Gate-11')
  await page.keyboard.press('Enter')
  await page.getByText('Your new password is set').waitFor()

  // The old password has to be refused before the new one is tried; otherwise a service that takes
  // both would pass.
  await signIn(page, 'dana.whitlow@example.org', 'Harbour-Gate-1')
  await page.getByText('Login Error : Invalid Credentials').waitFor()
  // fill() replaces the old text, and the e-mail stays from the attempt before.
  await page.getByLabel('Password', { exact: true }).fill('Harbour-Gate-11')
  await page.keyboard.press('Enter')
  await page.waitForURL(/dashboard\.html/)
})
