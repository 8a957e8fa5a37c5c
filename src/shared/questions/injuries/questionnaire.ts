import { label, labelGroup } from '@/core/labels'
import { Loaded } from '@/core/loaded'
import type { Choice } from '@/shared/forms/recordForm/fields'
import { exchanged } from '@/shared/forms/aside'
import { Entry } from '@/shared/forms/entries/entry'
import {
  answersFrom,
  blankAnswers,
  NO,
  sentAnswers,
  UNSURE,
  withUnanswered,
  YES,
  type InjuryAnswers,
} from './answers'
import { regionNames, regionNumbers, type ChoiceName, type RegionNumber, type TextName } from './names'
import { injuryService, type InjurySubject } from './requests'

interface Text {
  name: TextName
  label: string
}

/** A page with one question, and what it leads to. */
interface InjuryQuestion {
  name: ChoiceName
  label: string
  canBeUnsure?: boolean
  /** Asked unless the answer is no, which empties them. */
  texts?: Text[]
  /** Asked after yes. */
  then?: { name: ChoiceName; label: string }
}

/** The first page asks where it hurts, and each of these has one of its own. */
const questions = (): InjuryQuestion[] => [
  {
    name: 'first_aid_val',
    label: label('incident', 2416, 'First aid given'),
    texts: [
      { name: 'whoadministered', label: label('incident', 2417, 'Given by') },
      { name: 'first_aid_des', label: label('incident', 2418, 'Details') },
    ],
  },
  {
    name: 'eyeinjury_val',
    label: label('incident', 2419, 'Eye injury'),
    then: { name: 'eyelost', label: label('incident', 2420, 'Loss of sight') },
  },
  {
    name: 'lossconsciousness',
    label: label('incident', 2421, 'Loss of consciousness'),
    canBeUnsure: true,
    texts: [{ name: 'lossconsciousness_des', label: label('incident', 2425, 'Reason') }],
  },
  {
    name: 'rrqresuscitation',
    label: label('incident', 2426, 'Resuscitation needed'),
    texts: [{ name: 'rrqresuscitation_admin', label: label('incident', 2417, 'Given by') }],
  },
  {
    name: 'taken_f_scene',
    label: label('incident', 2427, 'Taken from the scene'),
    canBeUnsure: true,
    texts: [{ name: 'hospital_name', label: label('incident', 2428, 'Hospital') }],
    then: { name: 'hospitalised', label: label('incident', 2429, 'Kept there for more than a day') },
  },
]

const namesOf = ({ name, texts = [], then }: InjuryQuestion): string[] => [
  ...[name, then?.name ?? []].flat(),
  ...texts.map((text) => text.name),
]

interface InjuryLabels {
  question?: Record<string, string>
  options?: Record<string, Record<string, string> | string>
}

interface QuestionnaireOptions {
  /** A stored report is being changed. */
  editing?: boolean
  /** To look at what was said. */
  readonly?: boolean
}

const HEAD = 1

/** How somebody was hurt in an incident, asked page by page. */
export class InjuryQuestionnaire extends Entry<{ answers: InjuryAnswers }> {
  page = 0
  /** The part of the body that the first page asks about. */
  region: RegionNumber = HEAD
  answers = blankAnswers()
  /** What the server had when it opened. */
  readonly stored = new Loaded((signal) => this.load(signal))
  readonly questions = questions()
  readonly about: string

  constructor(
    readonly subject: InjurySubject,
    readonly options: QuestionnaireOptions = {},
  ) {
    super()
    this.about = `injuries of ${subject.person} in ${subject.incident}`
  }

  override show(): Promise<void> {
    return this.stored.refresh()
  }

  /** Whoever closes it unsaved finds it as it was. */
  override close(): void {
    this.leave()
  }

  get written(): { answers: InjuryAnswers } {
    return { answers: this.answers }
  }
  set written({ answers }: { answers: InjuryAnswers }) {
    this.answers = answers
  }

  /** The question of the page; the first one is about the body. */
  get question(): InjuryQuestion | undefined {
    return this.questions[this.page - 1]
  }

  get isLast(): boolean {
    return this.page === this.questions.length || this.stored.empty
  }

  /** The last page on which something was answered that isn't saved. */
  private get lastPage(): number {
    const answered = Object.keys(this.unsent?.answers ?? {})
    return (
      this.questions.findLastIndex((question) => namesOf(question).some((name) => answered.includes(name))) +
      1
    )
  }

  /** What was answered to one question, and of one part of the body, by the names under which it is sent. */
  private get together(): string[][] {
    const regions = regionNumbers.map((region) => [
      regionNames[region],
      `option_des${region}`,
      `option${region}`,
    ])
    return [...this.questions.map(namesOf), ...regions]
  }

  /** What is asked about the chosen part of the body. */
  get heading(): string {
    return labelGroup<InjuryLabels>('injury')?.question?.[this.region] ?? ''
  }

  /** The places that can be named within the chosen part of the body. */
  get places(): Choice[] {
    const places = labelGroup<InjuryLabels>('injury')?.options?.[this.region]
    if (!places || typeof places === 'string') return []
    return Object.entries(places).map(([id, name]) => ({ id: Number(id), label: name }))
  }

  isHurt(region: RegionNumber): boolean {
    return this.answers.regions[region].hurt === YES
  }

  answerRegion(hurt: number): void {
    const region = this.answers.regions[this.region]
    const { places, description } = region
    const answers = [region.hurt === YES, hurt === YES] as const
    const said = exchanged(this.aside, `region ${this.region}`, answers, { places, description })
    region.hurt = hurt
    if (hurt === YES) return void Object.assign(region, said)
    region.places = []
    // What was said about the head stays on record.
    if (this.region !== HEAD) region.description = ''
  }

  answer({ name, texts = [], then }: Pick<InjuryQuestion, 'name' | 'texts' | 'then'>, value: number): void {
    const { answers } = this
    const said = Object.fromEntries(texts.map((text) => [text.name, answers[text.name]]))
    const nothing = Object.fromEntries(texts.map((text) => [text.name, '']))
    const isNo = [answers[name] === NO, value === NO] as const
    const earlier = exchanged(this.aside, name, isNo, said)
    if (then) {
      const isYes = [answers[name] === YES, value === YES] as const
      const further = exchanged(this.aside, then.name, isYes, { [then.name]: answers[then.name] })
      Object.assign(answers, { [then.name]: undefined }, further)
    }
    answers[name] = value
    Object.assign(answers, value === NO ? nothing : earlier)
    if (value !== UNSURE) return
    if (name === 'lossconsciousness') answers.eyelost ??= UNSURE
    if (name === 'taken_f_scene') answers.hospitalised = UNSURE
  }

  back(): void {
    this.page = Math.max(0, this.page - 1)
  }

  /** Shows the next page. After the last one it saves, and resolves with whether the questionnaire is done. */
  async next(): Promise<boolean> {
    if (this.busy) return false
    if (!this.isLast) {
      this.page++
      return false
    }
    if (this.options.readonly) return true
    const { subject, options } = this
    await this.submit((sent) => {
      const answers = this.asChanged(({ answers }) => sentAnswers(answers), this.together)
      return injuryService.save(subject, !!options.editing, withUnanswered(answers), sent)
    })
    return !this.refusal
  }

  /** To look at there is nothing where nobody has filled it in. */
  private async load(signal: AbortSignal): Promise<InjuryAnswers | undefined> {
    const load = async () => {
      const stored = await injuryService.stored(this.subject, signal)
      return stored && answersFrom(stored)
    }
    if (this.options.readonly) {
      const stored = await load()
      return stored && (this.answers = stored)
    }
    await this.open(async () => ({ answers: (await load()) ?? blankAnswers() }))
    if (this.resumed) this.page = this.lastPage
    return this.answers
  }
}
