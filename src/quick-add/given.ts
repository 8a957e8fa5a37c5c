import type { AskedQuestion } from '@/shared/questions/asked'
import type { KeptQuestion } from '@/shared/questions/kept'

/** What somebody answered to questions, by the way to each. */
export type Given = Record<string, object>

export function givenIn(questions: KeptQuestion[], above = ''): Given {
  const all = questions.map(({ id, children, copies, option: _, ...own }) => {
    const place = `${above} ${id}`
    const below = copies.map((copy, position) => givenIn(copy, `${place}#${position}`))
    return Object.assign({ [place]: { ...own, copies: copies.length } }, givenIn(children, place), ...below)
  })
  return Object.assign({}, ...all) as Given
}

/** What is answered now, and what was earlier; a copy that somebody took out is gone. */
export function withEarlier(given: Given, earlier: Given = {}): Given {
  const isThere = ([place]: [place: string, own: object]) => {
    const [question, copy] = place.split('#')
    const { copies = Infinity } = (given[question] ?? {}) as { copies?: number }
    return copy === undefined || parseInt(copy) < copies
  }
  return { ...Object.fromEntries(Object.entries(earlier).filter(isThere)), ...given }
}

/** Answers a question as it was answered before, with all that this brings now, but not the one just answered. */
export function answerAgain(asked: AskedQuestion, given: Given, just?: AskedQuestion, above = ''): void {
  const place = `${above} ${asked.question.id}`
  const { copies = 0, ...own } = (given[place] ?? {}) as { copies?: number }
  if (asked.key !== just?.key) Object.assign(asked, own)
  asked.bringChildren()
  while (asked.copies.length < copies && asked.takesCopy) asked.copies.push(asked.newCopy())
  for (const child of asked.children) answerAgain(child, given, just, place)
  for (const [position, copy] of asked.copies.entries()) {
    for (const member of copy) answerAgain(member, given, just, `${place}#${position}`)
  }
}
