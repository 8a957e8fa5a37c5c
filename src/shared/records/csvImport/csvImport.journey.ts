/*
 * Takes the import through a browser: a template is downloaded, a file with a changed heading is
 * refused, and a fitting one ends up in the service's store. Both files are made from the
 * downloaded template.
 */
import { readFile } from 'node:fs/promises'
import { parse } from 'papaparse'
import type { Page } from 'playwright-core'
import { expect } from 'vitest'
import { journey } from '../../../../tests/support/journey'

/** Lets go of a file over the import's dialog. */
async function drop(page: Page, name: string, text: string) {
  // A DataTransfer exists only in the browser, so it is made there and handed on by reference. The
  // function can't see the test's variables and gets them as arguments.
  const dataTransfer = await page.evaluateHandle(
    ([name, text]) => {
      const data = new DataTransfer()
      data.items.add(new File([text], name, { type: 'text/csv' }))
      return data
    },
    [name, text],
  )
  await page.dispatchEvent('.drop-area', 'drop', { dataTransfer })
}

journey(
  'Somebody fills a template with offenders and drops it; a file with other columns goes nowhere',
  async ({ page, service, signIn }) => {
    await signIn()
    await page.goto('dev.html#/CsvImport')
    await page.getByRole('button', { name: 'Import from a file' }).nth(1).click()

    // The wait begins before the click, or a quick download could be missed.
    const download = page.waitForEvent('download')
    await page.getByRole('button', { name: 'Download Offender template' }).click()
    const template = await readFile(await (await download).path(), 'utf8')
    expect((await download).suggestedFilename()).toBe('Offender.csv')
    const [columns] = parse<string[]>(template).data

    const sent: string[] = []
    // Listens only from here on, so that signing in doesn't count. The refused file must add
    // nothing.
    page.on('request', (request) => request.method() !== 'GET' && sent.push(request.url()))
    await drop(page, 'Offender.csv', template.replace(columns[0], 'Forename') + 'Ann,,Brook\n')
    const alert = page.getByRole('alert').filter({ hasText: 'fits none of the templates' })
    expect(await alert.innerText()).toContain('Missing: "First Name"')
    expect(sent).toEqual([])

    // The rows bring no line break before them, so the template has to end with one. The empty
    // line at the end is no record: the question says 2.
    await drop(page, 'Offender.csv', template + 'Ann,,Brook\nBen,,Brook\n\n')
    await page.getByText('Import Offender.csv? Number of records: 2.').waitFor()
    await page.getByRole('button', { name: 'Yes' }).click()
    await page.getByText('Offender.csv has arrived.').waitFor()
    await page.getByRole('button', { name: 'OK' }).click()
    const stored = service.store.all("SELECT first_name FROM offenders WHERE last_name = 'Brook' ORDER BY id")
    expect(stored).toEqual([{ first_name: 'Ann' }, { first_name: 'Ben' }])
  },
  'desktop',
)
