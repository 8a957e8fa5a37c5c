import { reactive } from 'vue'
import type { Id } from '@/core/ids'
import { fieldsetsOf, groupsOf, isBelowAnother, restored } from '@/shared/questions/answerList'
import type { DynamicAnswerGroup, DynamicAnswerList } from '@/shared/questions/answers'
import { AskedQuestion } from '@/shared/questions/asked'
import { shownQuestions } from '@/shared/questions/check'
import { kept, revived, type KeptQuestion } from '@/shared/questions/kept'
import type { Questions } from '@/shared/questions/question'
import { asksWhen } from '@/shared/questions/questionTypes'
import { countQuestion, type Count } from '../rules/counts'
import { cached } from './cached'
import { joinedFiles } from './changes'
import { packed } from '@/shared/device/outbox/packed'

/** What a question and all below it mean for the rest of the form. */
interface Effect {
  count: Count
  /** The hidden fieldsets that the answers bring back. */
  fieldsets: string[]
}

/** What follows from an answer is kept beside it, so that one costs the same however many questions there are. */
interface Entry {
  asked: AskedQuestion
  effect: () => Effect
  pack: () => string
  /** What is sent of it; empty without an answer. */
  text: () => string
}

/** The questions on the form's pages with their places, and those that were there before. */
interface Questioned {
  places: Record<number, number>
  gone: ReadonlySet<number>
}

/** The answers to the questions that stand on the form's pages, each with all that it brought. */
export class Answers {
  private entries: Record<number, Entry | undefined> = {}
  /** What a stored report brought goes back, also where its question is no longer asked or no longer exists. */
  private stored: Record<number, number | undefined> = {}
  private unknown: DynamicAnswerGroup[] = []

  constructor(private readonly questions: Questions) {}

  /** The question of a page, asked from now on. */
  ask(id: number): AskedQuestion | undefined {
    const question = this.questions.get(id)
    if (question && !this.entries[id]) this.keep(new AskedQuestion(question, this.questions))
    return this.find(id)
  }

  find(id: number): AskedQuestion | undefined {
    return this.entries[id]?.asked
  }

  /** Nothing while the question was never asked. */
  effect(id: number): Effect | undefined {
    return this.entries[id]?.effect()
  }

  private keep(raw: AskedQuestion): void {
    const asked = reactive(raw) as AskedQuestion
    const { question } = asked
    this.entries[question.id] = {
      asked,
      effect: cached(() => ({
        count: countQuestion(question, asked),
        fieldsets: [...shownQuestions(asked)].flatMap((shown) => fieldsetsOf(shown) ?? []),
      })),
      pack: cached(() => packed(kept(asked))),
      text: cached(() => JSON.stringify(groupsOf(asked)).slice(1, -1)),
    }
  }

  private get all(): Entry[] {
    return Object.values(this.entries) as Entry[]
  }

  clear(): void {
    this.entries = {}
    this.stored = {}
    this.unknown = []
  }

  restore(list: DynamicAnswerList): void {
    this.clear()
    for (const group of list) {
      if (isBelowAnother(group, this.questions)) continue
      const asked = restored(group, this.questions, list)
      if (asked) {
        this.keep(asked)
        this.stored[asked.question.id] = group.fieldSortIndex
      } else {
        this.unknown.push(group)
      }
    }
  }

  /** All that were asked, also those that the report hides at present: they may be shown again. */
  private get questionsAsked(): AskedQuestion[] {
    return this.all.flatMap(({ asked }) => [...shownQuestions(asked)])
  }

  /** Whether somebody has answered anything. Dates and times answer themselves. */
  get given(): boolean {
    return this.questionsAsked.some(({ answered, question }) => answered && !asksWhen(question.type))
  }

  /** All that was answered, also what is hidden at present, as the JSON of a `KeptQuestion` each. */
  get packed(): string[] {
    return this.all.map(({ pack }) => pack())
  }

  /** Takes over all of the list, or only what differs in it from `before`. */
  revive(list: KeptQuestion[], before?: KeptQuestion[]): void {
    if (!before) this.entries = {}
    for (const { id } of before ?? []) if (!list.some((one) => one.id === id)) delete this.entries[id]
    for (const one of list) {
      const known = before?.find(({ id }) => id === one.id)
      if (known && JSON.stringify(one) === JSON.stringify(known)) continue
      const asked = revived(one, this.questions)
      const there = this.find(one.id)
      // One that was only looked at changes no answer.
      if (!asked || (there && !known && !asked.answered)) continue
      asked.files = joinedFiles(asked.files, known?.files, there?.files)
      this.keep(asked)
    }
  }

  /** What is sent of these questions, to compare it with what was sent before. */
  textOf(ids: number[]): string {
    return ids.map((id) => this.entries[id]?.text()).join()
  }

  /** The questions whose answers are sent, with their places. */
  private sent({ places, gone }: Questioned) {
    return Object.entries({ ...this.stored, ...places }).flatMap(([id, place]) => {
      const entry = gone.has(Number(id)) ? undefined : this.entries[Number(id)]
      return entry ? [{ entry, place }] : []
    })
  }

  /** Those that are sent, as `packed` has them. */
  packedOf(questioned: Questioned): string[] {
    return this.sent(questioned).map(({ entry }) => entry.pack())
  }

  /** The answers as they are sent. */
  list(questioned: Questioned): DynamicAnswerList {
    return this.sent(questioned)
      .flatMap(({ entry, place }) => groupsOf(entry.asked, place))
      .concat(this.unknown)
      .sort((a, b) => (a.fieldSortIndex ?? 0) - (b.fieldSortIndex ?? 0))
  }

  get fileIds(): Id[] {
    return this.questionsAsked.flatMap(({ files }) => files.map((file) => file.id))
  }

  /** The files of these questions and of all that they brought. */
  fileIdsOf(ids: number[]): Id[] {
    const asked = ids.flatMap((id) => this.find(id) ?? [])
    return asked.flatMap((one) => [...shownQuestions(one)]).flatMap(({ files }) => files.map(({ id }) => id))
  }
}
