import type { Id } from '@/core/ids'
import { Loaded } from '@/core/loaded'
import { answersSoon, network } from '@/core/network'
import { can } from '@/core/rights'
import type { SavedFilters } from '@/shared/search/filters/filters'
import { RecordForm, type RecordKind } from '@/shared/forms/recordForm/recordForm'
import type { RecordScreen } from '@/shared/records/record'
import { RegisterList, type Register } from '@/shared/records/register'
import { confirm } from '@/ui/dialogs'
import { tell, tellFailure } from '@/ui/notices'
import type { FieldId } from '../../model/configuration'
import { entryOf, nameIn, takeOut, type NamedRecords } from '../../model/namedRecords'
import type { Way } from '../../model/parts/people'
import { ReportStep, type Arrival, type Entered, type Missing, type Move, type Press } from '../contract'
import { keepPictures, photoKeysOf } from '../keepFile'
import { HalfWritten } from './halfWritten'
import { isOwnOnly } from './selectedStep'

/** Records of one kind that people find, look at and write down within a report. */
export interface Findable<Row extends object, Detail, Fields extends object, Entry extends object> {
  /** The list; its `reported` says what people are asked. */
  register: Register<Row>
  record: RecordScreen<Detail>
  form: RecordKind<Fields>
  /** Where the report has them. */
  named: NamedRecords<Entry>
  /** What the report takes of a record, and what of a form. */
  entryOfRecord: (detail: Detail) => Entry
  entryOfForm: (fields: Fields) => Entry
  /** How the form shows what the report has. */
  fieldsOf: (entry: Entry) => Fields
  /** What people are told who go on without a choice, and what Next does beside a record. */
  none: string
  nextNames: string
}

/** Filtered by nothing, also where people have places of their own. */
const anywhere: SavedFilters = { places: {} }

type View = 'list' | 'record' | 'form'

/**
 * Finding, looking at and writing down records within one page of a report. The list is the first view; "record 42",
 * "form" and "form 42" are the others. Only the report holds what was chosen. Looking at a record or correcting it
 * chooses nothing; Next and Save beside a record do, and so does writing down a new one.
 */
export abstract class FindStep<
  Row extends object,
  Detail,
  Fields extends object,
  Entry extends object,
> extends ReportStep {
  abstract readonly kind: Findable<Row, Detail, Fields, Entry>
  /** The page of those who were chosen, behind this one. */
  protected abstract readonly selected: FieldId
  /** How the writer wants to name them; from the list unless said otherwise. */
  protected abstract get way(): Way | undefined
  /** What the page before knows already, and the list looks for at first. */
  protected get sought(): string | undefined {
    return undefined
  }
  /** What other pages fill in for somebody new: it follows them until somebody changes it in the form. */
  protected get given(): Partial<Fields> {
    return {}
  }
  /** Whether no report goes out that says yes and names none. */
  protected readonly needsOne: boolean = true
  /** Back from a record or an empty form leads to the page before, and not to the list. */
  protected readonly leavesAtOnce: boolean = false

  list?: RegisterList<Row>
  /** What the list began with. */
  private listedFor = ''
  record?: Loaded<Detail>
  private readonly half = new HalfWritten<Fields>(this.keep({}))

  get view(): View {
    return (this.pane.split(' ')[0] || 'list') as View
  }

  /** Of the record that is shown or changed. */
  get shownId(): Id | undefined {
    return this.pane.split(' ')[1]
  }

  get editor(): RecordForm<Fields> | undefined {
    return this.half.editor
  }

  /** Something is typed here that neither the server nor the report has. */
  get isWriting(): boolean {
    return this.half.isWriting
  }

  get entries(): readonly Entry[] {
    return this.kind.named.of(this.form.report)
  }

  isNamed(id: Id | undefined): boolean {
    return !!entryOf(this.kind.named, this.form.report, id)
  }

  /** The list needs a network, and the right to see it. */
  get mayFind(): boolean {
    return network.online && can(this.kind.register.role)
  }

  get mayEdit(): boolean {
    return can(this.kind.register.role, 'edit')
  }

  private get beginsNew(): boolean {
    return !this.mayFind || this.way === 'Add'
  }

  override enter(arrival: Arrival): Entered {
    const isAnew = arrival !== 'opening' && arrival !== 'shown'
    const { left } = this.half
    if (isAnew) this.pane = left.pane ?? ''
    if (!this.isWriting) left.pane = undefined
    if (isAnew && !this.pane && this.isAlone) {
      const { beginsNew, form } = this
      // Whoever corrects an incident rarely looks for somebody else.
      const mayPass = beginsNew || form.report.wasSubmitted
      if (arrival === 'next' && mayPass && this.entries.length) return 'pass the page'
      if (arrival === 'back' && beginsNew) return 'pass the page'
      if (beginsNew) this.pane = 'form'
    }
    this.openFirst()
  }

  /** The view with a half-written form that follows what other pages fill in. */
  get following(): string | undefined {
    return this.half.following
  }

  /** Whether somebody has typed more here than what other pages have filled in, also before the page was closed. */
  async holdsMore(): Promise<boolean> {
    if (!this.isWriting) return false
    this.pane = this.half.left.pane!
    this.openEditor()
    return this.half.holdsMore()
  }

  /** Decides how the page begins when it is reached, unless somebody keeps what they have typed there instead. */
  async prepare(pane: string, given?: Partial<Fields>): Promise<boolean> {
    if (!this.isFree(pane) && !(await this.mayGiveUp())) return false
    if (!this.isWriting) this.half.prepare(pane, given)
    if (this.isShown) this.enter('jump')
    return true
  }

  private isFree(pane: string): boolean {
    return !this.isWriting || this.half.left.pane === pane
  }

  /** Asks before something is given up that somebody has typed for another view. */
  private async mayGiveUp(): Promise<boolean> {
    const text = `The ${this.kind.form.name} that you began to write down is not saved yet.`
    const discard = { text, yes: 'Discard', no: 'Stay here', danger: true }
    if ((await this.holdsMore()) && !(await confirm(discard))) return false
    this.half.close()
    return true
  }

  /**
   * Opens the page with the list, a record, an empty form, or the form of somebody who was written down in the report,
   * unless somebody keeps what they have typed there.
   */
  async begin(view: View, id?: Id): Promise<boolean> {
    const pane = view === 'list' ? '' : [view, id].join(' ').trim()
    if (!this.isFree(pane) && !(await this.mayGiveUp())) return false
    this.pane = pane
    this.form.show(this.field)
    return true
  }

  /** Goes on with a record that is there already, in place of the one that was begun. */
  async change(id: Id): Promise<void> {
    if (this.editor && !(await this.editor.mayGiveWay(...this.half.filledNames))) return
    this.half.close()
    this.show(`record ${id}`)
  }

  show(pane: string): void {
    this.pane = pane
    this.open()
  }

  look(row: Row): void {
    this.show(`record ${this.idOf(row)}`)
  }

  idOf(row: Row): Id {
    return row[this.kind.register.rowKey] as Id
  }

  private get isAlone(): boolean {
    return this.form.isAlone(this.field)
  }

  /** Without the list the form takes its place, until a page that shows them too has somebody to show. */
  private openFirst(): void {
    if (this.view === 'list' && !this.mayFind) {
      if (!this.isAlone && this.entries.length) return
      this.pane = 'form'
    }
    this.open()
  }

  private open(): void {
    const { view, shownId: id } = this
    if (view === 'list') this.openList()
    if (view === 'record') this.record = new Loaded((signal) => this.kind.record.load(id!, signal))
    if (view === 'form') {
      this.openEditor()
      this.half.follow(this.given, id === undefined)
    }
  }

  /** The list stays as somebody left it until what it begins with is another. */
  private openList(): void {
    const { sought } = this
    const first = sought ? anywhere : this.nearby
    const listedFor = JSON.stringify([sought, first])
    if (this.list && this.listedFor === listedFor) return
    this.list?.leave()
    this.list = new RegisterList(this.kind.register)
    this.list.words = sought ?? ''
    this.listedFor = listedFor
    void this.list.open(first)
  }

  /** Everything, wherever it is. */
  lookEverywhere(): void {
    this.list!.words = ''
    this.list!.filters.clear()
  }

  /** What the list is filtered by at first. */
  protected get nearby(): SavedFilters | undefined {
    return undefined
  }

  /** Somebody who is in this report only, and whose form is open. */
  private get writtenDown(): Entry | undefined {
    const { named } = this.kind
    const entry = this.view === 'form' ? entryOf(named, this.form.report, this.shownId) : undefined
    return entry && named.isNew(entry) ? entry : undefined
  }

  /** Somebody whom the server has from this writer, who may not change their record otherwise. */
  private get sentBefore(): (Entry & { form_key?: string }) | undefined {
    const entry: (Entry & { form_key?: string }) | undefined =
      this.view === 'form' ? entryOf(this.kind.named, this.form.report, this.shownId) : undefined
    return entry && isOwnOnly(entry, this.kind.register.role) ? entry : undefined
  }

  private openEditor(): void {
    const { half, pane, shownId, sentBefore } = this
    const entry = this.writtenDown ?? sentBefore
    const isNew = shownId === undefined
    const { form, fieldsOf } = this.kind
    // The photos of somebody who is in the report already stand there.
    const within = `${this.form.report.incidentTempId} ${this.field} ${pane}`
    half.open(pane, isNew ? this.given : {}, (left) => {
      const editor = entry
        ? new RecordForm(
            { ...form, blank: () => fieldsOf(entry), pictures: undefined },
            undefined,
            sentBefore ? { key: sentBefore.form_key, fields: {}, ...left } : left,
            within,
          )
        : new RecordForm(form, shownId, left, within)
      editor.adds = isNew
      if (!entry && isNew && left?.id !== undefined) void this.takeOver(editor)
      return editor
    })
  }

  /** The page closed after the register had somebody, and before the report named them. */
  private async takeOver(editor: RecordForm<Fields>): Promise<void> {
    await editor.record.refresh()
    if (this.editor === editor && editor.isStored) await this.store()
  }

  override get strict(): Press[] {
    return ['next']
  }

  /** What was typed and left on the way must not get lost when the report goes out. Here Next names whoever is shown. */
  override missing(): Missing {
    return this.isShown ? {} : this.unsettled
  }

  private get unsettled() {
    const isOpen = this.needsOne && !this.entries.length
    return { unsaved: this.isWriting && 'This is not saved yet.', banner: isOpen && this.kind.none }
  }

  /** A page that asks more may be the last. */
  override submit(): boolean | void {
    const { unsaved, banner } = this.unsettled
    if (unsaved || banner) return this.refuse(unsaved || banner || undefined)
  }

  /** Puts a record into the report, or takes it out, once somebody has agreed. */
  async choose(id: Id, title?: string): Promise<void> {
    const { named, register, record } = this.kind
    const { report } = this.form
    const on = this.isNamed(id)
    const { add, remove } = register.reported!
    const sure = await confirm({ title, text: on ? remove : add, yes: on ? 'Remove' : 'Add', no: 'Cancel' })
    if (!sure) return
    if (on) return takeOut(named, report, id)
    try {
      this.name(await record.load(id, this.signal))
    } catch (failure) {
      tellFailure(failure)
    }
  }

  protected name(detail: Detail): void {
    const { named, entryOfRecord } = this.kind
    nameIn(named, this.form.report, entryOfRecord(detail))
  }

  override async next(): Promise<Move> {
    const move = await this.take()
    // The report may end on a page that asks more, and ends in none of its further views.
    if (move !== false && !this.isAlone) {
      this.pane = ''
      this.openFirst()
    }
    return move
  }

  /** Puts whoever is shown or written down into the report. */
  private async take(): Promise<Move> {
    const { view, record, kind } = this
    if (view === 'form') return this.store()
    if (view === 'record' && (record?.value || !this.isNamed(this.shownId))) {
      this.name(record?.value ?? (await kind.record.load(this.shownId!, this.signal)))
    }
    return this.mayGoOn()
  }

  protected mayGoOn(): Move {
    return this.entries.length || this.form.lenient ? undefined : this.refuse(this.kind.none)
  }

  /** Whoever saves the report means the person too whose record or form is shown. */
  override async save(press: Press | 'save'): Promise<boolean | void> {
    if (press !== 'save' || this.form.leaving) return
    const detail = this.view === 'record' && this.record?.value
    if (detail) this.name(detail)
    if (this.view !== 'form' || !this.editor?.begun) return
    if ((await this.store()) !== false) this.form.show(this.selected)
    return !this.editor?.begun
  }

  /** Stores what is typed: at the server, or in the report where that can't be done. */
  private async store(): Promise<Move> {
    const { editor, shownId, writtenDown } = this
    if (editor?.record.state !== 'there') return false
    if (!editor.begun && editor.id === undefined) return this.mayGoOn()
    if (writtenDown || (editor.adds && !(await this.reachesRegister()))) {
      return this.writeDown(editor, writtenDown)
    }
    const { key } = editor
    const saved = editor.begun ? await editor.save() : (editor.id ?? shownId)
    const lacksPictures = saved === undefined && editor.lacksPictures
    const id = lacksPictures ? editor.id : saved
    if (id === undefined) return false
    const isPart = editor.adds || this.isNamed(id)
    if (lacksPictures && !isPart) return false
    if (isPart) await this.renew(id, editor, key)
    if (lacksPictures) await this.sendPicturesLater(id, editor)
    else tell(editor.adds ? editor.kind.saved.added : editor.kind.saved.changed, 'success')
    void this.list?.renew()
    this.half.close()
    // Whoever may only add records doesn't see them afterwards.
    if (!can(this.kind.register.role)) return
    this.show(`record ${id}`)
    return false
  }

  private async reachesRegister(): Promise<boolean> {
    return can(this.kind.register.role, 'add') && network.online && (await answersSoon())
  }

  /** The server has it; if it can't be asked, the report takes what was typed. */
  private async renew(id: Id, { fields, pictures }: RecordForm<Fields>, form_key: string): Promise<void> {
    const { register, named, record, entryOfRecord, entryOfForm } = this.kind
    const detail = can(register.role) && (await record.load(id, this.signal).catch(() => undefined))
    const sent = [...(pictures?.profile ?? []), ...(pictures?.items ?? [])].filter(
      (picture) => !pictures!.waiting.includes(picture as never),
    )
    const images = pictures && { images: new Set(sent).size }
    const entry = detail ? entryOfRecord(detail) : { ...entryOfForm(fields), ...images, [named.idName]: id }
    nameIn(named, this.form.report, { ...entry, ...photoKeysOf(pictures, form_key), form_key })
  }

  /** What the server didn't take with the record goes out with the report, which waits for no picture. */
  private async sendPicturesLater(id: Id, { kind, pictures }: RecordForm<Fields>): Promise<void> {
    const { named } = this.kind
    const { report } = this.form
    const kept = await keepPictures(report, pictures!)
    const entry = entryOf(named, report, id) as Entry & { fileid?: Id[] }
    nameIn(named, report, { ...entry, fileid: [...kept, ...(entry.fileid ?? [])] })
    tell(
      `The ${kind.name} is saved. Their pictures go out with the report, since the server did not take them: ${pictures!.refusal}`,
    )
  }

  private async writeDown(editor: RecordForm<Fields>, before?: Entry): Promise<Move> {
    if (!editor.check()) return false
    const { named, entryOfForm } = this.kind
    const { report } = this.form
    const entry = entryOfForm(editor.fields)
    if (before) {
      nameIn(named, report, { ...before, ...entry })
    } else {
      const fileid = editor.pictures && (await keepPictures(report, editor.pictures))
      const added = { ...entry, fileid, ...photoKeysOf(editor.pictures, editor.key), form_key: editor.key }
      // The server may have the record already, and lack its photos.
      const isThere = editor.id !== undefined
      nameIn(
        named,
        report,
        isThere ? { ...added, [named.idName]: editor.id } : named.withNewId(added, report),
      )
    }
    this.half.close()
  }

  override async back(): Promise<Move> {
    const { view, editor, shownId, writtenDown, sentBefore } = this
    if (view === 'list') return
    if (view === 'form') {
      if (editor && !(await editor.mayLeave(...this.half.filledNames))) return false
      const isKept = !!editor?.begun
      if (isKept) this.half.putAside()
      else this.half.close()
      if (writtenDown || sentBefore) this.form.show(this.selected)
      // This page shows it again as soon as somebody comes back to it.
      else if (isKept) return
      else if (shownId !== undefined) this.show(`record ${shownId}`)
      if (shownId !== undefined) return false
    }
    if (this.leavesAtOnce || !this.mayFind || (view === 'form' && this.way === 'Add')) return
    this.show('')
    return false
  }

  override leave(): void {
    this.half.leave()
    this.list?.leave()
    super.leave()
  }
}
