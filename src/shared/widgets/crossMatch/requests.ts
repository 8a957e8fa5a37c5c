/*
 * Fetches cross-match counts and the answers behind them, in one of two ways that the period
 * decides. A daily period sends its first day and one question as plain fields to an address of
 * its own. Any other is written into a GraphQL query, with its limits as moments. Both ways end in
 * `askQueryService`, so callers needn't know which was taken.
 */
import type { Id } from '@/core/ids'
import type { CrossMatchAnswer, CrossMatchDetails } from '@/elements/tables/crossMatch'
import { askQueryService } from '@/shared/widgets/graphql/queryService'
import { limitsOf, type Period } from './period'

/** Its texts are written as JSON writes them. */
const text = JSON.stringify

/**
 * Both queries take the first 1000 entries; nothing here asks for a further page.
 */
const range = (period: Period) => {
  const { dateFrom, dateTo } = limitsOf(period)
  return `pagination: { from: 0, size: 1000 }, dateFrom: ${text(dateFrom)}, dateTo: ${text(dateTo)}, category: "organisationName"`
}

const askOfDay = <Data>({ from }: Period, questionId: Id, asked: object, signal?: AbortSignal) =>
  askQueryService<Data>(
    APP_CONFIG.cross_match_daily_dashboard!,
    { date: from, questionId: Number(questionId), ...asked },
    signal,
  )

async function ask<Data>(query: string, signal?: AbortSignal): Promise<Data> {
  const { graphqlServiceURL } = APP_CONFIG
  // Since `ask` is async, callers get this as a rejected promise.
  if (!graphqlServiceURL) throw new Error('Organisations can not be compared here.')
  return askQueryService<Data>(graphqlServiceURL, { query }, signal)
}

/** How many incidents of each organisation answer some questions; of one day those of a single question. */
export function matchedCounts(questions: Id[], period: Period, signal?: AbortSignal) {
  if (period.daily) {
    const asked = { crossMatchFormatType: 'crossMatchCount' }
    return askOfDay<CrossMatchAnswer>(period, questions[0], asked, signal)
  }
  // Ids are written as numbers, so "12" and 15 become [12,15] without quotes.
  return ask<CrossMatchAnswer>(
    `query getCrossMatch {
      getCrossMatch(${range(period)}, questions: [${questions.map(Number).join()}]) { category data { question count } }
    }`,
    signal,
  )
}

/** What the incidents of an organisation answer to a question, and how common each answer is. */
export function matchedDetails(question: Id, organisation: string, period: Period, signal?: AbortSignal) {
  if (period.daily) {
    const asked = { crossMatchFormatType: 'crossMatchDetails', categoryValue: organisation }
    return askOfDay<CrossMatchDetails>(period, question, asked, signal)
  }
  // The organisation is free text: unescaped, a quotation mark in its name would end the string
  // and break the query.
  return ask<CrossMatchDetails>(
    `query getCrossMatchDetails {
      getCrossMatchDetails(${range(period)}, categoryValue: ${text(organisation)}, question: ${Number(question)}) {
        answer organisationCount incidentCount totalProductStockValue
      }
    }`,
    signal,
  )
}
