/*
 * Walks through the filter panel in a browser: a zone and two venues are applied, then the venues
 * are deselected and no place is left. What follows a choice is polled or waited for, as the page
 * catches up later.
 */
import { expect } from 'vitest'
import { journey } from '../../../../tests/support/journey'

journey('Somebody narrows a list to a zone and two venues, and back', async ({ page, signIn }) => {
  await signIn()
  await page.goto('dev.html#/Filters')
  const place = (name: string) => page.getByRole('combobox', { name, exact: true })
  const done = () => page.getByRole('button', { name: 'Done' }).click()
  const chips = page.getByRole('group', { name: 'Chosen filters' })
  const filter = page.getByRole('button', { name: 'Filter' })

  await filter.click()
  await place('Zone').click()
  await page.getByRole('option').first().click()
  await done()
  await expect.poll(() => place('Country').innerText()).toBe('England')
  await place('Venue').click()
  for (const entry of [0, 1]) await page.getByRole('option').nth(entry).click()
  await done()
  await expect.poll(() => place('Venue').innerText()).toBe('2 selected')
  await page.getByRole('button', { name: 'Apply' }).click()
  // Two, not four: zone and country are chosen too, but only the nearest level gets chips.
  await expect.poll(() => chips.getByRole('button', { name: /^Remove/ }).count()).toBe(2)

  await filter.click()
  await place('Venue').click()
  await page.getByRole('button', { name: 'Deselect all' }).click()
  await done()
  await page.getByRole('button', { name: 'Apply' }).click()
  // A zone still chosen would now get a chip, so the levels above must be emptied too.
  await chips.waitFor({ state: 'detached' })
  await page.getByText('"country": 0').waitFor()
})
