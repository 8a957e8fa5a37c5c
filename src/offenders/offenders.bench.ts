/*
 * Times how long typical uses of the offender register take: opening the list, searching it by
 * words, filtering it and loading one record. Signing in and renewing the preselections come
 * before the first measurement, so their cost is in none of the figures. The measurements run one
 * after another, because each is awaited while the result object is built, and both word searches
 * use the list that the first one opened.
 */
import type { Bench } from '../../tools/bench'

export default {
  name: 'A register of 100,000 offenders',
  async run() {
    const { RegisterList } = await import('@/shared/records/register')
    const { signIn } = await import('../../tests/support/signIn')
    const { filterPreselection } = await import('@/shared/device/lists/lists')
    const { offenders } = await import('@/shared/registers/offenders/register')
    const { default: record } = await import('@/shared/registers/offenders/record')
    await signIn()
    // The main page brings them in a thread of its own.
    await filterPreselection.renew()
    const list = new RegisterList(offenders)
    const measured = async (work: () => Promise<unknown>) => {
      const began = performance.now()
      await work()
      return `${Math.round(performance.now() - began)} ms`
    }
    // Goes round the list and asks the register directly, so these figures leave out the list's
    // own work.
    const filtered = (search: Record<string, unknown>) =>
      measured(() =>
        offenders.load({ tab: '0', part: {}, search, searching: true }, {}, new AbortController().signal),
      )
    return {
      'until the list is there': await measured(() => list.open()),
      'a name': await measured(() => list.searchWords('tobias frayne')),
      'a word that many have': await measured(() => list.searchWords('scarf')),
      'hair, build and a tattoo': await filtered({ hair_colour: ['4'], build: ['2'], tattoos: ['2'] }),
      'those of one venue': await filtered({ venue: [17] }),
      'a record': await measured(() => record.load(50)),
    }
  },
} satisfies Bench
