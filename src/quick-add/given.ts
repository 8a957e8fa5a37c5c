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

/** Answers a question as it was answered before, with all that this brings now. */
export function answerAgain(asked: AskedQuestion, given: Given, above = ''): void {
  const place = `${above} ${asked.question.id}`
  const { copies = 0, ...own } = (given[place] ?? {}) as { copies?: number }
  Object.assign(asked, own)
  asked.bringChildren()
  while (asked.copies.length < copies && asked.takesCopy) asked.copies.push(asked.newCopy())
  for (const child of asked.children) answerAgain(child, given, place)
  for (const [position, copy] of asked.copies.entries()) {
    for (const member of copy) answerAgain(member, given, `${place}#${position}`)
  }
}
