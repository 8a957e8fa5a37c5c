import { reactive } from 'vue'
import { same } from '@/core/compare'
import type { Id } from '@/core/ids'
import type { VenueRecord } from '@/shared/directory/venueRecord'
import type { Aside } from '@/shared/forms/aside'
import { isHeldHere } from '@/shared/media/items'
import type { DynamicAnswerList } from '@/shared/questions/answers'
import { AskedQuestion } from '@/shared/questions/asked'
import { problemOf, shownQuestions } from '@/shared/questions/check'
import type { QuestionHost } from '@/shared/questions/host'
import { kept, type KeptQuestion } from '@/shared/questions/kept'
import type { QuestionRecord } from '@/shared/questions/question'
import { answersTo } from './answers'
import { answerAgain, givenIn, withEarlier, type Given } from './given'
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
  /** What was asked when an answer was last finished, by the way to each question. */
  private before: string[] = []

  constructor(private readonly keeper: { aside: Aside } = { aside: {} }) {
    return reactive(this) as this
  }

  /** Asks these questions. */
  getData(set: QuestionRecord[]): void {
    this.change(() => (this.set = set))
  }

  /** What is still asked after a change keeps its answer, and so does what is asked again. */
  private change(work: () => unknown): void {
    const { aside } = this.keeper
    const given = (aside.answers = withEarlier(givenIn(this.begun.questions), aside.answers))
    work()
    this.ask(given)
  }

  /** Asks what is asked at the venue. */
  private ask(given: Given): void {
    const questions = questionsAt(this.venue?.id, this.set)
    this.asked = [...questions.values()]
      .filter(({ isChild }) => !isChild)
      .map((question) => new AskedQuestion(question, questions))
    for (const asked of this.asked) {
      answerAgain(asked, given)
      asked.show()
    }
    this.before = Object.keys(givenIn(this.begun.questions))
  }

  /** What an answer brings again has the answers that it had. */
  private bringBack(just: AskedQuestion): void {
    const { aside } = this.keeper
    const earlier = aside.answers
    const given = givenIn(this.begun.questions)
    const back = Object.keys(given).filter((place) => !this.before.includes(place) && earlier?.[place])
    const answers = {
      ...withEarlier(given, earlier),
      ...Object.fromEntries(back.map((place) => [place, earlier![place]])),
    }
    aside.answers = answers
    if (back.length) for (const asked of this.asked) answerAgain(asked, answers, just)
    this.before = Object.keys(givenIn(this.begun.questions))
  }

  get begun(): Begun {
    return { venue: this.venue, comment: this.comment, questions: this.asked.map(kept) }
  }

  /** Goes on where somebody was. */
  resume({ venue, comment, questions }: Begun): void {
    Object.assign(this, { venue, comment })
    this.ask(givenIn(questions))
  }

  /** Another venue may ask other questions. Where it doesn't, nobody who is answering one is disturbed. */
  chooseVenue(venue?: VenueRecord): void {
    if (same(venue?.id, this.venue?.id)) return
    const asked = (at?: VenueRecord) => [...questionsAt(at?.id, this.set).keys()].join()
    if (asked(venue) === asked(this.venue)) this.venue = venue
    else this.change(() => (this.venue = venue))
  }

  answered(asked: AskedQuestion): void {
    asked.checked = true
    this.bringBack(asked)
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
