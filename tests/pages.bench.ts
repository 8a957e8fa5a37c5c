/*
 * Weighs the scripts of the sign-in page and the main page and times the way between them, on a
 * browser the size of a phone. One page goes through it all in a fixed order: the sign-in page is
 * weighed first, and the main page after signing in. The weighing ends with a quiet network, so
 * that late downloads don't run into the next measurement.
 */
import type { Page, Request } from 'playwright-core'
import { gzipSync } from 'node:zlib'
import type { Bench } from '../tools/bench'

/** Opens an address and adds up the compressed scripts that its first screen takes, before the page fetches ahead. */
async function scripts(page: Page, address: string, firstSight: string): Promise<number> {
  const asked: Request[] = []
  page.on('request', (request) => void (request.resourceType() === 'script' && asked.push(request)))
  await page.goto(address)
  await page.locator(firstSight).first().waitFor()
  page.removeAllListeners('request')
  // Compressed here, so the result doesn't depend on how the service sends them. A script that
  // failed or got no answer counts as 0.
  const sizes = asked.map(async (request) => {
    const response = await request.response()
    return response?.ok() ? gzipSync(await response.body()).length : 0
  })
  const total = (await Promise.all(sizes)).reduce((sum, size) => sum + size, 0)
  await page.waitForLoadState('networkidle')
  return Math.round(total / 1024)
}

export default {
  name: 'The pages',
  async run({ browser, service }) {
    const { newPage } = await import('./support/browser')
    const { accounts } = await import('../service/data/accounts')
    const page = await newPage(browser, service.url, 'phone')
    const signInPage = await scripts(page, 'index.html', 'form')

    let longest = 0
    // The maximum is kept outside the page, where it outlasts every change of address and reload.
    await page.exposeFunction('heldUp', (time: number) => (longest = Math.max(longest, time)))
    await page.addInitScript(() => {
      const { heldUp } = globalThis as unknown as { heldUp(time: number): void }
      // `buffered` also hands over long tasks from before the observer was there. The browser
      // reports those above 50 ms, so 0 means that there was none.
      new PerformanceObserver((list) => {
        for (const { duration } of list.getEntries()) heldUp(duration)
      }).observe({ type: 'longtask', buffered: true })
    })
    // The init script takes effect from the next load on; the page already open has to be loaded
    // again to be observed.
    await page.reload({ waitUntil: 'networkidle' })
    const { email, password } = accounts[0]
    await page.getByLabel('E-mail').fill(email)
    await page.getByLabel('Password', { exact: true }).fill(password)
    const began = performance.now()
    await page.keyboard.press('Enter')
    await page.waitForURL(/dashboard/)
    // Taken once the address has changed; what the main page still fetches after that is not part
    // of the sign-in time.
    const downloaded = performance.now()
    await page.waitForLoadState('networkidle')

    const mainPage = await scripts(page, 'dashboard.html', 'main a')
    const opening = performance.now()
    // The main page was opened just before, so this times a return to it and not a first visit.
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
