/*
 * Times what somebody waits for in a grid over a very large list: the first rows, turned pages, a
 * sort, a filter and an export. One request deep into the list goes straight to the data source,
 * without a page. `took` times a piece of work, and `changed` builds on it to time until the first
 * row reads differently. The page steps share one page and build on each other, so their order
 * decides what is measured: the export comes after the filter.
 */
import { readFileSync } from 'node:fs'
import type { Page } from 'playwright-core'
import type { Bench } from '../../../../tools/bench'

const milliseconds = (time: number) => `${Math.round(time)} ms`

async function took(work: () => Promise<unknown>): Promise<number> {
  const began = performance.now()
  await work()
  return performance.now() - began
}

/** Until the first row is another one than before. */
async function changed(page: Page, change: () => Promise<unknown>): Promise<number> {
  const first = () => page.locator('.ag-row[row-id] .link-cell').first().textContent()
  const before = await first()
  return took(async () => {
    await change()
    await page.waitForFunction(
      (text) => {
        // Runs inside the browser, where `first` and `before` don't exist; hence the repeated
        // selector and the old text as an argument. A grid without rows gives null here, which
        // keeps the wait going.
        const row = document.querySelector('.ag-row[row-id] .link-cell')
        return row && row.textContent !== text
      },
      before,
      { timeout: 60_000 },
    )
  })
}

export default {
  name: 'A grid of 1,000,000 incidents',
  large: true,
  async run({ browser, service }) {
    const { moveDevice, newPage } = await import('../../../../tests/support/browser')
    const { signIn } = await import('../../../../tests/support/signIn')
    const { constanObject } = await import('@/core/addresses')
    const { restDataSource } = await import('@/shared/search/rows/source')
    await signIn()
    const incidents = restDataSource({ url: constanObject.GET_LIST_INCIDENTS })
    const far = await took(() => incidents(990_000, 50))

    const page = await newPage(browser, service.url, 'desktop')
    await moveDevice(page)
    const opening = await took(async () => {
      await page.goto('dev.html#/RecordGrids')
      await page.locator('.link-cell').first().waitFor({ timeout: 60_000 })
    })

    const next = page.getByRole('button', { name: 'Next page' })
    const steps: number[] = []
    for (let step = 0; step < 50; step++) steps.push(await changed(page, () => next.click()))

    const date = page.getByRole('columnheader', { name: 'Date' })
    const sorting = await changed(page, () => date.click())
    const filtering = await changed(page, () => page.getByLabel('Filter Reference').fill('4711'))

    let rows = 0
    const exporting = await took(async () => {
      // Waiting starts before the click, so that a quick download isn't missed.
      const download = page.waitForEvent('download', { timeout: 300_000 })
      await page.getByRole('button', { name: 'Export to CSV' }).click()
      // Reading the file belongs to the measured time. The header is taken off: four lines make
      // three rows.
      rows = readFileSync(await (await download).path(), 'utf8').split('\n').length - 1
    })
    await page.context().close()
    // Sorting needs the comparison, as numbers would otherwise be ordered as text. Index 25 of 50
    // sorted times is the upper of the two middle ones.
    return {
      'until the first rows are there': milliseconds(opening),
      'turning a page, fifty times': `${milliseconds(steps.toSorted((a, b) => a - b)[25])}, at most ${milliseconds(Math.max(...steps))}`,
      'the rows from the 990,000th': milliseconds(far),
      'sorting by date': milliseconds(sorting),
      'filtering by a part of the reference': milliseconds(filtering),
      [`exporting the ${rows} that were found`]: milliseconds(exporting),
    }
  },
} satisfies Bench
