import { present } from '@/core/clock'
import { isOpen } from '@/shared/questions/grid/gridQuestion'
import type { MediaItem } from '@/shared/media/items'
import type { AnswerValue, DateParts, TimetableDay } from './answers'
import { taken, tidy, type Role } from './check'
import { byServer, dateText, partsOf, picksMoment } from './dates'
import type { Grid, Question, Questions } from './question'
import { asksWhen, offersChoice, questionTypes, takesFiles, type QuestionType } from './questionTypes'

/** Answers that the server knows as those to questions of another type, or of none. */
const kinds: Partial<Record<QuestionType, number>> = {
  longList: questionTypes.dropDown,
  moment: questionTypes.time,
  photo: questionTypes.file,
  signature: questionTypes.text,
  rating: questionTypes.one,
  grid: undefined,
}

const days = ['Monday', 'Tuesday', 'Wednesday', 'Thursday', 'Friday', 'Saturday', 'Sunday']

let created = 0

/**
 * A question that somebody is asked, with the answer so far, the questions that this answer brought, and the copies
 * that were added of its group. What an answer no longer brings is gone, with its answers.
 */
export class AskedQuestion {
  /** Nothing until somebody answers; an answer that was taken back is empty. */
  answer?: AnswerValue
  date?: DateParts
  /** The note that a red, amber or green answer needs. */
  ragNotes = ''
  files: MediaItem[] = []
  children: AskedQuestion[] = []
  copies: AskedQuestion[][] = []
  /** Names it among others in a view. */
  readonly key = ++created
  /** Whether what is wrong with the answer is shown. */
  checked = false
  /** See `inputType` of an answer. */
  kind?: number
  /** Somebody is typing the answer. */
  private typing = false

  constructor(
    readonly question: Question,
    private readonly questions: Questions,
    readonly role: Role = 'parent',
    /** Position of the option that brought it. */
    public option?: number,
  ) {
    const { type } = question
    this.kind = type && type in kinds ? kinds[type] : Number(question.record.question_type)
    if (type === 'timetable') this.answer = days.map(emptyDay)
  }

  get answered(): boolean {
    const { answer } = this
    const { type } = this.question
    if (takesFiles(type)) return this.files.length > 0
    if (type === 'timetable') return (answer as TimetableDay[]).some(isFilled)
    if (type === 'grid') {
      const grid = (answer as { grid: Grid } | undefined)?.grid
      return !!grid && !grid.questions.some(isOpen)
    }
    if (typeof answer === 'string') return !!answer.trim()
    return Array.isArray(answer) && answer.length > 0
  }

  /** Positions of the chosen options, the one chosen last at the end. */
  get chosen(): number[] {
    const texts = Array.isArray(this.answer) ? (this.answer as string[]) : [this.answer]
    return texts
      .map((text) => this.question.options.findIndex((option) => option.text === text))
      .filter((position) => position >= 0)
  }

  /** Choices of a stored answer that are no longer on offer. They stay until somebody takes them back. */
  get outdated(): string[] {
    const { type, options } = this.question
    if (!offersChoice(type) || !this.answer) return []
    return ([this.answer].flat() as string[]).filter(
      (text) => !options.some((option) => option.text === text),
    )
  }

  takeBack(text: string): void {
    const others = ([this.answer].flat() as string[]).filter((other) => other !== text)
    this.answer = others.length ? others : undefined
  }

  /** What the organisation says about the option chosen last. */
  get optionHint(): string {
    return this.question.options[this.chosen.at(-1) ?? -1]?.hint ?? ''
  }

  /** A date or time is answered with the present one as soon as it is shown. */
  show(now = present()): void {
    if (asksWhen(this.question.type) && this.answer === undefined) this.setDate(partsOf(now))
    for (const below of [...this.children, ...this.copies.flat()]) below.show(now)
  }

  write(text: string): void {
    this.answer = taken(this.question, text)
    this.typing = true
  }

  /** Puts a typed text right, now that nobody types on: before that it would change under their hands. */
  finish(): void {
    if (this.typing) this.answer = tidy(this.question, this.answer as string)
    this.typing = false
  }

  /** Takes an option; of several that may hold together, one that is taken already is put back. */
  choose(position: number): void {
    const { text } = this.question.options[position]
    if (this.question.type === 'several') {
      const taken = (this.answer as string[] | undefined) ?? []
      this.answer = taken.includes(text) ? taken.filter((other) => other !== text) : [...taken, text]
      if (!this.answer.length) this.answer = undefined
    } else if (this.answer === text) {
      return
    } else {
      this.answer = text
    }
    const there = this.children
    this.bringChildren()
    for (const child of this.children) if (!there.includes(child)) child.show()
  }

  /** Makes exactly these the chosen options. */
  chooseOnly(positions: readonly number[]): void {
    if (this.question.type !== 'several') {
      if (positions.length) this.choose(positions[0])
      else this.clear()
      return
    }
    const before = this.chosen
    for (const position of [...before, ...positions]) {
      if (before.includes(position) !== positions.includes(position)) this.choose(position)
    }
  }

  /** Takes the choice of a drop-down back. */
  clear(): void {
    this.answer = ''
    this.children = []
  }

  /** An emptied day takes the answer back. What a stored text lacks besides is taken from the present moment. */
  setDate(parts: Partial<DateParts>): void {
    if (parts.dt === '') {
      this.date = undefined
      this.answer = ''
      return
    }
    const { dt, hrSelect, minSelect } = { ...this.date, ...parts }
    const now = partsOf(present())
    this.date = {
      dt: dt || now.dt,
      hrSelect: hrSelect || now.hrSelect,
      minSelect: minSelect || now.minSelect,
    }
    const kind = this.question.type === 'moment' && parts.dt === undefined ? 12 : 11
    this.kind = kind
    this.answer = dateText(this.role, kind, this.sentDate!)
  }

  /** The date as it is sent: a moment by the server's clock, and a day as it is. */
  get sentDate(): DateParts | undefined {
    return this.date && picksMoment(this.question) ? byServer(this.date) : this.date
  }

  setDay(day: number, change: Partial<TimetableDay>): void {
    Object.assign((this.answer as TimetableDay[])[day], change)
  }

  setGrid(grid: Grid): void {
    this.answer = { grid }
  }

  /** Whether its group may be added once more. Copies have no copies, though they may be of the question itself. */
  get takesCopy(): boolean {
    const { copies } = this.question
    return this.role === 'parent' && !!copies?.questions.length && this.copies.length < copies.limit
  }

  addCopy(): void {
    if (!this.takesCopy) return
    this.copies.push(this.newCopy())
    for (const member of this.copies.at(-1)!) member.show()
  }

  removeCopy(copy: AskedQuestion[]): void {
    this.copies = this.copies.filter((other) => other !== copy)
  }

  newCopy(): AskedQuestion[] {
    return this.question.copies!.questions.map(
      (id) => new AskedQuestion(this.questions.get(id)!, this.questions, 'member'),
    )
  }

  /**
   * Brings the questions of all chosen options. Those that were there keep their answers; of several options that may
   * hold together, each may bring the same one.
   */
  bringChildren(): void {
    const several = this.question.type === 'several'
    const brought = new Map<number, number>()
    for (const option of [...this.chosen].sort((a, b) => a - b)) {
      for (const id of this.question.options[option].children) if (!brought.has(id)) brought.set(id, option)
    }
    this.children = [...brought].map(([id, option]) => {
      const there = this.children.find(
        (child) => child.question.id === id && (several || child.option === option),
      )
      if (!there) return new AskedQuestion(this.questions.get(id)!, this.questions, 'child', option)
      there.option = option
      return there
    })
  }
}

function emptyDay(day: string): TimetableDay {
  return { day, startH: '', startM: '', endH: '', endM: '', how: '' }
}

function isFilled({ startH, startM, endH, endM, how }: TimetableDay): boolean {
  return [startH, startM, endH, endM, how].some(Boolean)
}
