import { questionTypes } from '../../../src/shared/questions/questionTypes'
import type { ChangeSince } from '../../../src/shared/records/trail/trail'
import type { AnsweredQuestion, AnswerRow } from '../../../src/shared/registers/incidents/details'
import { shortened } from '../../receivedForms'
import type { StoredIncident } from '../../rights'

/** Who has changed since what people signed among the answers, by the part of the form and what they drew there. */
type SignedAnswers = Record<string, ChangeSince[]>

export const signedAnswersOf = ({ details }: StoredIncident): SignedAnswers =>
  (JSON.parse(details) as { signed_answers?: SignedAnswers }).signed_answers ?? {}

const isSignature = ({ question_type }: AnswerRow) => question_type === questionTypes.signature
const nameOf = (part: unknown, { answer }: AnswerRow) => `${part} ${shortened(answer)}`

/** What a page says beneath a signature that doesn't stand for all that is told there by now. */
export const beneath = (signed: SignedAnswers, part: unknown, row: AnswerRow) =>
  isSignature(row) ? { changed_since: signed[nameOf(part, row)] } : {}

/** The signatures among the answers, each with what else was answered in its part of the form. */
const signedIn = (parts: AnsweredQuestion[]) =>
  new Map(
    parts.flatMap(({ question_id, answer }) => {
      const rows = Array.isArray(answer) ? answer : []
      const others = rows.filter((row) => !isSignature(row))
      const words = shortened(
        others.map(({ question, answer, multi, grid }) => [question, answer, multi, grid]),
      )
      return rows.filter(isSignature).map((row) => [nameOf(question_id, row), words] as const)
    }),
  )

/** What is known of these signatures once somebody has changed the answers. Whoever signs anew begins anew. */
export function signedAfter(
  known: SignedAnswers,
  [before, now]: [before: AnsweredQuestion[], now: AnsweredQuestion[]],
  change: ChangeSince,
): SignedAnswers {
  const signed = signedIn(before)
  const all = [...signedIn(now)].map(([name, words]): [string, ChangeSince[]] => {
    const earlier = known[name] ?? []
    const isAsSigned = !signed.has(name) || signed.get(name) === words
    return [name, isAsSigned ? earlier : [...earlier.filter((one) => one.name !== change.name), change]]
  })
  return Object.fromEntries(all)
}
