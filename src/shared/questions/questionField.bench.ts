/*
 * Measures how quickly a page of two hundred questions opens and reacts under a slowed processor.
 * `run` hands `press` to the page once for text fields and once for options, then reads
 * percentiles from the sorted times it gets back. Because `press` runs inside the page, it can use
 * only its argument and the browser's globals.
 */
import type { Bench } from '../../../tools/bench'

/** From pressing every control of a kind, one after the other, until its effect is on the screen. */
async function press(selector: string): Promise<number[]> {
  // The list is fixed when the query runs, so inputs that a click brings are not pressed in the
  // same round.
  const times = []
  for (const control of document.querySelectorAll<HTMLInputElement>(selector)) {
    const began = performance.now()
    // Setting `value` from a script fires no event, so the input event is sent by hand.
    if (control.type === 'text') {
      control.value += '7'
      control.dispatchEvent(new Event('input', { bubbles: true }))
    } else {
      control.click()
    }
    // A frame callback runs before the painting, so the timeout after it lets that frame finish
    // before the clock is read.
    await new Promise(requestAnimationFrame)
    await new Promise((done) => setTimeout(done))
    times.push(performance.now() - began)
  }
  return times.sort((a, b) => a - b)
}

export default {
  name: 'Two hundred questions on one page, on a phone a quarter as fast as this machine',
  async run({ browser, service }) {
    const { newPage } = await import('../../../tests/support/browser')
    const page = await newPage(browser, service.url, 'phone')
    // Another page loads first, so the start of the application is not part of the opening time.
    await page.goto('dev.html#/Buttons')
    const session = await page.context().newCDPSession(page)
    await session.send('Emulation.setCPUThrottlingRate', { rate: 4 })

    const began = performance.now()
    await page.goto('dev.html#/ManyQuestions')
    await page.getByText('Fire door 200').waitFor()
    const opening = performance.now() - began
    const typing = await page.evaluate(press, 'input[type=text]')
    const choosing = await page.evaluate(press, 'label:nth-child(2) > input')
    await page.context().close()

    const milliseconds = (time: number) => `${time.toFixed(0)} ms`
    /** What this share of the times stays below. */
    const below = (share: number, times: number[]) => milliseconds(times[Math.floor(times.length * share)])
    // Of 200 sorted times, a share of 0.5 reads index 100 and 0.99 reads index 198, the second
    // slowest.
    return {
      'opening the page': milliseconds(opening),
      'a typed character': below(0.5, typing),
      'the slowest of a hundred': below(0.99, typing),
      'a choice that brings two questions': below(0.5, choosing),
      'the slowest of a hundred choices': below(0.99, choosing),
    }
  },
} satisfies Bench
