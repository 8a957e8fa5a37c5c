import { listOf, same } from '@/core/compare'
import type { Id } from '@/core/ids'
import { offersChoice, questionTypeOf, questionTypes, type QuestionType } from './questionTypes'

/** One configured question as the server sends it; the table "dynamicQuestion" keeps all of them. */
export interface QuestionRecord {
  question_id: Id
  question_type: Id
  question_title: string
  question_hint?: string | null
  question_man?: Id | null
  validate_opt?: Id | null
  validation_type?: string | null
  errmessage_opt?: string | null
  maxchar?: Id | null
  /** JSON: the option texts. */
  questionoptions?: string | null
  option_hint?: string[] | null
  /** JSON: by option position the ids of the questions it brings, and `keyseq`; empty without any. */
  childquestionsbyoption?: string | null
  is_child?: Id
  allow_question_array?: Id | null
  add_limit?: Id | null
  /** JSON: the ids of the questions that make one copy. */
  question_array?: string | null
  grid?: Grid | null
  /** JSON by option text for questions with options; any value for others. */
  scoring?: unknown
  use_fieldsetoption?: Id
  /** JSON: for each option the fieldsets that it brings back. */
  fieldset_display_options?: string | null
  sort_order?: number
  question_grp_id?: Id
  pre_validate?: string | null
  /** Ids between commas, with a comma before the first and after the last, as in the lists below. */
  questionIncidentCategory?: string
  /** JSON: by outcome its types, and `keyseq`, whose first element lists the outcomes. */
  questionOutcomes?: string
  checkorg_restrict?: Id | null
  location_organisations?: string | null
  checkvenue_restrict?: Id | null
  location_venues?: string | null
  [member: string]: unknown
}

/** A cell says by `template_column_option` what it is: 0 question text, 1 answer text, 2 free text, 3 a choice. */
export interface GridCell {
  template_column_option: Id
  template_column_value: string
  template_dropdown_value?: { id: Id; question_options: string; color: string }[]
}

export interface Grid {
  columns: { template_column_name: string }[]
  /** The cells, row by row. */
  questions: GridCell[]
}

export interface Option {
  text: string
  hint: string
  /** The questions that choosing it brings, in the server's order. */
  children: number[]
  /** The hidden fieldsets that choosing it brings back. */
  fieldsets: string[]
  score: number | null
  /** Choosing it makes the whole answer score nothing. */
  excluded: boolean
}

/** A question as we work with it: its packed texts are opened once, when the questions are read. */
export interface Question {
  id: number
  /** Nothing for one that isn't supported. */
  type?: QuestionType
  title: string
  hint: string
  /** Never one that nobody could answer, as where there is nothing to choose. */
  mandatory: boolean
  /** A timetable that is marked as one to be filled in. */
  timetableAsked: boolean
  /** `validation_type`: what a text has to look like, or which parts a date has. */
  format: string
  /** The organisation's own words for a refused answer. */
  message: string
  /** How many digits a number may have; 0 for any. */
  maxDigits: number
  options: Option[]
  isChild: boolean
  /** A group of questions that may be added again and again. */
  copies?: { questions: number[]; limit: number }
  grid?: Grid
  /** `pre_validate`: shown only while this condition holds. */
  condition: string
  group?: Id
  categories: string[]
  /** By outcome the types for which it is asked. */
  types: Map<string, string[]>
  /** The organisations or venues it is limited to; nothing when it is asked everywhere. */
  organisations?: string[]
  venues?: string[]
  record: QuestionRecord
}

/** All questions of the organisation, by id and in the server's order. */
export type Questions = ReadonlyMap<number, Question>

/** The options of every question that wants a red, amber or green answer. */
export const ragOptions = [
  { name: 'Red', color: '#B72018', value: '1' },
  { name: 'Amber', color: '#FE7E13', value: '2' },
  { name: 'Green', color: '#85c42d', value: '3' },
]

/** Frozen, because many screens share them and none of them has to be watched for changes. */
export function readQuestions(records: QuestionRecord[]): Questions {
  const questions = new Map(records.map((record) => [Number(record.question_id), readQuestion(record)]))
  const places = new Map([...questions.keys()].map((id, place) => [id, place]))
  const known = (ids: number[]) =>
    ids.filter((id) => places.has(id)).sort((a, b) => places.get(a)! - places.get(b)!)
  for (const question of questions.values()) {
    for (const option of question.options) option.children = known(option.children)
    if (question.copies) question.copies.questions = known(question.copies.questions)
    Object.freeze(question)
  }
  return Object.freeze(questions)
}

function readQuestion(record: QuestionRecord): Question {
  const outcomes = parsed<Record<string, Id[]>>(record.questionOutcomes, {})
  const named = listOf(outcomes.keyseq?.[0] as unknown as Id[] | undefined)
  const copied = parsed<Id[]>(record.question_array, []).map(Number)
  const type = questionTypeOf(record.question_type)
  const options = readOptions(record)
  return {
    id: Number(record.question_id),
    type,
    title: apostrophes(record.question_title ?? ''),
    hint: record.question_hint ?? '',
    mandatory: same(record.question_man, 1) && canBeAnswered(type, options, record.grid),
    timetableAsked: same(record.validate_opt, 1),
    format: String(record.validation_type ?? ''),
    message: record.errmessage_opt ?? '',
    maxDigits: (same(record.validation_type, 6) && Number(record.maxchar)) || 0,
    options,
    isChild: same(record.is_child, 1),
    copies: same(record.allow_question_array, 1)
      ? { questions: copied, limit: Number(record.add_limit) || 0 }
      : undefined,
    grid: record.grid ?? undefined,
    condition: record.pre_validate ?? '',
    group: record.question_grp_id,
    categories: listed(record.questionIncidentCategory),
    types: new Map(named.map((outcome) => [String(outcome), listOf(outcomes[outcome]).map(String)])),
    organisations: same(record.checkorg_restrict, 1) ? limits(record.location_organisations) : undefined,
    venues: same(record.checkvenue_restrict, 1) ? limits(record.location_venues) : undefined,
    record,
  }
}

function canBeAnswered(
  type: QuestionType | undefined,
  options: Option[],
  grid: Grid | null | undefined,
): boolean {
  if (offersChoice(type)) return options.length > 0
  // The first two kinds of cells only say something.
  if (type === 'grid') return !!grid?.questions.some((cell) => Number(cell.template_column_option) > 1)
  return !!type
}

function readOptions(record: QuestionRecord): Option[] {
  const rated = same(record.question_type, questionTypes.rating)
  const texts = rated ? ragOptions.map(({ name }) => name) : parsed<string[]>(record.questionoptions, [])
  const children = parsed<Record<string, Id[]>>(record.childquestionsbyoption, {})
  const fieldsets = same(record.use_fieldsetoption, 1)
    ? parsed<Id[][]>(record.fieldset_display_options, [])
    : []
  const scores = parsed<Record<string, { value: Id; exclude: Id }>>(record.scoring, {})
  const scoreOf = Object.fromEntries(
    Object.entries(scores).map(([text, score]) => [apostrophes(text), score]),
  )
  return texts.map(apostrophes).map((text, position) => {
    const score = parseInt(String(scoreOf[text]?.value), 10)
    return {
      text,
      hint: record.option_hint?.[position] ?? '',
      children: listOf(children[position]).map(Number),
      fieldsets: listOf(fieldsets[position]).map(String),
      score: Number.isNaN(score) ? null : score,
      excluded: same(scoreOf[text]?.exclude, 1),
    }
  })
}

/** The server writes an apostrophe as an underscore. */
export function apostrophes(text: string): string {
  return String(text).replaceAll('_', "'")
}

/** The ids of a text such as ",5,17,". */
export function listed(text: string | null | undefined): string[] {
  return String(text ?? '')
    .split(',')
    .filter((id) => id !== '')
}

function limits(text: string | null | undefined): string[] | undefined {
  const ids = listed(text)
  return ids.length ? ids : undefined
}

/** What a packed text holds; the given value for an empty or broken one. A record numbered from 0 comes as a list. */
function parsed<T extends object>(text: unknown, empty: T): T {
  try {
    const value = typeof text === 'string' ? JSON.parse(text) : text
    if (!value || typeof value !== 'object') return empty
    return Array.isArray(empty) ? (listOf(value) as T) : value
  } catch {
    return empty
  }
}
