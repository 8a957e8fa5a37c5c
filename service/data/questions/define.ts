import { questionTypes, type QuestionType } from '../../../src/shared/questions/questionTypes'
import { outcomeIds, typeIds, type Outcome, type Type } from '../fixed/classification'

/** What a line must look like, or which parts a date has. */
const formats = {
  telephone: '2',
  postcode: '3',
  email: '4',
  day: '5',
  digits: '6',
  clock: '12',
  dayAndTime: '13',
} as const

type Cell = string | { choices: string[] } | { write: true }

export interface Option {
  text: string
  hint?: string
  /** Further questions that it brings. */
  asks?: Question[]
  /** Hidden parts of the form that it brings. */
  shows?: number[]
  score?: number
  /** Choosing it makes the whole answer score nothing. */
  excluded?: boolean
}

export interface Question {
  id: number
  ask: string
  as: QuestionType
  hint?: string
  required?: boolean
  /** Asked for fewer types or outcomes than its part. */
  types?: Type[]
  outcomes?: Outcome[]
  /** Its answers are compared between organisations. */
  matched?: boolean
  /** Said instead of the usual text when the answer is refused. */
  refusal?: string
  format?: keyof typeof formats
  digits?: number
  options?: (string | Option)[]
  /** Questions that may be answered again and again, and how often; without others it is this one. */
  again?: { questions?: Question[]; limit: number }
  grid?: { columns: string[]; rows: Cell[][] }
}

/** A part of the form with the questions of its pages, asked for some types and, unless said otherwise, all their outcomes. */
export interface Part {
  id: number
  title: string
  types: Type[]
  outcomes?: Outcome[]
  pages: Question[][]
  /** Its questions are enough for a quick add, which asks them by this number. */
  group?: number
}

/** An outcome with the categories that offer it and the types that it offers. */
export interface OfferedOutcome {
  id: number
  categories: number[]
  types: number[]
}

/** The questions of a part as devices read them, each followed by those that it brings. */
export const questionRecords = (part: Part, outcomes: OfferedOutcome[]) =>
  part.pages
    .flat()
    .flatMap((question) => withThoseBelow(question, false, askedWhen({ ...part, ...question }, outcomes)))

function askedWhen(asked: Pick<Part, 'types' | 'outcomes' | 'group'>, outcomes: OfferedOutcome[]) {
  const types: number[] = asked.types.map((type) => typeIds[type])
  const allowed: number[] | undefined = asked.outcomes?.map((outcome) => outcomeIds[outcome])
  const concerned = outcomes
    .filter(({ id }) => allowed?.includes(id) ?? true)
    .map((outcome) => ({ ...outcome, types: outcome.types.filter((type) => types.includes(type)) }))
    .filter((outcome) => outcome.types.length)
  const categories = [...new Set(concerned.flatMap((outcome) => outcome.categories))]
  return {
    question_grp_id: asked.group ?? 0,
    questionIncidentCategory: `,${categories.join()},`,
    questionOutcomes: JSON.stringify({
      keyseq: [concerned.map(({ id }) => id)],
      ...Object.fromEntries(concerned.map((outcome) => [outcome.id, outcome.types])),
    }),
  }
}

function withThoseBelow(question: Question, isChild: boolean, where: object): QuestionRecord[] {
  const below = [
    ...optionsOf(question).flatMap(({ asks = [] }) => asks),
    ...(question.again?.questions ?? []),
  ]
  const own = { ...recordOf(question), ...where, is_child: isChild ? '1' : '0' }
  return [own, ...below.flatMap((child) => withThoseBelow(child, true, where))]
}

const optionsOf = ({ options = [] }: Question): Option[] =>
  options.map((option) => (typeof option === 'string' ? { text: option } : option))

/** Devices show an underscore as an apostrophe. */
const packed = (text: string) => text.replaceAll("'", '_')

export type QuestionRecord = ReturnType<typeof recordOf>

function recordOf(question: Question) {
  const options = optionsOf(question)
  const children = options.map(({ asks = [] }) => asks.map(({ id }) => String(id)))
  const positions = options.map((_, position) => position).filter((position) => children[position].length)
  const { again } = question
  return {
    question_id: question.id,
    question_grp_id: 0,
    is_child: '0',
    question_type: questionTypes[question.as],
    question_title: packed(question.ask),
    question_hint: question.hint ?? '',
    question_man: question.required ? 1 : '',
    validation_type: question.format ? formats[question.format] : '',
    maxchar: question.digits ?? null,
    errmessage_opt: question.refusal ?? '',
    validate_opt: null,
    pre_validate: '',
    questionoptions: JSON.stringify(options.map(({ text }) => packed(text))),
    question_options: options
      .map(({ text }, position) => [packed(text), ...children[position]].join('#'))
      .join('|'),
    option_hint: options.map(({ hint = '' }) => hint),
    childquestionsbyoption: positions.length
      ? JSON.stringify({
          keyseq: positions,
          ...Object.fromEntries(positions.map((position) => [position, children[position]])),
        })
      : '',
    scoring: question.as === 'rating' ? scoring(ratings) : options.length ? scoring(options) : null,
    use_fieldsetoption: options.some(({ shows }) => shows) ? '1' : '0',
    fieldset_display_options: JSON.stringify(options.map(({ shows = [] }) => shows)),
    allow_question_array: again ? '1' : '',
    question_array: JSON.stringify(again ? (again.questions ?? [question]).map(({ id }) => id) : []),
    add_limit: again?.limit ?? 0,
    grid: question.grid ? gridOf(question.grid) : null,
    questionIncidentCategory: '',
    questionOutcomes: '',
    checkvenue_restrict: 0,
    location_venues: '',
    checkorg_restrict: 0,
    location_organisations: '',
    location_option: 0,
    cross_match_check: question.matched ? 1 : 0,
  }
}

const ratings: Option[] = [
  { text: 'Red', score: 4 },
  { text: 'Amber', score: 2 },
  { text: 'Green', score: 0 },
]

const scoring = (options: Option[]) =>
  JSON.stringify(
    Object.fromEntries(
      options.map(({ text, score = 0, excluded = false }) => [
        packed(text),
        { value: String(score), exclude: excluded ? '1' : '0' },
      ]),
    ),
  )

function gridOf({ columns, rows }: NonNullable<Question['grid']>) {
  const cell = (content: Cell, column: number) => {
    if (typeof content === 'string') {
      return { template_column_option: column ? 1 : 0, template_column_value: content }
    }
    if ('write' in content) return { template_column_option: 2, template_column_value: '' }
    return {
      template_column_option: 3,
      template_column_value: '0',
      template_dropdown_value: content.choices.map((text, position) => ({
        id: position + 1,
        question_options: text,
        color: ['E3F4EC', 'FBE9E9', ''][position] ?? '',
      })),
    }
  }
  return {
    columns: columns.map((template_column_name) => ({ template_column_name })),
    questions: rows.flatMap((row) => row.map(cell)),
  }
}
