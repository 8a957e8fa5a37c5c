import type { Id } from '@/core/ids'
import { Loaded } from '@/core/loaded'
import { network } from '@/core/network'
import { can } from '@/core/rights'
import type { SavedFilters } from '@/shared/search/filters/filters'
import type { RecordForm, RecordKind } from '@/shared/forms/recordForm/recordForm'
import type { RecordScreen } from '@/shared/records/record'
import { RegisterList, type Register } from '@/shared/records/register'
import { confirm } from '@/ui/dialogs'
import { tellFailure } from '@/ui/notices'
import type { FieldId } from '../../model/configuration'
import { entryOf, nameIn, takeOut, type NamedRecords } from '../../model/namedRecords'
import type { Way } from '../../model/parts/people'
import { ReportStep, type Arrival, type Entered, type Missing, type Move, type Press } from '../contract'
import { forget, OpenForm, type HalfWritten } from './openForm'
import { paneOf, shownIn, type View } from './pane'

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

/**
 * Finding, looking at and writing down records within one page of a report. Only the report holds what was chosen.
 * Looking at a record or correcting it chooses nothing; Next and Save beside a record do, and so does writing down a new
 * one.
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
  private openForm?: OpenForm<Row, Detail, Fields, Entry>
  private readonly half = this.keep<HalfWritten<Fields>>({})

  get view(): View {
    return shownIn(this.pane).view
  }

  /** Of the record that is shown or changed. */
  get shownId(): Id | undefined {
    return shownIn(this.pane).id
  }

  get editor(): RecordForm<Fields> | undefined {
    return this.openForm?.editor
  }

  /** Something is typed here that neither the server nor the report has. */
  get isWriting(): boolean {
    return !!this.half.written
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
    const { half } = this
    if (isAnew) this.pane = half.pane ?? paneOf('list')
    if (!this.isWriting) half.pane = undefined
    if (isAnew && this.view === 'list' && this.isAlone) {
      const { beginsNew, form } = this
      // Whoever corrects an incident rarely looks for somebody else.
      const mayPass = beginsNew || form.report.wasSubmitted
      if (arrival === 'next' && mayPass && this.entries.length) return 'pass the page'
      if (arrival === 'back' && beginsNew) return 'pass the page'
      if (beginsNew) this.pane = paneOf('form')
    }
    this.openFirst()
  }

  /** The half-written form that follows what other pages fill in. */
  get following(): { id?: Id } | undefined {
    const { pane, written, given = {} } = this.half
    if (!pane || !written) return undefined
    const { id } = shownIn(pane)
    return id === undefined || Object.keys(given).length ? { id } : undefined
  }

  /** Whether somebody has typed more here than what other pages have filled in, also before the page was closed. */
  async holdsMore(): Promise<boolean> {
    if (!this.isWriting) return false
    this.pane = this.half.pane!
    return this.formShown().holdsMore()
  }

  /** Decides how the page begins when it is reached, unless somebody keeps what they have typed there instead. */
  async prepare(view: View, id?: Id, given?: Partial<Fields>): Promise<boolean> {
    if (!this.isFree(view, id) && !(await this.mayGiveUp())) return false
    if (!this.isWriting) {
      this.closeForm()
      Object.assign(this.half, { pane: paneOf(view, id), written: given && { fields: given }, given })
    }
    if (this.isShown) this.enter('jump')
    return true
  }

  private isFree(view: View, id?: Id): boolean {
    return !this.isWriting || this.half.pane === paneOf(view, id)
  }

  /** Asks before something is given up that somebody has typed for another view. */
  private async mayGiveUp(): Promise<boolean> {
    const text = `The ${this.kind.form.name} that you began to write down is not saved yet.`
    const discard = { text, yes: 'Discard', no: 'Stay here', danger: true }
    if ((await this.holdsMore()) && !(await confirm(discard))) return false
    this.closeForm()
    return true
  }

  /**
   * Opens the page with the list, a record, an empty form, or the form of somebody who was written down in the report,
   * unless somebody keeps what they have typed there.
   */
  async begin(view: View, id?: Id): Promise<boolean> {
    if (!this.isFree(view, id) && !(await this.mayGiveUp())) return false
    this.pane = paneOf(view, id)
    this.form.show(this.field)
    return true
  }

  /** Closes the form that corrects somebody who is no longer in the report. */
  giveUp(id: Id): void {
    const pane = paneOf('form', id)
    if ([this.half.pane, this.openForm?.pane].includes(pane)) this.closeForm()
    if (!this.isShown || this.pane !== pane) return
    this.pane = paneOf('list')
    this.openFirst()
  }

  /** Goes on with a record that is there already, in place of the one that was begun. */
  async change(id: Id): Promise<void> {
    const { openForm } = this
    if (openForm && !(await openForm.editor.mayGiveWay(...openForm.filledNames))) return
    this.closeForm()
    this.show('record', id)
  }

  show(view: View, id?: Id): void {
    this.pane = paneOf(view, id)
    this.open()
  }

  look(row: Row): void {
    this.show('record', this.idOf(row))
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
      this.pane = paneOf('form')
    }
    this.open()
  }

  private open(): void {
    const { view, shownId: id } = this
    if (view === 'list') this.openList()
    if (view === 'record') this.record = new Loaded((signal) => this.kind.record.load(id!, signal))
    if (view === 'form') this.formShown().follow(this.given)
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

  /** The form that the page shows: the one that is open, or a new one, which goes on with what was left there. */
  private formShown(): OpenForm<Row, Detail, Fields, Entry> {
    const { openForm, shownId } = this
    if (openForm?.pane === this.pane) return openForm
    this.putFormAside()
    const form = (this.openForm = new OpenForm(this, shownId, this.half))
    if (form.lacksEntry) void this.takeOver(form.editor)
    return form
  }

  private async takeOver(editor: RecordForm<Fields>): Promise<void> {
    await editor.record.refresh()
    if (this.editor === editor && editor.isStored) await this.store()
  }

  private closeForm(): void {
    this.putFormAside()
    forget(this.half)
  }

  /** The next form of the same view goes on with what was typed. */
  private putFormAside(): void {
    this.openForm?.leave()
    this.openForm = undefined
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
    const { named, register } = this.kind
    const { report } = this.form
    const on = this.isNamed(id)
    const { add, remove } = register.reported!
    const sure = await confirm({ title, text: on ? remove : add, yes: on ? 'Remove' : 'Add', no: 'Cancel' })
    if (!sure) return
    if (on) return takeOut(named, report, id)
    try {
      this.name(await this.load(id))
    } catch (failure) {
      tellFailure(failure)
    }
  }

  load(id: Id): Promise<Detail> {
    return this.kind.record.load(id, this.signal)
  }

  protected name(detail: Detail): void {
    const { named, entryOfRecord } = this.kind
    nameIn(named, this.form.report, entryOfRecord(detail))
  }

  override async next(): Promise<Move> {
    const move = await this.take()
    // The report may end on a page that asks more, and ends in none of its further views.
    if (move !== false && !this.isAlone) {
      this.pane = paneOf('list')
      this.openFirst()
    }
    return move
  }

  /** Puts whoever is shown or written down into the report. */
  private async take(): Promise<Move> {
    const { view, record } = this
    if (view === 'form') return this.store()
    if (view === 'record' && (record?.value || !this.isNamed(this.shownId))) {
      this.name(record?.value ?? (await this.load(this.shownId!)))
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
    const { openForm } = this
    if (openForm?.editor.record.state !== 'there') return false
    if (!openForm.editor.begun && openForm.editor.id === undefined) return this.mayGoOn()
    if (await openForm.staysHere()) {
      if (!(await openForm.writeDown())) return false
      return this.closeForm()
    }
    const id = await openForm.save()
    if (id === undefined) return false
    void this.list?.renew()
    this.closeForm()
    // Whoever may only add records doesn't see them afterwards.
    if (!can(this.kind.register.role)) return
    this.show('record', id)
    return false
  }

  override async back(): Promise<Move> {
    const { view, shownId, openForm } = this
    if (view === 'list') return
    if (view === 'form') {
      if (openForm && !(await openForm.editor.mayLeave(...openForm.filledNames))) return false
      const isKept = !!openForm?.editor.begun
      if (isKept) this.putFormAside()
      else this.closeForm()
      // This page shows it again as soon as somebody comes back to it.
      if (isKept && (!openForm.entry || this.form.isShown(this.selected))) return
      if (openForm?.entry) {
        this.pane = paneOf('list')
        this.form.show(this.selected)
      } else if (shownId !== undefined) this.show('record', shownId)
      if (shownId !== undefined) return false
    }
    if (this.leavesAtOnce || !this.mayFind || (view === 'form' && this.way === 'Add')) return
    this.show('list')
    return false
  }

  override leave(): void {
    this.openForm?.leave()
    this.list?.leave()
    super.leave()
  }
}
