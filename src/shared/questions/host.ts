import type { MediaItem } from '@/shared/media/items'
import type { AskedQuestion } from './asked'

/** Who asks the questions: a page of the report form, a quick add, a task's form. */
export interface QuestionHost {
  /** The answers are those of a submitted record, in which nothing may stand that nobody entered. */
  readonly stored?: boolean
  /**
   * Told when an answer is finished, to this question or one below it: a text when the person stops typing, a colour
   * when it has its note. The answer itself is in `asked` at once. Set `checked` to show what is wrong with it.
   */
  answered(asked: AskedQuestion): void
  /** Keeps a file that was added to an answer, so that it can be sent, in place of others. */
  addFile(asked: AskedQuestion, file: MediaItem, replaced?: MediaItem[]): unknown
  removeFile(file: MediaItem): unknown
}

/** What each answer's control gets. */
export interface ControlProps {
  asked: AskedQuestion
  host: QuestionHost
  /** Id of the element that says what is asked. */
  heading: string
}
