import type { Bench } from '../../tools/bench'

export default {
  name: 'Lists of 1,000,000 incidents',
  async run() {
    const { address, constanObject } = await import('@/core/addresses')
    const { webRequestObject } = await import('@/core/requests')
    const { signIn } = await import('../../tests/support/signIn')
    await signIn()
    const timed = async (url: string, search?: object) => {
      const began = performance.now()
      await webRequestObject.postRequestJSON(search ? 'POST' : 'GET', url, search && { search })
      return `${Math.round(performance.now() - began)} ms`
    }
    const ask = (query: { start?: number; sort?: string; hvl?: string }) =>
      timed(address(constanObject.GET_LIST_INCIDENTS, { start: 0, limit: 51, ...query }))
    const where = (key: string, op: string, value: unknown) => ({
      hvl: JSON.stringify({ hvl: [{ key, op, value }] }),
    })
    return {
      'the newest': await ask({}),
      'far down the list': await ask({ start: 900_000 }),
      'by status': await ask(where('status', 'IN', [1])),
      'by part of the reference': await ask(where('reference', 'contains', '7711')),
      'by venue': await ask(where('venues', 'IN', [17])),
      'by part of the name of a venue': await ask(where('venues', 'contains', 'harbour')),
      'by an answer': await ask(
        where('custom_questions', 'IN', [{ key: '5001', op: 'IN', value: ['Fail'] }]),
      ),
      'the oldest first': await ask({ sort: '{"colId":"date","sort":"asc"}' }),
      'in a region, without a grid': await timed(
        address(constanObject.INCIDENT_REPORT_LIST_BY_CATEGORY, 0, { page: 1 }),
        { region: [1] },
      ),
      'words in everything there is': await timed(
        address(constanObject.centralizedSearch, { 'search[name]': 'phone stolen' }),
      ),
    }
  },
} satisfies Bench
