/*
 * Times what somebody does with a very large register of vehicles: opening it, paging, turning to
 * a tab, searching and loading one record. The modules are imported inside the run, so reading the
 * name and size of this bench does not load them. Sign-in and the filter lists come first and are
 * not timed.
 */
import type { Bench } from '../../tools/bench'

export default {
  name: 'A register of 1,000,000 vehicles',
  large: true,
  async run() {
    const { RegisterList } = await import('@/shared/records/register')
    const { signIn } = await import('../../tests/support/signIn')
    const { filterPreselection } = await import('@/shared/device/lists/lists')
    const { default: record } = await import('@/shared/registers/vehicles/record')
    const { vehicles } = await import('@/shared/registers/vehicles/register')
    await signIn()
    // The main page brings them in a thread of its own.
    await filterPreselection.renew()
    const list = new RegisterList(vehicles)
    const measured = async (work: Promise<unknown>) => {
      const began = performance.now()
      await work
      return `${Math.round(performance.now() - began)} ms`
    }
    // Each entry is awaited before the next begins. Most share one list, so their order matters:
    // paging needs the opened list, and the searches follow the turn to partial plates.
    return {
      'until the list is there': await measured(list.open()),
      'the next page': await measured(list.pages.next()),
      'page 50,000': await measured(list.pages.goTo(50_000)),
      'partial plates': await measured(list.turnToTab('partial')),
      'those of one venue': await measured(new RegisterList(vehicles, { venue: 17 }).open()),
      'a word that many have': await measured(list.searchWords('corvane')),
      'a plate': await measured(list.searchWords('AQ10 2300')),
      'a record': await measured(record.load(500_000)),
    }
  },
} satisfies Bench
