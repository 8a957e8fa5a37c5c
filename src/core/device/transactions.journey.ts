/*
 * Drives a browser through pages that are left at awkward moments: while somebody types as the
 * session changes, and while a page is still starting.
 */
import { expect } from 'vitest'
import { moveDevice } from '../../../tests/support/browser'
import { journey } from '../../../tests/support/journey'

journey('what is typed as the session ends is there on the next page, which can write too', async (walk) => {
  const { page, signIn } = walk
  await signIn({ route: '/Equipment' })
  await page.getByRole('link', { name: 'Add equipment' }).click()
  const title = page.getByLabel('Title')
  for (const text of ['A radio', 'A radio with a long range']) {
    await title.waitFor()
    await title.evaluate((field: HTMLInputElement, text) => {
      field.value = text
      field.dispatchEvent(new Event('input', { bubbles: true }))
      // Marks this page's global object; the next page has a new one, so the wait below ends only
      // after the change of page.
      Object.assign(globalThis, { isOld: true })
      // As if the same person had signed in in another window; the service takes no notice of the blank.
      localStorage.setItem('token', `${localStorage.getItem('token')} `)
      // Browsers send `storage` only to other windows, so this page has to be told by hand.
      dispatchEvent(new Event('storage'))
    }, text)
    await page.waitForFunction('!globalThis.isOld')
    await page.getByText('This is what you had entered').waitFor()
    expect(await title.inputValue()).toBe(text)
  }
})

journey(
  'a page that is left as it opens holds up nothing that the next one writes',
  async ({ page, signIn }) => {
    await signIn()
    for (let time = 0; time < 12; time++) {
      // Each time a little later on its way.
      await page.goto(`dashboard.html?${time}`, { waitUntil: 'commit' })
      // Waits 0 to 11 frames.
      for (let turn = 0; turn < time; turn++) await page.evaluate('new Promise(requestAnimationFrame)')
      await moveDevice(page)
    }
  },
)
