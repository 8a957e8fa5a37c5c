import { reactive } from 'vue'
import { same } from '@/core/compare'
import type { Id } from '@/core/ids'
import type { VenueRecord } from '@/shared/directory/venueRecord'
import { isHeldHere } from '@/shared/media/items'
import type { DynamicAnswerList } from '@/shared/questions/answers'
import { AskedQuestion } from '@/shared/questions/asked'
import { problemOf, shownQuestions } from '@/shared/questions/check'
import type { QuestionHost } from '@/shared/questions/host'
import { kept, revived, type KeptQuestion } from '@/shared/questions/kept'
import type { QuestionRecord } from '@/shared/questions/question'
import { answersTo } from './answers'
import { questionsAt } from './questions'

export interface AnswerFile {
  id: Id
  content: File
  question: number
}

/** What somebody entered, once it is complete. */
export interface Entered {
  venue: VenueRecord
  answers: DynamicAnswerList
  files: AnswerFile[]
  /** Nothing when nobody wrote one. */
  comment?: string
}

/** A quick add as far as somebody got with it, as plain data. */
export interface Begun {
  venue?: VenueRecord
  comment?: string
  questions: KeptQuestion[]
}

/** The questions of a quick add while somebody answers them, and where it happened. */
export class QuickAddForm implements QuestionHost {
  asked: AskedQuestion[] = []
  comment?: string
  venue?: VenueRecord
  private set: QuestionRecord[] = []

  constructor() {
    return reactive(this) as this
  }

  /** Asks these questions, from the beginning. */
  getData(set: QuestionRecord[]): void {
    this.set = set
    this.ask()
  }

  /** Asks what is asked at the venue, with the answers given so far. */
  private ask(answers: KeptQuestion[] = []): void {
    const questions = questionsAt(this.venue?.id, this.set)
    const earlier = answers.flatMap((one) => revived(one, questions) ?? [])
    this.asked = [...questions.values()]
      .filter(({ isChild }) => !isChild)
      .map(
        (question) =>
          earlier.find((asked) => asked.question.id === question.id) ??
          new AskedQuestion(question, questions),
      )
    for (const asked of this.asked) asked.show()
  }

  get begun(): Begun {
    return { venue: this.venue, comment: this.comment, questions: this.asked.map(kept) }
  }

  /** Goes on where somebody was. */
  resume({ venue, comment, questions }: Begun): void {
    Object.assign(this, { venue, comment })
    this.ask(questions)
  }

  /** Another venue begins anew. The first one takes only answers to questions that aren't asked there. */
  chooseVenue(venue?: VenueRecord): void {
    const before = this.venue
    if (same(venue?.id, before?.id)) return
    this.venue = venue
    const all = questionsAt(undefined, this.set).size
    if (before) this.ask()
    else if (questionsAt(venue?.id, this.set).size < all) this.ask(this.begun.questions)
  }

  answered(asked: AskedQuestion): void {
    asked.checked = true
  }

  // Files stay in their answers until everything is sent.
  addFile(): void {}
  removeFile(): void {}

  private get shown(): AskedQuestion[] {
    return this.asked.flatMap((asked) => [...shownQuestions(asked)])
  }

  get answers(): DynamicAnswerList {
    return this.asked.flatMap(answersTo)
  }

  /** The name of the first field that has to be filled in or corrected. */
  get missing(): string | undefined {
    if (!this.venue) return 'location'
    const asked = this.shown.find(problemOf)
    return asked && `question-${asked.key}`
  }

  /**
   * Everything, if it is complete; otherwise each question says what is wrong with its answer. A comment written for
   * another outcome stays in its box, and is no part of it while the box isn't shown.
   */
  finish(isCommentShown = true): Entered | undefined {
    for (const asked of this.shown) asked.checked = true
    if (this.missing) return undefined
    const files = this.shown.flatMap(({ question, files }) =>
      files.filter(isHeldHere).map(({ id, src }) => ({ id, content: src, question: question.id })),
    )
    return {
      venue: this.venue!,
      answers: this.answers,
      files,
      comment: isCommentShown ? this.comment : undefined,
    }
  }
}
