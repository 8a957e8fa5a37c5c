import type { AskedQuestion } from './asked'

/** Where a question stands: on a page by itself, under an answer, or in a copy of a group. */
export type Role = 'parent' | 'child' | 'member'

/** What is wrong with an answer. The texts may be empty: then only the mark at the question shows it. */
export interface Problem {
  text: string
  /** Beside the note of a red, amber or green answer. */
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
  /** Shown for a question of a page when the organisation has no text of its own. */
  text: string
  /** Shown in every role. */
  everywhere?: boolean
  /** Whether a text that was typed and deleted again passes. */
  emptyPasses: boolean
  always: boolean
}

const postcode =
  /^(gir 0aa|([a-z]\d{1,2}|[a-z][a-hj-y]\d{1,2}|[a-z]\d[a-z]|[a-z][a-hj-y]\d[a-z]?)\s?\d[a-z]{2})$/i
const email =
  /^(?:[^<>()[\]\\.,;:@"\s]+(?:\.[^<>()[\]\\.,;:@"\s]+)*|"[^"]+")@(?:\[\d{1,3}(?:\.\d{1,3}){3}\]|(?:[a-z\d-]+\.)+[a-z]{2,})$/i

/** What a text must look like, by `validation_type`; a code that is not here asks for nothing. */
export const ValidationTypeTable: Record<string, Format | undefined> = {
  2: {
    fits: /^0\d{9,10}$/,
    memberFits: /^\W*(?:\d\W*){11}$/,
    text: 'Enter Valid Phone Number.',
    emptyPasses: true,
    always: false,
  },
  3: { fits: postcode, text: 'Enter Valid UK Postcode.', emptyPasses: true, always: false },
  4: { fits: email, text: 'Enter Valid Email.', emptyPasses: true, always: false },
  6: { fits: /^\d+$/, text: 'Enter Numbers Only.', everywhere: true, emptyPasses: true, always: true },
  9: { fits: postcode, text: 'Enter Valid Postcodes.', emptyPasses: false, always: true },
  12: { fits: /^([01]\d|2[0-3]):[0-5]\d$/, text: 'Enter Valid Time.', emptyPasses: false, always: true },
}

/** What is wrong with this one answer, leaving aside the questions below it. */
export function problemOf(asked: AskedQuestion): Problem | undefined {
  const { question, role, answered } = asked
  const format = question.type === 1 ? ValidationTypeTable[question.format] : undefined
  const missing = question.mandatory && !answered && question.type !== 13
  if (format && typeof asked.answer === 'string' && !fits(format, asked, asked.answer)) {
    const own = role === 'parent' || format.everywhere ? format.text : ''
    const unanswered = missing && role === 'member' ? 'Please Select.' : ''
    return {
      text: question.message || own || unanswered,
      format: true,
      always: format.always || role === 'child',
    }
  }
  if (missing) {
    const unanswered = role === 'member' ? 'Please Select.' : ''
    // A deleted text has nothing else to say why it is refused.
    const deleted = format && asked.answer === '' ? format.text : ''
    return { text: question.message || unanswered || deleted, format: false, always: false }
  }
  if (question.type === 16 && answered && !asked.ragNotes) {
    return { text: '', note: 'Please Enter Note.', format: false, always: true }
  }
  return undefined
}

function fits(format: Format, { question, role }: AskedQuestion, text: string): boolean {
  const member = role === 'member'
  if (text === '') return format.emptyPasses || (member && !question.mandatory)
  const tooLong =
    question.format === '6' && !member && question.maxDigits > 0 && text.length > question.maxDigits
  return !tooLong && ((member && format.memberFits) || format.fits).test(text)
}

/** This question and all that are shown below it, in reading order. */
export function* shownQuestions(asked: AskedQuestion): Generator<AskedQuestion> {
  yield asked
  for (const below of [...asked.children, ...asked.copies.flat()]) yield* shownQuestions(below)
}

const tidied: Record<string, (text: string) => string> = {
  2: (text) => text.replace(/\D/g, ''),
  3: (text) => text.replace(/[^a-z\d ]/gi, '').toUpperCase(),
  4: (text) => text.replace(/\s/g, '').toLowerCase(),
}

/** A typed text without the characters that its format never has. */
export function tidy(format: string, text: string): string {
  return tidied[format]?.(text) ?? text
}
