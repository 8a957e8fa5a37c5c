/*
 * Plays two visits to the grids in a real browser. The first sets filters in the panel and
 * compares the exported file with what the same conditions find in the service's own database,
 * then opens the newest match. The second goes through columns, a filter and the pages with key
 * presses and checks where the focus lands, since the next key goes to whatever holds it.
 */
import { readFileSync } from 'node:fs'
import { parse } from 'papaparse'
import { expect } from 'vitest'
import { journey } from '../../../../tests/support/journey'

journey(
  'Somebody filters incidents by status and date, exports them and opens one',
  async ({ page, service, signIn }) => {
    // Must describe the same incidents as the filters set below. A time of day sorts after its
    // bare date, so the upper bound is tomorrow; with today's date, incidents of today that carry
    // a time would drop out.
    const wanted = `FROM incidents WHERE org_id = 655 AND status = 2 AND date BETWEEN date('now', '-20 days') AND date('now', '1 day')`
    const [newest] = service.store.all<{ reference: string }>(
      `SELECT reference ${wanted} ORDER BY date DESC, id`,
    )
    const { count } = service.store.one<{ count: number }>(`SELECT count(*) AS count ${wanted}`)!
    // Gives the day in UTC, as SQLite's `date('now')` does: `day(20)` on the 25th is the 5th of
    // that month.
    const day = (before: number) => new Date(Date.now() - before * 86_400_000).toISOString().slice(0, 10)

    await signIn()
    await page.goto('dev.html#/RecordGrids')
    await page.getByRole('button', { name: 'Filters' }).click()
    const panel = page.getByRole('complementary', { name: 'Filters' })
    await panel.getByText('Date', { exact: true }).click()
    await panel.getByLabel('From').fill(day(20))
    // Whoever types the year digit by digit names others on the way.
    for (const typed of ['0202-01-01', day(0)]) await panel.getByLabel('To', { exact: true }).fill(typed)
    await panel.getByText('Status', { exact: true }).click()
    await panel.getByRole('combobox').click()
    // The choices open in a dialog that is looked up on the page, not within `panel`.
    await page.getByRole('dialog').getByText('In review').click()
    await page.keyboard.press('Escape')
    await panel.getByRole('button', { name: 'Apply' }).click()
    // Shows that the filter has been applied; an export started earlier could still hold other
    // incidents.
    await page.getByRole('button', { name: 'Remove Status: In review' }).waitFor()

    const download = page.waitForEvent('download')
    await page.getByRole('button', { name: 'Export to CSV' }).click()
    const file = await download
    expect(file.suggestedFilename()).toBe('incidents.csv')
    const { data } = parse<Record<string, string>>(readFileSync(await file.path(), 'utf8'), { header: true })
    // The header line gives the keys and isn't counted. A blank last line would count as a record
    // and fail this.
    expect(data).toHaveLength(count)
    expect(new Set(data.map(({ Status }) => Status))).toEqual(new Set(['In review']))

    await page.getByRole('gridcell', { name: newest.reference }).getByRole('button').click()
    await page.getByText(`link_view: ${newest.reference}`).waitFor()
  },
  'desktop',
)

journey(
  'Somebody works in a list by keyboard alone',
  async ({ page, signIn }) => {
    const press = async (...keys: string[]) => {
      for (const key of keys) await page.keyboard.press(key)
    }
    const isFocused = (name: string) =>
      page.getByRole('button', { name }).evaluate((button) => button === document.activeElement)

    await signIn()
    await page.goto('dev.html#/RecordGrids')
    await page.getByRole('gridcell', { name: /^IR-/ }).first().waitFor()
    await page.getByRole('button', { name: 'Columns' }).focus()
    // Past the button that closes the panel, the search and "Select all".
    await press('Enter', 'Tab', 'Tab', 'Tab', 'Tab', 'Space')
    await page.getByRole('columnheader', { name: 'Reference' }).waitFor({ state: 'detached' })
    // The focus is still on the same checkbox, so a second Space brings the column back. After
    // Escape the focus has to return to the button that opened the panel.
    await press('Space', 'Escape')
    await page.getByRole('columnheader', { name: 'Reference' }).waitFor()
    await expect.poll(() => isFocused('Columns')).toBe(true)

    await page.getByLabel('Filter Reference').focus()
    await page.keyboard.type('2059')
    await page.getByRole('button', { name: 'Remove Reference: 2059' }).focus()
    await press('Enter')
    // Asking for an enabled button waits until there is a further page to go to. On the last page
    // it has nothing left to do, and the focus is expected on "Previous page" instead of getting
    // lost.
    await page.getByRole('button', { name: 'Last page', disabled: false }).focus()
    await press('Enter')
    await expect.poll(() => isFocused('Previous page')).toBe(true)

    const rows = () => page.locator('.page-switch').innerText()
    const left = await rows()
    await page.getByRole('tab', { name: 'Staff' }).click()
    // Makes sure that the other list was really shown before going back; the first one must then
    // return to the page it was left on.
    await page.getByRole('columnheader', { name: 'E-mail' }).waitFor()
    await page.getByRole('tab', { name: 'Incidents' }).click()
    await expect.poll(rows).toBe(left)
  },
  'desktop',
)
