import { isOn, listOf, same } from '@/core/compare'
import type { DynamicAnswerEntry, DynamicAnswerGroup, DynamicAnswerList, TimetableDay } from './answers'
import { AskedQuestion } from './asked'
import { byDevice, picksMoment, readDate } from './dates'
import { apostrophes, type Question, type Questions } from './question'
import { asksWhen, offersChoice, takesFiles } from './questionTypes'

/** In copies each level below the copied question itself adds this to its number. */
const LEVEL = 10_000

/** The answers to a question and all below it as they are sent; a timetable below it has a group of its own. */
export function groupsOf(asked: AskedQuestion, fieldSortIndex?: number): DynamicAnswerGroup[] {
  return [asked, ...timetablesBelow(asked)].flatMap((one) => groupOf(one, fieldSortIndex) ?? [])
}

function timetablesBelow({ children }: AskedQuestion): AskedQuestion[] {
  return children.flatMap((child) => [...(isTimetable(child) ? [child] : []), ...timetablesBelow(child)])
}

const isTimetable = ({ question }: AskedQuestion) => question.type === 'timetable'

/** Whether a group holds a timetable that another question's answer brought. */
export function isBelowAnother({ parentQuestioId }: DynamicAnswerGroup, questions: Questions): boolean {
  const question = questions.get(Number(parentQuestioId))
  return question?.type === 'timetable' && question.isChild
}

/** Nothing while there are no answers. */
function groupOf(asked: AskedQuestion, fieldSortIndex?: number): DynamicAnswerGroup | undefined {
  const below = [...childEntries(asked), ...copyEntries(asked)]
  if (!isGiven(asked) && !below.length) return undefined
  const { question } = asked
  const own = { ...entryOf(asked), index: 0 }
  return {
    parentQuestioId: question.id,
    sort_order: question.record.sort_order,
    fieldSortIndex,
    allow_question_array: question.record.allow_question_array,
    answer: [own, ...below],
  }
}

function childEntries(asked: AskedQuestion, top = true): DynamicAnswerEntry[] {
  return asked.children.flatMap((child) => [
    ...(isGiven(child) && !isTimetable(child)
      ? [belowEntry(child, top ? undefined : asked.question.id)]
      : []),
    ...childEntries(child, false),
  ])
}

function copyEntries(asked: AskedQuestion): DynamicAnswerEntry[] {
  const numbered = (member: AskedQuestion, index: number, above?: number): DynamicAnswerEntry[] => [
    ...(isGiven(member) ? [{ ...belowEntry(member, above), is_array_question: true, index }] : []),
    ...member.children.flatMap((child) => numbered(child, index + LEVEL, member.question.id)),
  ]
  return asked.copies
    .flat()
    .flatMap((member, position) => numbered(member, position + 1))
    .sort((a, b) => a.index! - b.index!)
}

/** Whether there is anything to send, be it an answer that was emptied. */
function isGiven(asked: AskedQuestion): boolean {
  return isTimetable(asked) ? asked.answered : asked.answer !== undefined || asked.files.length > 0
}

function belowEntry(asked: AskedQuestion, above: number | undefined): DynamicAnswerEntry {
  const { record } = asked.question
  return {
    ...entryOf(asked),
    fieldset_display_options: fieldsetsOf(asked) ?? record.fieldset_display_options,
    ...(above !== undefined && { actualParentQuestionId: above }),
  }
}

function entryOf(asked: AskedQuestion): DynamicAnswerEntry {
  const { question, sentDate: date, option, files } = asked
  const hasFiles = takesFiles(question.type)
  const fieldsets = fieldsetsOf(asked)
  const score = scoreOf(asked)
  return {
    question_id: question.id,
    answer: hasFiles ? [] : (asked.answer ?? ''),
    isOptionSelected: asked.answered,
    selectedValue: question.options.length ? (asked.chosen.at(-1) ?? -1) : '-1',
    ...(score !== undefined && { score }),
    ...(date && { dateAnswer: date }),
    ...(option !== undefined && { parentIndex: option }),
    ...(asked.kind !== undefined && { inputType: asked.kind }),
    use_fieldsetoption: question.record.use_fieldsetoption,
    ...(fieldsets && { fieldset_display_options: fieldsets }),
    ...(hasFiles && { fileid: files.map((file) => file.id) }),
    ...(asked.ragNotes && { ragNotes: asked.ragNotes }),
  }
}

/** The hidden fieldsets that the chosen options bring back; nothing for a question that never does. */
export function fieldsetsOf(asked: AskedQuestion): string[] | undefined {
  if (!same(asked.question.record.use_fieldsetoption, 1)) return undefined
  return [...new Set(asked.chosen.flatMap((position) => asked.question.options[position].fieldsets))]
}

/** What the answer scores: null where an option has no score of its own. */
export function scoreOf({ question, answer, chosen }: AskedQuestion): unknown {
  const scoring = question.record.scoring
  if (scoring == null) return 0
  if (!offersChoice(question.type)) {
    return answer === '' || (Array.isArray(answer) && !answer.length) ? undefined : scoring
  }
  const options = chosen.map((position) => question.options[position])
  if (options.some((option) => option.excluded)) return 0
  if (!options.length) return null
  return options.reduce<number | null>(
    (sum, { score }) => (sum === null || score === null ? null : sum + score),
    0,
  )
}

/**
 * The question of a page as a stored report answers it; among all its groups are those of timetables below this one.
 * Nothing when the question no longer exists.
 */
export function restored(
  group: DynamicAnswerGroup,
  questions: Questions,
  all: DynamicAnswerList = [],
): AskedQuestion | undefined {
  const question = questions.get(Number(group.parentQuestioId))
  if (!question) return undefined
  const asked = new AskedQuestion(question, questions)
  const [own, ...below] = listOf(group.answer)
  if (own) give(asked, own)
  const plain = below.filter((entry) => !isOn(entry.is_array_question) && !Number(entry.index))
  giveBelow(
    asked,
    ({ id }, above) =>
      answerBelow(above, id, plain, questions, question.id) ??
      all.find(({ parentQuestioId }) => same(parentQuestioId, id))?.answer?.[0],
  )
  giveCopies(asked, copyAnswers(group), questions)
  return asked
}

/**
 * A question may stand below several others, each time with an answer of its own. One whose place isn't known, or is
 * gone, belongs wherever the question is asked now.
 */
function answerBelow<Entry extends DynamicAnswerEntry>(
  above: number,
  id: number,
  answers: Entry[],
  questions: Questions,
  top?: number,
): Entry | undefined {
  const own = answers.filter(({ question_id }) => same(question_id, id))
  const placeOf = (entry: Entry) => Number(entry.actualParentQuestionId ?? top)
  const isElsewhere = (entry: Entry) =>
    questions.get(placeOf(entry))?.options.some(({ children }) => children.includes(id))
  return own.find((entry) => placeOf(entry) === above) ?? own.find((entry) => !isElsewhere(entry))
}

type CopyAnswer = DynamicAnswerEntry & { index: number }

/** Answers in copies come beside the others from a stored report, and among them from one that was never sent. */
function copyAnswers({ answer, answer_array }: DynamicAnswerGroup): CopyAnswer[] {
  if (!answer_array)
    return listOf(answer).filter((entry): entry is CopyAnswer => isOn(entry.is_array_question))
  return listOf(answer_array).map((entry) => ({
    ...entry,
    index: Number(entry.question_array_index) || 0,
  }))
}

function giveCopies(asked: AskedQuestion, answers: CopyAnswer[], questions: Questions): void {
  const size = asked.question.copies?.questions.length
  if (!size) return
  const last = Math.max(0, ...answers.map(({ index }) => index % LEVEL))
  asked.copies = Array.from({ length: Math.ceil(last / size) }, () => asked.newCopy())
  asked.copies.forEach((copy, position) => {
    for (const member of copy) {
      const own = answers.find(
        ({ question_id, index }) =>
          same(question_id, member.question.id) && Math.ceil(index / size) === position + 1,
      )
      if (!own) continue
      give(member, own)
      giveBelow(member, ({ id }, above, depth) => {
        const level = answers.filter(({ index }) => index === own.index + depth * LEVEL)
        return answerBelow(above, id, level, questions)
      })
    }
  })
}

type Find = (question: Question, above: number, depth: number) => Partial<DynamicAnswerEntry> | undefined

function giveBelow(asked: AskedQuestion, find: Find, depth = 1): void {
  for (const child of asked.children) {
    const entry = find(child.question, asked.question.id, depth)
    if (!entry) continue
    give(child, entry)
    giveBelow(child, find, depth + 1)
  }
}

function give(asked: AskedQuestion, entry: Partial<DynamicAnswerEntry>): void {
  const { question } = asked
  const { files } = entry
  // Words that are a number may come as one.
  const answer = typeof entry.answer === 'number' ? String(entry.answer) : entry.answer
  const grid = entry.grid ?? (answer as { grid?: never } | undefined)?.grid
  if (question.type === 'grid') {
    if (grid) asked.answer = { grid }
  } else if (question.type === 'timetable') {
    listOf(answer as TimetableDay[]).forEach((day, position) => day && asked.setDay(position, day))
  } else if (takesFiles(question.type)) {
    asked.files = listOf(files).map(({ tempId, icon, url }, position) => ({
      id: tempId,
      title: (answer as string[] | undefined)?.[position] ?? '',
      dSrc: icon,
      src: url,
    }))
  } else if (offersChoice(question.type) && answer) {
    // Stored answers may still have the server's underscores.
    asked.answer =
      typeof answer === 'object' ? listOf(answer as string[]).map(apostrophes) : apostrophes(answer)
  } else {
    asked.answer = answer ?? undefined
  }
  if (asksWhen(question.type) && typeof answer === 'string' && answer) {
    const date = { ...readDate(answer), ...entry.dateAnswer }
    asked.date = picksMoment(question) ? byDevice(date) : date
    if (entry.inputType) asked.kind = Number(entry.inputType)
  }
  asked.ragNotes = entry.ragNotes ?? ''
  asked.bringChildren()
}
