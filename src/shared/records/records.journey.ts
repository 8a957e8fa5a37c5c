import { expect } from 'vitest'
import { journey } from '../../../tests/support/journey'

journey('Somebody does something with several records of a page', async ({ page, signIn }) => {
  await signIn()
  await page.goto('dev.html#/Register')
  const boxes = page.getByRole('checkbox')
  const bar = page.getByRole('status').filter({ hasText: 'chosen' })
  await boxes.first().click()
  await bar.getByText('1 chosen').waitFor()
  await bar.getByRole('button', { name: 'All on this page' }).click()
  await bar.getByText('20 chosen').waitFor()
  await page.getByRole('button', { name: 'Next' }).click()
  await bar.waitFor({ state: 'detached' })
  expect(await boxes.first().isChecked()).toBe(false)
})
