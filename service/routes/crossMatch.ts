import { buildSchema, graphql } from 'graphql'
import { sentTime } from '../../src/core/dates'
import { lastMonths, limitsOf } from '../../src/shared/widgets/crossMatch/period'
import { apostrophes } from '../../src/shared/questions/question'
import { Refusal } from '../refusal'
import type { Service, With } from '../server'
import type { SignedIn } from '../sessions'
import { answersOf, countsByOrganisation, type Period } from './crossMatch/counts'
import { tableFile } from './crossMatch/tableFile'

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

  const period = ({ dateFrom, dateTo }: Range): Period => {
    const [from, to] = [dateFrom, dateTo].map(sentTime)
    if (!from || !to) throw new Refusal(422, 'The dates could not be read.')
    return { from, to }
  }
  const page = <Row>(rows: Row[], { pagination: { from, size } = { from: 0, size: 1000 } }: Range) =>
    rows.slice(from, from + size)

  app.post('/storage/V1/query', async ({ user, input }) =>
    graphql({
      schema,
      source: String(input.query ?? ''),
      variableValues: input.variables,
      rootValue: {
        getCrossMatch: (asked: Range & { questions: number[] }) =>
          page(countsByOrganisation(store, user, asked.questions, period(asked)), asked),
        getCrossMatchDetails: (asked: Range & { categoryValue: string; question: number }) =>
          page(answersOf(store, user, asked.categoryValue, asked.question, period(asked)), asked),
      },
    }),
  )

  app.post('/storage/V1/crossMatch/day', async ({ user, input }) => {
    const { date, crossMatchFormatType: wanted, questionId, categoryValue } = input
    const day = period({ dateFrom: `${date} 00:00:00`, dateTo: `${date} 23:59:59` })
    const question = Number(questionId)
    if (wanted === 'crossMatchCount') {
      return { data: { getCrossMatch: countsByOrganisation(store, user, [question], day) } }
    }
    if (wanted !== 'crossMatchDetails') throw new Refusal(422, `There is no "${wanted}".`)
    return {
      data: { getCrossMatchDetails: answersOf(store, user, String(categoryValue), question, day) },
    }
  })

  /** Matched questions are exported by their own ids, which no widget of a dashboard has. */
  app.get<With<'id' | 'format'>>(
    '/api/v1/exportDashboardWidget/:id/:format',
    async ({ user, params, input }, reply) => {
      const question = matched(user, params.id)
      const range = period({ ...limitsOf(lastMonths()), ...input })
      const rows = countsByOrganisation(store, user, [question.id], range)
      const { type, text } = tableFile(params.format, question.title, [
        ['Organisation', 'Incidents'],
        ...rows.map(({ category, data: [{ count }] }) => [category, count]),
      ])
      return reply.type(type).send(text)
    },
  )

  function matched(user: SignedIn, id: string) {
    const question = store.one<{ id: number; title: string }>(
      `SELECT id, record ->> 'question_title' AS title FROM questions
       WHERE id = ? AND org_id = ? AND record ->> 'cross_match_check' = 1`,
      [Number(id) || 0, user.organisation],
    )
    if (!question) throw new Refusal(404, 'This table no longer exists.')
    return { ...question, title: apostrophes(question.title) }
  }
}
