/*
 * Measures on a phone-sized page how long 10,000 markers take to appear and how long the page is
 * blocked meanwhile. The observer starts on a lighter page, before the hash leads to the markers.
 */
import type { Bench } from '../../../tools/bench'

export default {
  name: '10,000 markers on a map',
  async run({ browser, service }) {
    const { newPage } = await import('../../../tests/support/browser')
    const page = await newPage(browser, service.url, 'phone')
    await page.goto('dev.html#/Inputs', { waitUntil: 'networkidle' })
    await page.evaluate(() => {
      // Kept on the global object so that the later `evaluate` can read it; changing only the hash
      // doesn't reload the page and lose it.
      const frozen: number[] = []
      Object.assign(globalThis, { frozen })
      new PerformanceObserver((list) =>
        frozen.push(...list.getEntries().map(({ duration }) => duration)),
      ).observe({
        type: 'longtask',
      })
      location.hash = '#/ManyMarkers'
    })
    const began = performance.now()
    const map = page.locator('.map-view')
    await page.waitForFunction(
      (element) => {
        // A cluster shows how many markers it stands for, so the sum tells when all are there.
        const numbers = [...element.querySelectorAll('.map-pin')].map((pin) => Number(pin.textContent))
        return numbers.reduce((sum, number) => sum + number, 0) >= 10_000
      },
      await map.elementHandle(),
    )
    const shown = performance.now() - began
    const frozen = await page.evaluate(() => (globalThis as unknown as { frozen: number[] }).frozen)
    await page.context().close()
    return {
      'until all are there': `${Math.round(shown)} ms`,
      'the longest that the page does not answer': `${Math.round(Math.max(0, ...frozen))} ms`,
    }
  },
} satisfies Bench
