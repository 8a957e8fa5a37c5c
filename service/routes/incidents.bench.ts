/*
 * Measures how long lists, searches and the activity wall take with a million incidents. After
 * signing in, it sends its requests through the client's own code and gives back a text such as
 * '35 ms' for each. Plain requests go through timed, on which ask builds for the list, while
 * search translates operands for the advanced search.
 */
import type { Operand } from '../../src/shared/search/query/builderQuery'
import type { Bench } from '../../tools/bench'

export default {
  name: 'Lists of 1,000,000 incidents',
  // The client's modules are loaded in here, so importing the bench for its name doesn't load
  // them.
  async run() {
    const { address, constanObject } = await import('@/core/addresses')
    const { webRequestObject } = await import('@/core/requests')
    const { blankOperand, builderQuery } = await import('@/shared/search/query/builderQuery')
    const { incidentSearch } = await import('@/shared/search/query/kinds')
    const { signIn } = await import('../../tests/support/signIn')
    await signIn()
    // A search is posted as the body; without one the request is a GET. The time runs until the
    // client has its answer.
    const timed = async (url: string, search?: object) => {
      const began = performance.now()
      await webRequestObject.postRequestJSON(search ? 'POST' : 'GET', url, search && { search })
      return `${Math.round(performance.now() - began)} ms`
    }
    // The query is spread last, so a start of 900_000 replaces the 0 while the limit stays 51.
    const ask = (query: { start?: number; sort?: string; hvl?: string }) =>
      timed(address(constanObject.GET_LIST_INCIDENTS, { start: 0, limit: 51, ...query }))
    const search = async (...operands: Partial<Operand>[]) => {
      // Blank operands fill in what a condition leaves out. They are joined by OR, so two of them
      // ask for incidents that fit either.
      const known = operands.map((operand) => ({
        operand: { ...blankOperand(), ...operand },
        join: 'OR' as const,
      }))
      // Translating the query falls within the measured time, filling in the operands doesn't.
      const began = performance.now()
      await webRequestObject.postRequestJSON('POST', constanObject.advancedSearch, {
        data: incidentSearch.translate(builderQuery(known)),
        page: 1,
        count: 50,
      })
      return `${Math.round(performance.now() - began)} ms`
    }
    const open = { colName: 'incidentStatusId', fieldtype: 2, operation: '==', value: 1 }
    const venue = { colName: 'siteId', fieldtype: 2, operation: '==', value: 17 }
    const name = { colName: 'siteName', fieldtype: 1, operation: 'contains', value: 'harbour' }
    const born = { colName: 'offenderDob', fieldtype: 3, operation: '>=', value: '1990-01-01T00:00:00+01:00' }
    // Has no type or operation yet: the two searches that use it add their own.
    const answer = { colName: 'customQuestionIncluded', question: { id: 5001, label: '' } }
    // For 'status', 'IN' and [1] the parameter is
    // {"hvl":[{"key":"status","op":"IN","value":[1]}]}.
    const where = (key: string, op: string, value: unknown) => ({
      hvl: JSON.stringify({ hvl: [{ key, op, value }] }),
    })
    // Each request is awaited before the next one starts, so that they don't slow one another.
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
      'on the activity wall': await timed(constanObject.AcitivityWallPanel),
      'on the wall, of a type that nobody reports': await timed(
        address(constanObject.AcitivityWallPanel, { 'search[by_type][]': 9999 }),
      ),
      'in a region, without a grid': await timed(
        address(constanObject.INCIDENT_REPORT_LIST_BY_CATEGORY, 0, { page: 1 }),
        { region: [1] },
      ),
      'searched by status or venue': await search(open, venue),
      'searched by part of the name of a venue': await search(name),
      'searched by status or part of the name of a venue': await search(open, name),
      'searched by an answer': await search({ ...answer, fieldtype: 5, operation: '==', answer: 'Fail' }),
      'searched by a question without an answer': await search({ ...answer, fieldtype: 6, operation: '!=' }),
      'searched by the offenders’ date of birth': await search(born),
      'searched by status or date of birth': await search(open, born),
      'words in everything there is': await timed(
        address(constanObject.centralizedSearch, { 'search[name]': 'phone stolen' }),
      ),
    }
  },
} satisfies Bench
