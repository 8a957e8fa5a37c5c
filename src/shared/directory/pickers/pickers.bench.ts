/*
 * Times a venue picker on a phone page: opening its list, finding a venue by typed text, and
 * finding another without a network. The steps share one page and run in this order, since the
 * page has to load and open its list before it goes offline.
 */
import type { Bench } from '../../../../tools/bench'

export default {
  name: 'Choosing a venue of 50,000',
  large: true,
  async run({ browser, service }) {
    const { moveDevice, newPage } = await import('../../../../tests/support/browser')
    const { signIn } = await import('../../../../tests/support/signIn')
    await signIn()
    const page = await newPage(browser, service.url, 'phone')
    await moveDevice(page)
    await page.goto('dev.html#/Pickers', { waitUntil: 'networkidle' })

    const measured = async (work: () => Promise<unknown>) => {
      const began = performance.now()
      await work()
      return `${Math.round(performance.now() - began)} ms`
    }
    const search = page.getByRole('combobox', { name: 'Search Venues' })
    const found = (number: number) => async () => {
      await search.fill(`centre ${number}`)
      await page
        .getByRole('option', { name: `Centre ${number} ` })
        .first()
        .waitFor()
    }
    const opened = await measured(async () => {
      await page.getByRole('combobox', { name: /^Venue/ }).click()
      await page.getByRole('option').first().waitFor()
    })
    const online = await measured(found(4711))
    await page.context().setOffline(true)
    // Not timed, so that whatever only the first search offline costs stays out of the figure.
    // Each search has its own number, as an option still showing from the last one would end the
    // wait at once.
    await found(4712)()
    const offline = await measured(found(4713))
    await page.context().close()
    return {
      'until the list is open': opened,
      'from the last key until the venue stands there': online,
      'the same without a network': offline,
    }
  },
} satisfies Bench
