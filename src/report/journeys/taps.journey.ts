/*
 * One journey tells a whole theft report and counts the pointer presses on the way, with 35 as the
 * limit. Text is typed with the keyboard, and fields are clicked where a person would have to tap
 * them, since filling them directly would set the text without a press being counted.
 */
import { expect } from 'vitest'
import { journey } from '../../../tests/support/journey'
import { FormPage } from '../../../tests/support/report/formPage'

journey('a theft by somebody new is told with 35 taps at most', async ({ page, signIn }) => {
  const form = new FormPage(page)
  await signIn()
  await page.evaluate(() => {
    const { dataset } = document.documentElement
    // The count lives on the html element, so it would be lost if the page were loaded again.
    // Listening in the capture phase counts a press even if a handler further down stops the
    // event.
    dataset.taps = '0'
    addEventListener('pointerdown', () => (dataset.taps = String(Number(dataset.taps) + 1)), true)
  })
  await page.getByRole('group', { name: 'New report' }).getByText('Security').click()
  await form.next()
  await form.answer('Outcome', 'Police informed')
  await form.next()
  await form.answer('Type', 'Theft')
  await form.next()
  await form.chooseVenue()
  await form.next()
  await form.question('Title').getByRole('textbox').first().click()
  await page.keyboard.type('A rain jacket')
  await form.next()
  await form.describeTheft()

  await form.answer('Was an offender involved?', 'Yes')
  await form.answer('How do you want to name them?', 'Somebody new')
  await form.sayInvolved({ police: 'Yes' })
  await form.next()
  // What the police know of it can wait.
  await form.next()
  await page.getByLabel('First name').click()
  await page.keyboard.type('Al')
  await form.next()
  await page.getByText('Part of this report').waitFor()
  await form.next()
  await form.answer('Status', 'Got away')
  await form.next()

  await form.press('Add a product')
  // Nothing is clicked between the three texts: Enter has to move the focus to the next field,
  // which saves taps.
  for (const text of ['Rain jacket', 'Tarn', '45']) {
    await page.keyboard.type(text)
    await page.keyboard.press('Enter')
  }
  await page.getByLabel('Where?').click()
  await page.getByRole('option', { name: 'Entrance' }).click()
  await form.next()
  await form.answer('Is there a civil recovery?', 'No')
  await form.next()
  await form.sign()
  await form.press('Submit')
  await page.getByText('Thank you').waitFor()
  expect(Number(await page.locator('html').getAttribute('data-taps'))).toBeLessThanOrEqual(35)
})
