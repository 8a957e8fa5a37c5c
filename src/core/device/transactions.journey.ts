import { expect } from 'vitest'
import { journey } from '../../../tests/support/journey'

journey('what is typed as the page closes is there on the next one, which can write too', async (walk) => {
  const { page, signIn } = walk
  await signIn({ route: '/Equipment' })
  await page.getByRole('link', { name: 'Add equipment' }).click()
  const title = page.getByLabel('Title')
  for (const text of ['A radio', 'A radio with a long range']) {
    await title.waitFor()
    // Too late for the pause after which typing is kept.
    await title.evaluate((field: HTMLInputElement, text) => {
      field.value = text
      field.dispatchEvent(new Event('input', { bubbles: true }))
      Object.assign(globalThis, { isOld: true })
      location.reload()
    }, text)
    await page.waitForFunction('!globalThis.isOld')
    await page.getByText('This is what you had entered').waitFor()
    expect(await title.inputValue()).toBe(text)
  }
})
