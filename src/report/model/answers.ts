import { reactive } from 'vue'
import { fieldsetsOf, groupOf, restored } from '@/shared/questions/answerList'
import type { DynamicAnswerGroup, DynamicAnswerList } from '@/shared/questions/answers'
import { AskedQuestion } from '@/shared/questions/asked'
import { shownQuestions } from '@/shared/questions/check'
import { kept, revived, type KeptQuestion } from '@/shared/questions/kept'
import type { Id, Questions } from '@/shared/questions/question'
import { countQuestion, type Count } from '../rules/counts'
import { cached } from './cached'
import { packed } from './packed'

/** What a question and all below it mean for the rest of the form. */
interface Effect {
  count: Count
  /** The hidden fieldsets that the answers bring back. */
  fieldsets: string[]
}

/** The answers to the questions that stand on the form's pages, each with all that it brought. */
export class Answers {
  private asked: Record<number, AskedQuestion> = {}
  /** Kept for each question, so that an answer costs the form the same however many questions it has. */
  private effects: Record<number, () => Effect> = {}
  private packs: Record<number, () => string> = {}
  /** What a stored report brought goes back, also where its question is no longer asked or no longer exists. */
  private stored: Record<number, number | undefined> = {}
  private unknown: DynamicAnswerGroup[] = []

  constructor(private readonly questions: Questions) {}

  /** The question of a page, asked from now on. */
  ask(id: number): AskedQuestion | undefined {
    const question = this.questions.get(id)
    if (question && !this.asked[id]) this.keep(new AskedQuestion(question, this.questions))
    return this.asked[id]
  }

  find(id: number): AskedQuestion | undefined {
    return this.asked[id]
  }

  /** Nothing while the question was never asked. */
  effect(id: number): Effect | undefined {
    return this.effects[id]?.()
  }

  private keep(raw: AskedQuestion): void {
    const asked = reactive(raw) as AskedQuestion
    const { question } = asked
    this.asked[question.id] = asked
    this.effects[question.id] = cached(() => ({
      count: countQuestion(question, asked),
      fieldsets: [...shownQuestions(asked)].flatMap((shown) => fieldsetsOf(shown) ?? []),
    }))
    this.packs[question.id] = cached(() => packed(kept(asked)))
  }

  clear(): void {
    this.asked = {}
    this.effects = {}
    this.packs = {}
    this.stored = {}
    this.unknown = []
  }

  restore(list: DynamicAnswerList): void {
    this.clear()
    for (const group of list) {
      const asked = restored(group, this.questions)
      if (asked) {
        this.keep(asked)
        this.stored[asked.question.id] = group.fieldSortIndex
      } else {
        this.unknown.push(group)
      }
    }
  }

  /** Whether somebody has answered anything. Dates and times answer themselves. */
  get given(): boolean {
    return Object.values(this.asked).some((asked) =>
      [...shownQuestions(asked)].some(
        ({ answered, question }) => answered && ![11, 12].includes(question.type),
      ),
    )
  }

  /** All that was answered, also what is hidden at present, as the JSON of a `KeptQuestion` each. */
  get packed(): string[] {
    return Object.values(this.packs).map((pack) => pack())
  }

  revive(list: KeptQuestion[]): void {
    for (const one of list) {
      const asked = revived(one, this.questions)
      if (asked) this.keep(asked)
    }
  }

  /** The answers as they are sent, given the questions on the form's pages with their places. */
  list(places: Record<number, number>): DynamicAnswerList {
    return Object.entries({ ...this.stored, ...places })
      .map(([id, place]) => this.asked[Number(id)] && groupOf(this.asked[Number(id)]!, place))
      .filter((group) => group !== undefined)
      .concat(this.unknown)
      .sort((a, b) => (a.fieldSortIndex ?? 0) - (b.fieldSortIndex ?? 0))
  }

  /** The files of all answers, also of those that the report hides at present: they may be shown again. */
  get fileIds(): Id[] {
    return Object.values(this.asked)
      .flatMap((asked) => [...shownQuestions(asked)])
      .flatMap(({ files }) => files.map((file) => file.id))
  }
}
