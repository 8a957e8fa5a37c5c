import type { Page } from 'playwright-core'
import { gzipSync } from 'node:zlib'
import type { Bench } from '../tools/bench'

/** Opens an address and adds up the compressed scripts that arrive until the page rests. */
async function scripts(page: Page, address: string): Promise<number> {
  const sizes: Promise<number>[] = []
  page.on('response', (response) => {
    const script = response.ok() && response.request().resourceType() === 'script'
    if (script) sizes.push(response.body().then((body) => gzipSync(body).length))
  })
  await page.goto(address, { waitUntil: 'networkidle' })
  return Math.round((await Promise.all(sizes)).reduce((sum, size) => sum + size, 0) / 1024)
}

export default {
  name: 'The pages',
  async run({ browser, service }) {
    const { moveDevice, newPage } = await import('./support/browser')
    const { signIn } = await import('./support/signIn')
    const page = await newPage(browser, service.url, 'phone')
    const signInPage = await scripts(page, 'index.html')

    const began = performance.now()
    await signIn()
    const downloaded = performance.now()
    await moveDevice(page)
    page.removeAllListeners('response')
    const mainPage = await scripts(page, 'dashboard.html')
    const opening = performance.now()
    await page.reload({ waitUntil: 'load' })
    await page.locator('#app > *').first().waitFor()
    const opened = performance.now()
    await page.context().close()
    return {
      'script of the sign-in page (at most 150 KB)': `${signInPage} KB`,
      'script of the first screen (at most 250 KB)': `${mainPage} KB`,
      'configuration download': `${Math.round(downloaded - began)} ms`,
      'main page, until it shows something': `${Math.round(opened - opening)} ms`,
    }
  },
} satisfies Bench
