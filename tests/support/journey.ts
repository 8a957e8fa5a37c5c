import { clear } from 'idb-keyval'
import { mkdirSync, writeFileSync } from 'node:fs'
import type { Browser, Page } from 'playwright-core'
import { afterAll, beforeAll, test } from 'vitest'
import { launchChromium } from '../../tools/chromium'
import { moveDevice, newPage, watch, type Size } from './browser'
import type { LocalService } from './localService'
import { service } from './setup'
import { signIn } from './signIn'

/** What a journey works with. */
export interface Journey {
  /** Blank at first; addresses such as `index.html` are the service's. */
  page: Page
  /** The service that this journey has for itself, with first data. */
  service: LocalService
  /** Signs somebody in, without an e-mail the one with full access, and opens the main page at a route. */
  signIn(options?: { email?: string; route?: string }): Promise<void>
  device: {
    offline(): Promise<void>
    /** Ends once the application knows. */
    online(): Promise<void>
    /** Closes the application and opens it again where it was, with all that it stored. */
    restart(): Promise<void>
  }
}

let browser: Browser
beforeAll(async () => {
  browser = await launchChromium()
})
afterAll(() => browser?.close())

/** One person's way through the application in a real browser, on a phone unless said otherwise. */
export function journey(name: string, walk: (journey: Journey) => Promise<void>, size: Size = 'phone'): void {
  test(name, async () => {
    await service.renew()
    localStorage.clear()
    await clear()
    const page = await newPage(browser, service.url, size)
    const errors = watch(page)
    try {
      await walk({
        page,
        service,
        async signIn({ email, route = '/' } = {}) {
          // The session of whoever was there before ends, and a page that goes on asking would leave for the sign-in.
          if (page.url() !== 'about:blank') await page.goto('about:blank')
          await signIn(email)
          await moveDevice(page)
          await page.goto(`dashboard.html#${route}`)
        },
        device: {
          offline: () => page.context().setOffline(true),
          async online() {
            await page.context().setOffline(false)
            // The application may hear nothing of it, and finds out when it asks the next time.
            await page.getByText('You are offline').first().waitFor({ state: 'detached' })
          },
          async restart() {
            const address = page.url()
            // Nobody closes an application within the blink of an eye.
            await page.waitForTimeout(200)
            await page.goto('about:blank')
            await page.goto(address)
          },
        },
      })
      if (errors.length) throw new Error(`The page reported errors:\n${errors.join('\n')}`)
    } catch (failure) {
      await keepEvidence(page, name, errors)
      throw failure
    } finally {
      await page.context().close()
    }
  })
}

async function keepEvidence(page: Page, name: string, errors: string[]): Promise<void> {
  const file = `tmp/journeys/${name.replace(/[^\w-]+/g, '-')}`
  mkdirSync('tmp/journeys', { recursive: true })
  await page.screenshot({ path: `${file}.png` }).catch(() => {})
  const text = await page.innerText('body').catch(() => '')
  writeFileSync(`${file}.txt`, [page.url(), text, ...errors].join('\n\n'))
  console.log(`The page as it was: ${file}.png and .txt`)
}
