import { EMAIL } from '@/core/contacts'
import { readTime } from '@/core/dates'
import { label } from '@/core/labels'
import { digits } from '@/ui/cleaning'
import type { AskedQuestion } from './asked'
import type { Question } from './question'

/** Where a question stands: on a page by itself, under an answer, or in a copy of a group. */
export type Role = 'parent' | 'child' | 'member'

/** What is wrong with an answer. */
export interface Problem {
  /** What stands at the question. */
  text?: string
  /** What stands at the note of a red, amber or green answer. */
  note?: string
  /** Whether it is a text of the wrong form, rather than a missing answer. */
  format: boolean
  /** Whether it is announced above the form even where people may go on without valid answers. */
  always: boolean
}

interface Format {
  fits: RegExp
  /** What a copy asks for instead. */
  memberFits?: RegExp
  /** Takes out of a text what it never has, while somebody types. */
  takes?: (text: string) => string
  /** Puts a text right that is finished. */
  tidy?: (text: string) => string
  /** Said when the organisation has no text of its own. */
  text: string
  always: boolean
}

const postcode =
  /^(gir 0aa|([a-z]\d{1,2}|[a-z][a-hj-y]\d{1,2}|[a-z]\d[a-z]|[a-z][a-hj-y]\d[a-z]?)\s?\d[a-z]{2})$/i

/** What a line of text must look like, by `validation_type`; a code that is not here asks for nothing. */
export const ValidationTypeTable: Record<string, Format | undefined> = {
  2: {
    fits: /^0\d{9,10}$/,
    memberFits: /^\W*(?:\d\W*){11}$/,
    takes: digits,
    text: 'Enter Valid Phone Number.',
    always: false,
  },
  3: {
    fits: postcode,
    takes: (text) => text.replace(/[^a-z\d ]/gi, '').toUpperCase(),
    text: 'Enter Valid UK Postcode.',
    always: false,
  },
  4: {
    fits: EMAIL,
    takes: (text) => text.replace(/\s/g, '').toLowerCase(),
    text: 'Enter Valid Email.',
    always: false,
  },
  6: { fits: /^\d+$/, text: 'Enter Numbers Only.', always: true },
  9: { fits: postcode, text: 'Enter Valid Postcodes.', always: true },
  12: {
    fits: /^([01]\d|2[0-3]):[0-5]\d$/,
    tidy: (text) => readTime(text) ?? text,
    text: 'Enter Valid Time.',
    always: true,
  },
}

const formatOf = ({ type, format }: Question) => (type === 'line' ? ValidationTypeTable[format] : undefined)

/** A text as it is typed, without the characters that its format never has. */
export function taken(question: Question, text: string): string {
  return formatOf(question)?.takes?.(text) ?? text
}

/** A text that nobody types on any more, as its format has it. */
export function tidy(question: Question, text: string): string {
  return formatOf(question)?.tidy?.(text.trim()) ?? text.trim()
}

/** What is wrong with this one answer, leaving aside the questions below it. */
export function problemOf(asked: AskedQuestion): Problem | undefined {
  const { question, role, answer, answered } = asked
  const format = typeof answer === 'string' ? formatOf(question) : undefined
  const misfits = !!format && !fits(format, asked, tidy(question, answer as string))
  const missing = question.mandatory && !answered && question.type !== 'timetable'
  if (misfits || missing) {
    const unanswered = missing && role === 'member' ? 'Please Select.' : format?.text
    return {
      text: question.message || unanswered || label('app_common', 3708, 'Please answer the question above'),
      format: misfits,
      always: misfits && (format.always || role === 'child'),
    }
  }
  if (question.type === 'rating' && answered && !asked.ragNotes) {
    return { note: 'Please Enter Note.', format: false, always: true }
  }
  return undefined
}

function fits(format: Format, { question, role }: AskedQuestion, text: string): boolean {
  if (text === '') return true
  const member = role === 'member'
  const tooLong = !member && question.maxDigits > 0 && text.length > question.maxDigits
  return !tooLong && ((member && format.memberFits) || format.fits).test(text)
}

/** This question and all that are shown below it, in reading order. */
export function* shownQuestions(asked: AskedQuestion): Generator<AskedQuestion> {
  yield asked
  for (const below of [...asked.children, ...asked.copies.flat()]) yield* shownQuestions(below)
}
