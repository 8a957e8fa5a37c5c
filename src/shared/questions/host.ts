import type { MediaItem } from '@/shared/media/items'
import type { AskedQuestion } from './asked'

/** Who asks the questions: a page of the report form, a quick add, a task's form. */
export interface QuestionHost {
  /**
   * Told of each answer, with the question that got it, at any depth; for a text once the person stops typing. To show
   * what is wrong with it, set its `checked`.
   */
  answered(asked: AskedQuestion): void
  /** Keeps a file that was added to an answer, so that it can be sent. */
  addFile(asked: AskedQuestion, file: MediaItem): unknown
  removeFile(file: MediaItem): unknown
}

/** What each answer's control gets. */
export interface ControlProps {
  asked: AskedQuestion
  host: QuestionHost
  /** Id of the element that says what is asked. */
  heading: string
}
