/*
 * Measures how long venue and staff searches take when a text grows by one letter at a time. Each
 * search is awaited before the next begins, so they never compete, and the venues are finished
 * before the staff start.
 */
import type { Bench } from '../../../tools/bench'

/** The milliseconds that each search takes while somebody types the text letter by letter, and the longest of them. */
async function typing(text: string, search: (typed: string) => Promise<unknown>): Promise<string> {
  const times: number[] = []
  for (let length = 1; length <= text.length; length++) {
    const began = performance.now()
    await search(text.slice(0, length))
    times.push(performance.now() - began)
  }
  // With an even count this is the upper of the two middle times: 20 letters give index 10, the
  // eleventh shortest.
  const middle = times.toSorted((a, b) => a - b)[Math.floor(times.length / 2)]
  return `${middle.toFixed(1)} ms, at most ${Math.max(...times).toFixed(1)} ms`
}

export default {
  name: 'Searching while somebody types',
  async run() {
    const { signIn } = await import('../../../tests/support/signIn')
    const { venueService } = await import('./venues')
    const { staffUtilService } = await import('./staff')
    await signIn()
    return {
      'a venue of 50,000': await typing('lockside centre 4711', (text) => venueService.search(text)),
      'one of 20,000 staff': await typing('priya nandan 4711', (text) => staffUtilService.search(text)),
    }
  },
} satisfies Bench
