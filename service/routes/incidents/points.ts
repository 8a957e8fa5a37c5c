import { apostrophes, readQuestions, type Question } from '../../../src/shared/questions/question'
import { offersChoice } from '../../../src/shared/questions/questionTypes'
import type { IncidentAnswer } from '../../data/incidents/save'
import type { Store } from '../../store'
import type { IncidentListRow } from './list'

/** Tells of incidents how many points their answers could have scored, and what share of these they did. */
export function pointsOf(store: Store, rows: IncidentListRow[]) {
  const answersOf = (row: IncidentListRow) => row.custom_questions as IncidentAnswer[]
  const asked = new Set(rows.flatMap(answersOf).map(({ question_id }) => question_id))
  const records = store.all<{ record: string }>(
    'SELECT record FROM questions WHERE id IN (SELECT value FROM json_each(?))',
    [JSON.stringify([...asked])],
  )
  const questions = readQuestions(records.map(({ record }) => JSON.parse(record)))
  return (row: IncidentListRow) => {
    const most = answersOf(row).reduce(
      (sum, { question_id, answer }) => sum + best(questions.get(question_id), answer),
      0,
    )
    if (!row.score || !most) return {}
    return {
      incidentScoreOutOff: most,
      incidentScorePercentage: Math.round((Number(row.score) / most) * 100),
    }
  }
}

/** What the best answer to a question scores; nothing where the answer that was given keeps it from counting. */
function best(question: Question | undefined, answer: string): number {
  if (!question) return 0
  const { type, options, record } = question
  if (!offersChoice(type)) return Number(record.scoring) || 0
  const chosen = apostrophes(answer).split(', ')
  if (options.some(({ text, excluded }) => excluded && chosen.includes(text))) return 0
  const points = options.map(({ score }) => Math.max(0, score ?? 0))
  return type === 'several' ? points.reduce((sum, one) => sum + one, 0) : Math.max(0, ...points)
}
