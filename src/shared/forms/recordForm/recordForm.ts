import type { Id } from '@/core/ids'
import { Loaded } from '@/core/loaded'
import type { ModuleRole } from '@/core/modules'
import { inTime } from '@/core/patience'
import { can } from '@/core/rights'
import { Entry, type Sent } from '@/shared/forms/entries/entry'
import { lackOf, type FileToSend } from '@/shared/forms/entries/files'
import type { PictureKind } from '@/shared/media/recordPictures/kinds'
import {
  fileToSend,
  RecordPictures,
  type LinkedImage,
  type PickedPictures,
} from '@/shared/media/recordPictures/recordPictures'
import { forgetKept, recordName, renewKept } from '@/shared/records/kept'
import { confirmLeaving, forLater, unsavedText } from '@/ui/dialogs'
import type { Problems } from '@/shared/forms/form'
import { problemsOf, type NameOf, type Sections } from './fields'

/** A record as its form edits it. */
export interface Stored<Fields> {
  fields: Fields
  images?: LinkedImage[]
}

/** What a feature says about its records, so that they can be added and changed. */
export interface RecordKind<Fields extends object> {
  /** The module whose lists and records these are. */
  role: ModuleRole
  /** The number under which these records open, where it isn't their module's: "257w". */
  module?: Id
  /** What one is called in a sentence: "vehicle". */
  name: string
  /** Tells new ones apart that are begun in several places, such as "incident 42". */
  place?: string
  titles: { add: string; edit: string }
  /** What saves it, where that isn't "Save". */
  saveLabel?: string
  /** What people are told once everything is stored. */
  saved: { added: string; changed: string }
  /** It may depend on what was entered, and on whether it becomes a new record. */
  sections: (entered: Fields, isNew?: boolean) => Sections<NameOf<Fields>>
  /** What is wrong beyond the fields' own rules. */
  check?: (entered: Fields) => Problems
  /** Brings what the fields' choices offer, before the form shows. */
  prepare?: () => Promise<unknown>
  /** What a new one begins with. */
  blank: () => Fields
  load?: (id: Id, signal: AbortSignal) => Promise<Stored<Fields>>
  /** Resolves with the id that the server gave it. However often it comes, one key makes one record. */
  insert?: (entered: Fields, sent: Sent) => Promise<Id>
  /** `before` is what the form began with: others may have changed the rest since. */
  update?: (id: Id, entered: Fields, sent: Sent, before: Fields) => Promise<unknown>
  pictures?: PictureKind
  /** What its pictures are called, and what adds one, where the organisation has words for that. */
  pictureTexts?: { title: string; add: string }
}

/** What somebody writes in a form of a record. */
export interface Written<Fields> {
  /** These go with what another page keeps. */
  id?: Id
  key?: string
  fields: Partial<Fields>
  pictures?: PickedPictures
}

/** A record while it is added or changed: a copy, which nobody else sees before the server has it. */
export class RecordForm<Fields extends object> extends Entry<Written<Fields>> {
  fields: Fields
  pictures?: RecordPictures
  /** Whether the form began without a record. */
  adds: boolean
  readonly record = new Loaded((signal) => this.load(signal))
  readonly about: string
  /** What `fillIn` was told, for when what was left here has been found. */
  private filled?: [before: Partial<Fields>, now: Partial<Fields>]

  constructor(
    readonly kind: RecordKind<Fields>,
    /** The record that the form began with. */
    private readonly first?: Id,
    /** How somebody left it earlier. */
    private earlier?: Written<Fields>,
    /** What a form belongs to that stands within another: what was interrupted there comes back nowhere else. */
    private readonly within?: string,
  ) {
    super()
    this.id = first
    this.fields = kind.blank()
    this.adds = first === undefined
    // What stands within a report goes on there, whatever has arrived.
    this.asksForSent = within === undefined
    this.about = ['form', kind.name, first, within ?? kind.place].join(' ')
  }

  get title(): string {
    const isNew = this.isOther ? this.first === undefined : this.adds && !this.corrects
    return isNew ? this.kind.titles.add : this.kind.titles.edit
  }

  get sections(): Sections<NameOf<Fields>> {
    const sections = this.kind.sections(this.fields, this.adds)
    return sections.includes('pictures') ? sections : [...sections, 'pictures']
  }

  /** The names of the fields that the server has otherwise. */
  private get changed(): (keyof Fields)[] {
    return Object.keys(this.unsent?.fields ?? {}) as (keyof Fields)[]
  }

  /** Fields that another page fills in say what that says now, until somebody changes them here. */
  fillIn(before: Partial<Fields>, now: Partial<Fields>): void {
    this.filled = [before, now]
    const names = Object.keys(now) as (keyof Fields)[]
    for (const fields of [this.known?.fields ?? {}, this.fields] as Partial<Fields>[]) {
      const followed = names.filter((name) => JSON.stringify(fields[name]) === JSON.stringify(before[name]))
      for (const name of followed) fields[name] = now[name]
    }
  }

  /** The server has all, pictures apart. */
  get isStored(): boolean {
    return this.id !== undefined && !this.changed.length
  }

  /** The server has all but some of the pictures. */
  get lacksPictures(): boolean {
    return this.isStored && !!this.pictures?.waiting.length
  }

  get written(): Written<Fields> {
    const { fields, pictures } = this
    const picked = pictures?.picked
    return { fields, pictures: picked && (picked.profile || picked.others.length) ? picked : undefined }
  }
  set written({ fields, pictures }: Written<Fields>) {
    this.fields = fields as Fields
    if (this.pictures) this.pictures.picked = pictures ?? { others: [] }
  }

  /** Goes on with a record that is there already, in place of the one that was begun. */
  async change(id: Id): Promise<void> {
    await this.discard()
    this.id = id
    this.adds = false
    this.forgive()
    await this.record.refresh()
  }

  override show(): Promise<void> {
    return this.record.refresh()
  }

  private async load(asked: AbortSignal): Promise<true> {
    const { kind, first, within } = this
    await this.open(async (left) => {
      const { earlier, signal } = this
      // Whoever changes a record sees the pictures that they added before.
      if (first !== undefined && this.sendsRest) await inTime(this.sendsRest)
      const prepared = kind.prepare?.()
      const change = left?.change as Partial<Written<Fields>> | undefined
      // What is new is there as it was left, whatever the register has of it.
      const isNew = first === undefined && !!left && !left.lists
      const id = isNew ? undefined : (left?.id ?? change?.id ?? this.id ?? earlier?.id)
      // Builds before this one kept only a part of it, and the page that it belongs to has all.
      if (id === undefined && change && earlier?.key === left!.key) change.fields = { ...earlier.fields }
      const mayLoad = first !== undefined || can(kind.role)
      const stored: Stored<Fields> =
        id === undefined || !mayLoad ? { fields: kind.blank() } : await kind.load!(id, signal)
      await prepared
      // Whoever asked again writes in what came first.
      asked.throwIfAborted()
      this.id = id
      this.changesStored = id !== undefined
      if (!within) this.adds = (id ?? left?.id) === undefined
      this.pictures = kind.pictures && new RecordPictures(kind.pictures, id, stored.images)
      return { fields: stored.fields }
    })
    // What a form belongs to keeps what was written there, until somebody gives it up.
    if (within && this.resumed && this.earlier?.key !== this.key) await this.discard()
    if (this.earlier && !this.resumed) {
      const { id = this.id, key = this.key, fields, pictures } = this.earlier
      Object.assign(this, { id, key })
      this.written = { fields: { ...this.fields, ...fields }, pictures }
    }
    if (this.filled) this.fillIn(...this.filled)
    return true
  }

  /** Gives up what somebody was interrupted in. */
  override async startAnew(): Promise<void> {
    this.earlier = undefined
    this.beginAgain()
    const giving = this.discard()
    this.forgive()
    // Nothing can be saved from now on before the new one is there.
    await Promise.all([giving, this.record.refresh()])
  }

  override async discard(): Promise<void> {
    if (this.begun) this.beginAgain()
    await super.discard()
  }

  /** What is written next isn't written over the last. */
  private beginAgain(): void {
    this.id = this.first
    if (this.first !== undefined) return
    this.changesStored = false
    this.accept({ fields: this.kind.blank() })
  }

  protected override readonly incomplete =
    'Insufficient Information: Please check the error messages displayed on the screen.'

  protected override get problems(): Problems {
    const { changed, known, fields } = this
    // What was stored otherwise holds nobody up who didn't touch it.
    const before = this.adds ? {} : this.problemsOf(known!.fields as Fields)
    const isNew = ([name]: [string, string?]) => !before[name] || changed.includes(name as keyof Fields)
    return Object.fromEntries(Object.entries(this.problemsOf(fields)).filter(isNew))
  }

  private problemsOf(fields: Fields): Problems {
    return { ...problemsOf(this.kind.sections(fields), fields), ...this.kind.check?.(fields) }
  }

  /** Stores everything. Resolves with the record's id once the server has the record and all of its pictures. */
  async save(): Promise<Id | undefined> {
    if (this.busy || !this.check()) return undefined
    return this.submit((sent) => this.store(sent))
  }

  protected override renew(): void {
    renewKept(this.kind.role)
    if (this.id !== undefined) forgetKept(recordName(this.kind.role, this.id))
  }

  protected override add(): void {
    super.add()
    this.beginAgain()
    this.adds = this.first === undefined
  }
  protected override dropArrived(parts: string[]): void {
    this.pictures?.drop(parts)
  }
  protected override filesOf({ pictures }: Partial<Written<Fields>>, made?: Id | null): FileToSend[] {
    const record = this.id ?? made
    const { profile, others = [] } = pictures ?? {}
    return [profile ?? [], others]
      .flat()
      .map((picture) => fileToSend(this.kind.pictures!, record!, picture, picture === profile))
  }

  private async store(sent: Sent): Promise<Id | undefined> {
    const fields = copyOf(this.fields)
    if (this.id === undefined || !this.kind.update) {
      this.id = (await this.kind.insert!(fields, sent)) || undefined
      if (this.id === undefined) {
        this.failure = `The server gave the ${this.kind.name} no number. Please look for it in the list before you save it again.`
        return undefined
      }
    } else if (this.changed.length) {
      await this.kind.update(this.id, fields, sent, this.known!.fields as Fields)
    }
    this.acceptBut({ fields })
    const { pictures, within } = this
    if (!pictures) return this.id
    await pictures.send(this.id, sent)
    // A report takes along what the server doesn't.
    const refusals = within ? [] : pictures.dropRefused()
    const missing = pictures.waiting.map(({ title }) => title)
    // Nobody can try again on a page that they have left.
    const further = this.signal.aborted
      ? 'They go out by themselves.'
      : `${pictures.refusal} Please try again.`
    this.failure = lackOf(this.kind.name, missing, refusals, further)
    return this.id
  }

  /** Whether leaving loses something, other than what stands in the fields named. */
  loses(...but: (keyof Fields)[]): boolean {
    return this.changed.some((name) => !but.includes(name)) || !!this.pictures?.waiting.length
  }

  /** Asks before anything is lost, other than what stands in the fields named. What is kept is still `begun`. */
  async mayLeave(...but: (keyof Fields)[]): Promise<boolean> {
    return this.mayGo(but, true)
  }

  /** The same before something else takes its place in this form. */
  async mayGiveWay(...but: (keyof Fields)[]): Promise<boolean> {
    return this.mayGo(but, false)
  }

  private async mayGo(but: (keyof Fields)[], mayKeep: boolean): Promise<boolean> {
    const { busy } = this
    if (busy || this.loses(...but)) {
      const unsaved = this.changed.length ? unsavedText(this) : 'Pictures have not been sent yet.'
      const answer = await confirmLeaving(
        busy
          ? { text: 'This is still being saved.', yes: 'Leave' }
          : mayKeep
            ? forLater(unsaved)
            : { text: unsaved },
      )
      if (answer !== 'discard') return !!answer
    }
    if (!this.busy) await this.discard()
    return true
  }
}

const copyOf = <Fields>(fields: Fields) => JSON.parse(JSON.stringify(fields)) as Fields
