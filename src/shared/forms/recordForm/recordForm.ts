import { getUniqueId, type Id } from '@/core/ids'
import { offlineText } from '@/core/labels'
import { Loaded } from '@/core/loaded'
import type { ModuleRole } from '@/core/modules'
import { hostReachable } from '@/core/network'
import { can } from '@/core/rights'
import { keepForLater, keepInterrupted, takeInterrupted } from '@/shared/forms/interrupted/interrupted'
import type { PictureKind } from '@/shared/media/recordPictures/kinds'
import {
  RecordPictures,
  type LinkedImage,
  type PickedPictures,
} from '@/shared/media/recordPictures/recordPictures'
import { forgetKept, recordName, renewKept } from '@/shared/records/kept'
import { Form } from '@/shared/forms/form'
import { confirm } from '@/ui/dialogs'
import { problemsOf, type Problems, type Sections } from './fields'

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
  titles: { add: string; edit: string }
  /** What people are told once everything is stored. */
  saved: { added: string; changed: string }
  /** It may depend on what was entered. */
  sections: (entered: Fields) => Sections<Fields>
  /** What is wrong beyond the fields' own rules. */
  check?: (entered: Fields) => Problems
  /** Brings what the fields' choices offer, before the form shows. */
  prepare?: () => Promise<unknown>
  /** What a new one begins with. */
  blank: () => Fields
  load?: (id: Id, signal: AbortSignal) => Promise<Stored<Fields>>
  /** Resolves with the id that the server gave it. However often it comes, one key makes one record. */
  insert: (entered: Fields, key: string) => Promise<Id>
  update?: (id: Id, entered: Fields) => Promise<unknown>
  pictures?: PictureKind
}

/** What is kept of a form that isn't saved. */
export interface Written<Fields> {
  /** The server got it before the page closed. */
  id?: Id
  key?: string
  /** Those that were changed. */
  fields: Partial<Fields>
  pictures?: PickedPictures
}

/** A record while it is added or changed: a copy, which nobody else sees before the server has it. */
export class RecordForm<Fields extends object> extends Form {
  fields: Fields
  pictures?: RecordPictures
  /** Whether the form began without a record. */
  adds: boolean
  /** It shows what somebody was interrupted in, maybe long ago and about somebody else. */
  resumed = false
  readonly record = new Loaded((signal) => this.open(signal))
  /** By this the server knows a new record again when its answer got lost. */
  key = newKey()
  /** The fields as the server has them; nothing before the form is there. */
  private known?: Fields
  private endKeeping?: () => void
  /** The name under which the device keeps what somebody was interrupted in. */
  private what = ''

  constructor(
    readonly kind: RecordKind<Fields>,
    /** The record's id, once the server has it. */
    public id?: Id,
    /** How somebody left it earlier. */
    private earlier?: Written<Fields>,
    /** What a form belongs to that stands within another: what was interrupted there comes back nowhere else. */
    private readonly within?: string,
  ) {
    super()
    this.fields = kind.blank()
    this.adds = id === undefined
  }

  get title(): string {
    return this.adds ? this.kind.titles.add : this.kind.titles.edit
  }

  get sections(): Sections<Fields> {
    const sections = this.kind.sections(this.fields)
    return sections.includes('pictures') ? sections : [...sections, 'pictures']
  }

  /** Whether leaving would lose something. */
  get begun(): boolean {
    return !!this.changed.length || !!this.pictures?.waiting.length
  }

  /** The names of the fields that the server has otherwise. */
  private get changed(): (keyof Fields)[] {
    const { known, fields } = this
    if (!known) return []
    const text = (value: unknown) => JSON.stringify(value ?? '')
    const names = Object.keys({ ...known, ...fields }) as (keyof Fields)[]
    return names.filter((name) => text(fields[name]) !== text(known[name]))
  }

  /** Goes on with a record that is there already, in place of the one that was begun. */
  async change(id: Id): Promise<void> {
    this.id = id
    this.adds = false
    this.forgive()
    await this.record.refresh()
  }

  private async open(signal: AbortSignal): Promise<true> {
    const { kind, id } = this
    const prepared = kind.prepare?.()
    const stored = id === undefined ? { fields: kind.blank() } : await kind.load!(id, signal)
    await prepared
    this.take(stored)
    await this.goOn(signal)
    return true
  }

  private take({ fields, images }: Stored<Fields>): void {
    const { pictures } = this.kind
    this.fields = fields
    this.known = copyOf(fields)
    this.pictures = pictures && new RecordPictures(pictures, this.id, images)
  }

  /** What somebody was interrupted in stands there again when they next open the same form. */
  private async goOn(signal: AbortSignal): Promise<void> {
    const { within } = this
    const what = (this.what = ['form', this.kind.name, this.id, within && 'within'].join(' '))
    const interrupted = await takeInterrupted<Written<Fields> & { within?: string }>(what)
    // What a form belongs to keeps what was written there, until somebody gives it up.
    const isWanted = !within || !!this.earlier
    this.resumed = !!interrupted && interrupted.within === within && isWanted
    const written = this.resumed ? interrupted : this.earlier
    if (written) {
      await this.goOnWith(written, signal).catch((failure) => {
        void keepForLater(what, { ...written, within })
        throw failure
      })
    }
    this.endKeeping?.()
    this.endKeeping = this.until(
      keepInterrupted(what, () => (this.begun ? { ...this.written, within } : undefined)),
    )
  }

  private async goOnWith({ id, key, fields, pictures }: Written<Fields>, signal: AbortSignal): Promise<void> {
    const { kind } = this
    this.key = key ?? this.key
    if (id !== undefined && this.id === undefined) {
      // The server has it already: an empty form would take away all that stands there.
      const stored = can(kind.role) && (await kind.load?.(id, signal))
      this.id = id
      if (stored) this.take(stored)
    }
    this.fields = { ...this.fields, ...fields }
    this.pictures?.add(pictures)
  }

  /** Gives up what somebody was interrupted in. */
  async startAnew(): Promise<void> {
    if (this.adds) this.id = undefined
    this.key = newKey()
    this.earlier = undefined
    this.forgive()
    await this.record.refresh()
  }

  get written(): Written<Fields> {
    const fields = Object.fromEntries(this.changed.map((name) => [name, this.fields[name]]))
    return { id: this.id, key: this.key, fields: fields as Partial<Fields>, pictures: this.pictures?.picked }
  }

  /** Whether nothing is missing or wrong; the form says what is. */
  check(): boolean {
    this.forgive()
    this.wrong = { ...problemsOf(this.sections, this.fields), ...this.kind.check?.(this.fields) }
    const isRight = !Object.keys(this.wrong).length
    if (!isRight) {
      this.failure = 'Insufficient Information: Please check the error messages displayed on the screen.'
    }
    return isRight
  }

  /** Stores everything. Resolves with the record's id once the server has the record and all of its pictures. */
  async save(): Promise<Id | undefined> {
    if (this.busy || !this.check()) return undefined
    await this.send(() => this.store())
    if (!this.failure && !this.offline) return this.id
    // Whoever has gone on meanwhile finds it when they next open the form.
    if (this.signal.aborted) await keepForLater(this.what, { ...this.written, within: this.within })
    return undefined
  }

  private async store(): Promise<void> {
    if (!(await hostReachable())) {
      this.offline = offlineText()
      return
    }
    const sent = copyOf(this.fields)
    if (this.id === undefined) {
      this.id = (await this.kind.insert(sent, this.key)) || undefined
      if (this.id === undefined) {
        this.failure = `The server gave the ${this.kind.name} no number. Please look for it in the list before you save it again.`
        return
      }
    } else if (this.changed.length) {
      await this.kind.update!(this.id, sent)
    }
    this.known = sent
    this.resumed = false
    const failed = (await this.pictures?.send(this.id)) ?? []
    renewKept(this.kind.role)
    forgetKept(recordName(this.kind.role, this.id))
    if (failed.length) {
      this.failure = `The ${this.kind.name} is saved, but without ${failed.join(', ')}. Please try again.`
    }
  }

  /** Asks before anything is lost, other than what stands in the fields named. */
  async mayLeave(...but: (keyof Fields)[]): Promise<boolean> {
    const isLost = this.changed.some((name) => !but.includes(name)) || !!this.pictures?.waiting.length
    if (!isLost && !this.busy) return true
    const unsaved = this.changed.length
      ? 'What you entered has not been saved.'
      : 'Pictures have not been sent yet.'
    const text = this.busy ? 'This is still being saved.' : unsaved
    return confirm({ text, yes: this.busy ? 'Leave' : 'Discard', no: 'Stay here', danger: true })
  }
}

const newKey = () => String(getUniqueId())

const copyOf = <Fields>(fields: Fields) => JSON.parse(JSON.stringify(fields)) as Fields
