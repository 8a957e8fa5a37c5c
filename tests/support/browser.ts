import { entries } from 'idb-keyval'
import type { Browser, BrowserContextOptions, Page } from 'playwright-core'

/** Without it the component kit takes a phone for a small desktop, and opens other lists than people get to see. */
const userAgent =
  'Mozilla/5.0 (Linux; Android 14; Mobile) AppleWebKit/537.36 (KHTML, like Gecko) Chrome/140.0.0.0 Mobile Safari/537.36'

export const sizes = {
  phone: { userAgent, viewport: { width: 390, height: 844 }, isMobile: true, hasTouch: true },
  tablet: { viewport: { width: 1024, height: 768 }, hasTouch: true },
  desktop: { viewport: { width: 1440, height: 900 } },
} satisfies Record<string, BrowserContextOptions>

export type Size = keyof typeof sizes

/** A device of its own, with nothing stored on it, that stands in the middle of London. */
export async function newPage(browser: Browser, baseURL: string, size: Size): Promise<Page> {
  const context = await browser.newContext({
    ...sizes[size],
    baseURL,
    locale: 'en-GB',
    timezoneId: 'Europe/London',
    // A busy machine would tap where something was before it moved.
    reducedMotion: 'reduce',
    geolocation: { latitude: 51.5072, longitude: -0.1276 },
    permissions: ['geolocation'],
  })
  context.setDefaultTimeout(40_000)
  await context.addInitScript(() => {
    // A busy machine would miss messages that go by themselves.
    const lasting = new CSSStyleSheet()
    lasting.replaceSync('.lasting { animation-duration: 3600s !important }')
    document.adoptedStyleSheets.push(lasting)
    // Journeys press faster than any finger: only what they mean as a double tap counts as one.
    let presses = 0
    for (const type of ['mousedown', 'click'] as const) {
      // Without a name: the function goes to the page as text, where what names functions is missing.
      addEventListener(
        type,
        (event) => {
          if (type === 'mousedown' && event.detail === 1) presses++
          Object.defineProperty(event, 'timeStamp', { value: event.timeStamp + presses * 1000 })
        },
        true,
      )
    }
    // The oldest browsers that people may use don't have these yet.
    Reflect.deleteProperty(Document.prototype, 'adoptedStyleSheets')
    Reflect.deleteProperty(AbortSignal, 'any')
    Reflect.deleteProperty(URL, 'canParse')
  })
  return context.newPage()
}

/** What went wrong on a page without anybody being told: errors of scripts, missing files and, on request, warnings. */
export function watch(page: Page, warnings = false): string[] {
  const failures: string[] = []
  page.on('pageerror', (failure) => failures.push(failure.stack ?? failure.message))
  page.on('console', (message) => {
    // Refused and unanswered requests are the application's to handle.
    const ofNetwork = /^Failed to load resource|when fetching the script\.$/.test(message.text())
    const told = message.type() === 'error' || (warnings && message.type() === 'warning')
    if (told && !ofNetwork) failures.push(message.text())
  })
  page.on('response', (response) => {
    const type = response.request().resourceType()
    if (response.status() >= 400 && type !== 'fetch' && type !== 'xhr') {
      failures.push(`${response.status()} for the ${type} ${response.url()}`)
    }
  })
  return failures
}

/**
 * Copies what the application stored on the device that Node stands in for into the browser of a page. Signing in
 * here and going on there is quicker than typing.
 */
export async function moveDevice(page: Page): Promise<void> {
  const texts = Object.fromEntries(
    Array.from({ length: localStorage.length }, (_, index) => localStorage.key(index)!).map((name) => [
      name,
      localStorage.getItem(name)!,
    ]),
  )
  await page.goto('appconfig.js')
  await page.evaluate(
    async ([texts, tables]) => {
      for (const [name, text] of Object.entries(texts)) localStorage.setItem(name, text)
      const opening = indexedDB.open('keyval-store')
      opening.onupgradeneeded = () => opening.result.createObjectStore('keyval')
      await new Promise((done) => (opening.onsuccess = done))
      const writing = opening.result.transaction('keyval', 'readwrite')
      for (const [name, rows] of tables) writing.objectStore('keyval').put(rows, name)
      await new Promise((done) => (writing.oncomplete = done))
      opening.result.close()
    },
    [texts, await entries<string, unknown>()] as const,
  )
}
