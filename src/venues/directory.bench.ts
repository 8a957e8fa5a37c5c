/*
 * Times the work with a large directory of venues, from opening it to turning to a letter,
 * searching a name and choosing a category, all on one directory and in that order.
 */
import type { Bench } from '../../tools/bench'

export default {
  name: 'A directory of 50,000 venues',
  large: true,
  async run() {
    const { Directory } = await import('@/shared/directory/list/directory')
    const { signIn } = await import('../../tests/support/signIn')
    const { venueDirectory } = await import('./directory')
    await signIn()
    const directory = new Directory(venueDirectory)
    // Taking a function starts the clock before the work, and lets the first category be read only
    // after the directory has been opened.
    const measured = async (work: () => unknown) => {
      const began = performance.now()
      await work()
      return `${Math.round(performance.now() - began)} ms`
    }
    return {
      'until the list is there': await measured(() => directory.open()),
      'a letter': await measured(() => directory.turnToLetter('B')),
      'a name': await measured(() => directory.searchWords('harbour gate')),
      'a category': await measured(() => directory.turnToCategory(directory.categories[0].id)),
    }
  },
} satisfies Bench
