/*
 * Walks through the cross-match page in a browser: from an organisation's count to the answers, on
 * to the list of incidents, back again, and out through an export. Then it opens the page by
 * address with a date. The count read at the start is what the export and the last step are
 * compared with.
 */
import { readFile } from 'node:fs/promises'
import { expect } from 'vitest'
import { journey } from '../../tests/support/journey'

journey(
  'Somebody follows a count to its incidents, comes back to the answers and takes the counts along',
  async ({ page, signIn }) => {
    await signIn({ route: '/cross-match-dashboard' })
    const table = page.getByRole('region', { name: 'How were the goods taken?' })
    const dialog = page.getByRole('dialog')
    const row = table.getByRole('row', { name: /Pellmoor Centres/ })
    const count = await row.getByRole('button').innerText()
    await row.getByRole('button').click()
    const answer = dialog.getByRole('row', { name: /Grabbed and run/ })
    await answer.waitFor()
    // The second button of the row holds the number of incidents, which the list must repeat as
    // its total. The first button is the one that leads there.
    const [, incidents] = await answer.getByRole('button').allInnerTexts()
    await answer.getByRole('button').first().click()
    await page
      .getByRole('status')
      .filter({ hasText: `of ${incidents}` })
      .waitFor()

    await page.goBack()
    await answer.waitFor()
    await dialog.getByRole('button', { name: 'Close' }).last().click()
    await table.getByRole('button', { name: 'Export' }).click()
    // Waiting begins before the click, as a download that started sooner would be missed.
    const download = page.waitForEvent('download')
    await page.getByText('CSV').click()
    expect((await download).suggestedFilename()).toBe('widget-5101.csv')
    expect(await readFile(await (await download).path(), 'utf8')).toContain(`Pellmoor Centres,${count}`)

    // February has no 30th, so the date is ignored and the table appears as without one. The 3rd
    // is a day, and the page then tells of that day alone.
    await page.goto('dashboard.html?date=2026-02-30#/cross-match-dashboard')
    await table.waitFor()
    await page.goto('dashboard.html?date=2026-02-03#/cross-match-dashboard')
    await page.getByText('Incidents of 3 Feb 2026').waitFor()
    await page.getByRole('button', { name: 'Show the last six months' }).click()
    await row.getByRole('button', { name: count }).waitFor()
  },
  'desktop',
)
