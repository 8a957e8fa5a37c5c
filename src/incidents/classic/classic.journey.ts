/*
 * Walks through the list of incidents in a browser: drafts that are opened and deleted, a column
 * search with paging, and a query put together by hand. Each journey leaves the list and comes
 * back, or reloads it, to show that its state outlasts both. The locators are looked up afresh at
 * each use, so the same `rows` serve before and after a change of page.
 */
import { expect } from 'vitest'
import { journey } from '../../../tests/support/journey'
import { saveIncident } from '../../../service/data/incidents/save'

journey('Somebody finds their drafts, goes on with one and deletes it', async ({ page, service, signIn }) => {
  const draft = { org_id: 655, category_id: 1, outcome_id: 12, type_id: 101, status: 4, reporter_id: 1 }
  // Two drafts that differ only in their time, so that deleting one can be told from emptying the
  // list.
  const [other, mine] = ['09:00', '10:00'].map((time) =>
    saveIncident(service.store, { ...draft, date: `2026-12-31 ${time}:00` }),
  )
  await signIn({ route: '/incidentView?type=mydraft' })
  await page.getByRole('heading', { name: /\(Drafts Incidents\)$/ }).waitFor()
  const rows = page.getByRole('listitem').filter({ hasText: 'Drafts' })
  await expect.poll(() => rows.count()).toBe(2)
  await rows
    .filter({ hasText: `IR-${20_000 + mine}` })
    .getByRole('link')
    .click()
  // The form may show either button, or both; `first` keeps the locator from failing when it
  // matches two.
  await page
    .getByRole('button', { name: 'Submit' })
    .or(page.getByRole('button', { name: 'Next' }))
    .first()
    .waitFor()
  await page.goBack()

  await rows
    .filter({ hasText: `IR-${20_000 + mine}` })
    .getByRole('button', { name: 'Actions' })
    .click()
  await page.getByText('Delete draft').click()
  await page.getByText(`Delete the draft IR-${20_000 + mine}?`).waitFor()
  // Names match by substring unless they are exact, and other buttons could contain these two
  // letters.
  await page.getByRole('button', { name: 'OK', exact: true }).click()
  await expect.poll(() => rows.count()).toBe(1)
  // After a reload the rows come from the service again, so the draft is gone there and not just
  // from the screen.
  await page.reload()
  await rows.filter({ hasText: `IR-${20_000 + other}` }).waitFor()
  expect(await rows.count()).toBe(1)
})

journey(
  'Somebody without a grid searches a column, turns the page and finds both as they left them',
  async ({ page, service, signIn }) => {
    service.store.run('DELETE FROM announcements')
    await signIn({ email: 'elin.varga@example.org', route: '/incidentView' })
    const status = page.getByRole('searchbox', { name: 'Search in Status & Priority' })
    await status.fill('closed')
    await status.press('Enter')
    await expect.poll(() => page.getByRole('row').filter({ hasText: 'Open' }).count()).toBe(0)
    await page.getByRole('button', { name: 'Next page' }).click()
    await page.getByText('Page 2 of 2').waitFor()
    await page.getByRole('link', { name: 'Home' }).first().click()
    await page.getByRole('heading', { name: 'Activity Wall' }).waitFor()
    await page.goBack()
    // The checks run twice: the first round looks at the list after going back and then reloads
    // it, the second looks at the reloaded list and does nothing more.
    for (const again of [() => page.reload(), () => {}]) {
      await page.getByText('Page 2 of 2').waitFor()
      expect(await status.inputValue()).toBe('closed')
      expect(await page.getByRole('row').filter({ hasText: 'Open' }).count()).toBe(0)
      await again()
    }
    await status.fill('no such thing')
    await status.press('Enter')
    await page.getByText(/^No incidents here/).waitFor()
    await page.getByRole('button', { name: 'Clear the search in Status & Priority' }).click()
    await page.getByRole('row').filter({ hasText: 'Open' }).first().waitFor()
  },
  'desktop',
)

journey(
  'Somebody without a grid puts a search together, looks into an incident and comes back to what they found',
  async ({ page, service, signIn }) => {
    service.store.run('DELETE FROM announcements')
    await signIn({ email: 'elin.varga@example.org', route: '/incidentView' })
    // The reference leaves out the row of headings, which has none.
    const rows = page.getByRole('row').filter({ hasText: 'IR-' })
    // Closed incidents must be there first, or their absence after the search would prove nothing.
    await rows.filter({ hasText: 'Closed' }).first().waitFor()
    await page.getByRole('button', { name: 'Enter Query' }).click()
    await page.getByRole('option', { name: 'Status' }).first().click()
    await page.getByRole('combobox', { name: 'Status' }).click()
    await page.getByRole('option', { name: 'Open' }).first().click()
    await page.getByRole('button', { name: 'Search', exact: true }).click()
    await expect.poll(() => rows.filter({ hasText: 'Closed' }).count()).toBe(0)
    const found = await rows.allInnerTexts()
    // Two empty lists would be equal too, and the comparisons below would pass without a single
    // row.
    expect(found.length).toBeGreaterThan(0)

    await rows.getByRole('link').first().click()
    await page.getByRole('heading', { name: /^Estate log: IR-/ }).waitFor()
    await page.goBack()
    await page.getByText('Status is Open').waitFor()
    expect(await rows.allInnerTexts()).toEqual(found)
    await page.reload()
    await page.getByText('Status is Open').waitFor()
    await expect.poll(() => rows.allInnerTexts()).toEqual(found)
    await page.getByRole('button', { name: 'Clear', exact: true }).click()
    await rows.filter({ hasText: 'Closed' }).first().waitFor()
  },
  'desktop',
)
