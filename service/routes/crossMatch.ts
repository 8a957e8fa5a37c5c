/*
 * Answers how often organisations have the same answers to questions, over a GraphQL endpoint and
 * a plain one for a single day. Both turn the requested times into a period with `periodOf` and
 * then call `countsByOrganisation` or `answersOf`, which check the rights. The GraphQL answers are
 * paged here, while those for a day go out whole in the same shape.
 */
import { buildSchema, graphql } from 'graphql'
import { Refusal } from '../refusal'
import type { Service } from '../server'
import { answersOf, countsByOrganisation } from './crossMatch/counts'
import { periodOf } from './crossMatch/table'

const schema = buildSchema(`
  input Pagination { from: Int!, size: Int! }

  type QuestionCount { question: Int!, count: Int! }
  type CategoryCounts { category: String!, data: [QuestionCount!]! }
  type AnswerCounts { answer: String!, organisationCount: Int!, incidentCount: Int!, totalProductStockValue: Float! }

  type Query {
    getCrossMatch(
      pagination: Pagination, dateFrom: String!, dateTo: String!, category: String!, questions: [Int!]!
    ): [CategoryCounts!]!
    getCrossMatchDetails(
      pagination: Pagination, dateFrom: String!, dateTo: String!, category: String!, categoryValue: String!, question: Int!
    ): [AnswerCounts!]!
  }
`)

interface Range {
  pagination?: { from: number; size: number }
  dateFrom: string
  dateTo: string
}

/** What the answers of different organisations have in common. */
export default function routes(app: Service): void {
  const { store } = app

  // Cuts a result that has been fully computed: from 20 with size 10 gives rows 20 to 29, and a
  // start past the end gives an empty list. Both sources stop at 1000 rows, so the default page
  // leaves nothing out.
  const page = <Row>(rows: Row[], { pagination: { from, size } = { from: 0, size: 1000 } }: Range) =>
    rows.slice(from, from + size)

  // GraphQL catches what a resolver throws, so a refusal from here arrives among the `errors` of
  // the result instead of leaving the handler as it does in the route below.
  app.post('/storage/V1/query', async ({ user, input }) =>
    graphql({
      schema,
      source: String(input.query ?? ''),
      variableValues: input.variables,
      rootValue: {
        getCrossMatch: (asked: Range & { questions: number[] }) =>
          page(countsByOrganisation(store, user, asked.questions, periodOf(asked)), asked),
        getCrossMatchDetails: (asked: Range & { categoryValue: string; question: number }) =>
          page(answersOf(store, user, asked.categoryValue, asked.question, periodOf(asked)), asked),
      },
    }),
  )

  app.post('/storage/V1/crossMatch/day', async ({ user, input }) => {
    const { date, crossMatchFormatType: wanted, questionId, categoryValue } = input
    // Both ends belong to the period, so it reaches from the first to the last second of the day.
    const day = periodOf({ dateFrom: `${date} 00:00:00`, dateTo: `${date} 23:59:59` })
    const question = Number(questionId)
    if (wanted === 'crossMatchCount') {
      return { data: { getCrossMatch: countsByOrganisation(store, user, [question], day) } }
    }
    if (wanted !== 'crossMatchDetails') throw new Refusal(422, `There is no "${wanted}".`)
    return {
      data: { getCrossMatchDetails: answersOf(store, user, String(categoryValue), question, day) },
    }
  })
}
