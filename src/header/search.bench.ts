/*
 * Times the header's incident search, its search of all modules and the counts, one after the
 * other, and returns the rounded milliseconds by name.
 */
import type { Bench } from '../../tools/bench'

export default {
  name: 'The header',
  async run() {
    const { signIn } = await import('../../tests/support/signIn')
    await signIn()
    // Loaded only after signing in, because the module creates its HeaderSearch at once, and that
    // reads the recent searches from the keys.
    const { headerSearch } = await import('./search')
    const { getNotificationCount } = await import('@/shared/application/feeds/counts')
    const times: Record<string, string> = {}
    const measure = async (name: string, work: () => Promise<unknown>) => {
      const began = performance.now()
      await work()
      times[name] = `${Math.round(performance.now() - began)} ms`
    }
    for (const text of ['theft', 'theft harbour gate', 'IR-1019', 'nothing like this']) {
      await measure(`incidents with "${text}"`, () => headerSearch.searchIncidents(text))
    }
    await measure('everything with "frayne"', () => headerSearch.searchTextUpdated('frayne'))
    await measure('counts', getNotificationCount)
    return times
  },
} satisfies Bench
