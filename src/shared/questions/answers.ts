import type { Id } from '@/core/ids'
import type { Grid } from './question'

/** One day of a weekly timetable; hours and minutes have two digits and are empty until chosen. */
export interface TimetableDay {
  day: string
  startH: string
  startM: string
  endH: string
  endM: string
  how: string
}

/** A date as it is picked: DD-MM-YYYY, and hour and minute in two digits. */
export interface DateParts {
  dt: string
  hrSelect: string
  minSelect: string
}

export type AnswerValue = string | string[] | TimetableDay[] | { grid: Grid }

/** A file that the server already has for an answer. */
export interface StoredFile {
  tempId: Id
  icon?: string
  url?: string
}

/** One answer as it is sent; names and odd spellings are the server's. */
export interface DynamicAnswerEntry {
  question_id: number
  answer: AnswerValue
  isOptionSelected: boolean
  /** Position of the option chosen last, "-1" where there is none. */
  selectedValue: Id
  score?: unknown
  dateAnswer?: DateParts
  /** Position of the option that brought this question. */
  parentIndex?: number
  inputType?: number
  /** 0 for the question of the page; in copies the number of the question, plus 10000 for each level below it. */
  index?: number
  use_fieldsetoption?: Id
  fieldset_display_options?: unknown
  /** The question that brought this one, unless it is the question of the page. */
  actualParentQuestionId?: number
  is_array_question?: boolean
  fileid?: Id[]
  /** Note of a red, amber or green answer. */
  ragNotes?: string
  files?: StoredFile[]
  grid?: Grid
}

/** The answers of one question of a page, its own first. */
export interface DynamicAnswerGroup {
  parentQuestioId: number
  sort_order?: number
  fieldSortIndex?: number
  allow_question_array?: Id | null
  answer: DynamicAnswerEntry[]
  /** Only in stored reports: the answers in copies. */
  answer_array?: StoredCopyAnswer[]
}

interface StoredCopyAnswer extends DynamicAnswerEntry {
  question_array_index?: Id | null
}

export type DynamicAnswerList = DynamicAnswerGroup[]
