import type { Page } from 'playwright-core'
import { gzipSync } from 'node:zlib'
import type { Bench } from '../tools/bench'

/** Opens an address and adds up the compressed scripts that arrive until the page rests. */
async function scripts(page: Page, address: string): Promise<number> {
  const sizes: Promise<number>[] = []
  page.on('response', (response) => {
    const script = response.ok() && response.request().resourceType() === 'script'
    if (!script) return
    const size = response.body().then((body) => gzipSync(body).length)
    // What comes as the page is left counts no more.
    sizes.push(size.catch(() => 0))
  })
  await page.goto(address, { waitUntil: 'networkidle' })
  page.removeAllListeners('response')
  return Math.round((await Promise.all(sizes)).reduce((sum, size) => sum + size, 0) / 1024)
}

export default {
  name: 'The pages',
  async run({ browser, service }) {
    const { newPage } = await import('./support/browser')
    const { accounts } = await import('../service/data/accounts')
    const page = await newPage(browser, service.url, 'phone')
    const signInPage = await scripts(page, 'index.html')

    let longest = 0
    await page.exposeFunction('heldUp', (time: number) => (longest = Math.max(longest, time)))
    await page.addInitScript(() => {
      const { heldUp } = globalThis as unknown as { heldUp(time: number): void }
      new PerformanceObserver((list) => {
        for (const { duration } of list.getEntries()) heldUp(duration)
      }).observe({ type: 'longtask', buffered: true })
    })
    await page.reload({ waitUntil: 'networkidle' })
    const { email, password } = accounts[0]
    await page.getByLabel('E-mail').fill(email)
    await page.getByLabel('Password', { exact: true }).fill(password)
    const began = performance.now()
    await page.keyboard.press('Enter')
    await page.waitForURL(/dashboard/)
    const downloaded = performance.now()
    await page.waitForLoadState('networkidle')

    const mainPage = await scripts(page, 'dashboard.html')
    const opening = performance.now()
    await page.reload({ waitUntil: 'load' })
    await page.locator('#app > *').first().waitFor()
    const opened = performance.now()
    await page.context().close()
    return {
      'script of the sign-in page (at most 150 KB)': `${signInPage} KB`,
      'script of the first screen (at most 250 KB)': `${mainPage} KB`,
      'sign-in with the whole configuration': `${Math.round(downloaded - began)} ms`,
      'main page, until it shows something': `${Math.round(opened - opening)} ms`,
      'longest time that a page was held up meanwhile': `${Math.round(longest)} ms`,
    }
  },
} satisfies Bench
