/*
 * Walks through the resource pages in a desktop browser, as a signed-in user would: a download, a
 * bookmarked video, two missing files and a link inside a news item. The steps share one page and
 * one service store, so their order matters.
 */
import { expect } from 'vitest'
import { journey } from '../../tests/support/journey'

journey(
  'Somebody saves a document under its name, bookmarks a video, hears of missing files, and follows news',
  async ({ page, service, signIn }) => {
    await signIn({ route: '/docs' })
    // Listening starts before the click, because a download that began earlier would go unnoticed
    // and the wait would time out.
    const coming = page.waitForEvent('download')
    await page.getByRole('button', { name: 'Evacuation plan' }).click()
    expect((await coming).suggestedFilename()).toBe('Evacuation plan.pdf')
    await page.getByRole('button', { name: 'Barriers of the car park' }).click()
    await page.getByText('File not found.').waitFor()

    await page.goto('dashboard.html#/vids')
    const video = page.getByRole('button', { name: 'Recovery position' })
    await video.click()
    await page.getByRole('dialog').locator('video').waitFor()
    await page.getByRole('dialog').getByRole('button', { name: 'Bookmark' }).click()
    await page.getByText('Added to your bookmarks.').waitFor()
    await page.getByRole('tooltip').waitFor()
    await page.goBack()
    await page.getByRole('dialog').waitFor({ state: 'detached' })
    // Emptying the address in the store makes the video that just played count as missing when it
    // is opened again.
    service.store.run("UPDATE resources SET url = '' WHERE kind = 'video'")
    await video.click()
    await page.getByText('File not found.').waitFor()

    await page.goto('dashboard.html#/news')
    await page.getByRole('button', { name: 'New radios from next month' }).click()
    await page.getByRole('dialog').getByRole('link').first().click()
    await page.getByRole('heading', { name: 'FAQs' }).waitFor()
  },
  'desktop',
)
