import { apostrophes } from '../../../src/shared/questions/question'
import { lastMonths, limitsOf } from '../../../src/shared/widgets/crossMatch/period'
import { Refusal } from '../../refusal'
import type { SignedIn } from '../../sessions'
import type { Store } from '../../store'
import type { Table } from '../../tableFile'
import { sentTime } from '../../times'
import { countsByOrganisation, type Period } from './counts'

/** The times that a request names, by the service's clock. */
export function periodOf({ dateFrom, dateTo }: Record<'dateFrom' | 'dateTo', string>): Period {
  const [from, to] = [dateFrom, dateTo].map(sentTime)
  if (!from || !to) throw new Refusal(422, 'The dates could not be read.')
  return { from, to }
}

export interface MatchedQuestion {
  id: number
  title: string
}

/** The questions by which organisations are compared. */
export const matchedQuestions = (store: Store, user: SignedIn): MatchedQuestion[] =>
  store
    .all<MatchedQuestion & Record<string, never>>(
      `SELECT id, record ->> 'question_title' AS title FROM questions
       WHERE org_id = ? AND record ->> 'cross_match_check' = 1 ORDER BY position`,
      [user.organisation],
    )
    .map(({ id, title }) => ({ id, title: apostrophes(title) }))

/** How many incidents of each organisation answer some questions. */
export function matchedTable(
  store: Store,
  user: SignedIn,
  title: string,
  questions: MatchedQuestion[],
  period: Period,
): Table {
  const counts = countsByOrganisation(
    store,
    user,
    questions.map(({ id }) => id),
    period,
  )
  // As the screen shows them: in the order in which they are answered, without those that nobody counts.
  const counted = new Set(counts.flatMap(({ data }) => data.map(({ question }) => question)))
  const shown = [...counted].map((id) => questions.find((question) => question.id === id)!)
  const rows = counts.map(({ category, data }) => [
    category,
    ...shown.map(({ id }) => data.find(({ question }) => question === id)?.count ?? 0),
  ])
  const names = questions.length === 1 ? ['Incidents'] : shown.map((question) => question.title)
  return { title, names: ['Organisation', ...names], portions: [rows] }
}

/** The same for a single question, of the last months unless a request names others. */
export function questionTable(
  store: Store,
  user: SignedIn,
  id: number,
  limits: Record<string, unknown>,
): Table {
  const question = matchedQuestions(store, user).find((one) => one.id === id)
  if (!question) throw new Refusal(404, 'This table no longer exists.')
  const period = periodOf({ ...limitsOf(lastMonths()), ...limits })
  return matchedTable(store, user, question.title, [question], period)
}
