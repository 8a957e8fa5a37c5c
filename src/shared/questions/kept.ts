import { AskedQuestion } from './asked'
import type { Role } from './check'
import type { Questions } from './question'

type Own = 'answer' | 'date' | 'ragNotes' | 'files' | 'kind' | 'option'

/** A question with its answer as plain data, to go on with it after the page was closed. */
export interface KeptQuestion extends Pick<AskedQuestion, Own> {
  id: number
  children: KeptQuestion[]
  copies: KeptQuestion[][]
}

export function kept(asked: AskedQuestion): KeptQuestion {
  const { question, answer, date, ragNotes, files, kind, option, children, copies } = asked
  return {
    ...{ id: question.id, answer, date, ragNotes, files, kind, option },
    children: children.map(kept),
    copies: copies.map((copy) => copy.map(kept)),
  }
}

/** Nothing when the question no longer exists. */
export function revived(one: KeptQuestion, questions: Questions, role?: Role): AskedQuestion | undefined {
  const { id, children, copies, ...own } = one
  const question = questions.get(id)
  if (!question) return undefined
  const all = (list: KeptQuestion[], role: Role) =>
    list.flatMap((below) => revived(below, questions, role) ?? [])
  return Object.assign(new AskedQuestion(question, questions, role, own.option), own, {
    children: all(children, 'child'),
    copies: copies.map((copy) => all(copy, 'member')),
  })
}
