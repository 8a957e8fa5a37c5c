import { watch } from 'vue'
import type { Id } from '@/core/ids'
import { answersSoon, network } from '@/core/network'
import { can } from '@/core/rights'
import { Screen } from '@/core/screen'
import { RecordForm, type Written } from '@/shared/forms/recordForm/recordForm'
import { tell } from '@/ui/notices'
import { entryOf, nameIn } from '../../model/namedRecords'
import { keepPictures, photoKeysOf } from '../keepFile'
import type { FindStep } from './findStep'
import { paneOf } from './pane'
import { isOwnOnly } from './selectedStep'

/** What is typed and not saved, as plain data that outlives its page. */
export interface HalfWritten<Fields> {
  /** The view that it belongs to, or the one to begin with. */
  pane?: string
  written?: Written<Fields>
  /** What other pages had filled in. */
  given?: Partial<Fields>
}

export const forget = (half: HalfWritten<object>) =>
  Object.assign(half, { pane: undefined, written: undefined, given: undefined })

/** The form in which somebody or something is written down within a report, or corrected, while it is open. */
export class OpenForm<
  Row extends object,
  Detail,
  Fields extends object,
  Entry extends object,
> extends Screen {
  readonly pane: string
  readonly editor: RecordForm<Fields>
  /** What other pages have filled in there. Nobody is asked before that is lost. */
  private filled: Partial<Fields>
  /** The page closed after the register had somebody new, and before the report named them. */
  readonly lacksEntry: boolean

  constructor(
    private readonly step: FindStep<Row, Detail, Fields, Entry>,
    /** Of the record or the entry that is corrected. */
    private readonly id: Id | undefined,
    half: HalfWritten<Fields>,
  ) {
    super()
    const pane = (this.pane = paneOf('form', id))
    const { written, given = {} } = half.pane === pane ? { ...half } : {}
    forget(half)
    this.filled = given
    this.lacksEntry = id === undefined && written?.id !== undefined
    const editor = (this.editor = this.editorFor(written))
    editor.adds = id === undefined
    this.until(() => editor.leave())
    // Photos come back by themselves, as in any form of a record.
    this.until(
      watch(
        () => (editor.begun ? { id: editor.id, key: editor.key, fields: editor.written.fields } : undefined),
        (written) => (written ? Object.assign(half, { pane, written, given: this.filled }) : forget(half)),
      ),
    )
  }

  private editorFor(written?: Written<Fields>): RecordForm<Fields> {
    const { kind, form, field } = this.step
    const { entry } = this
    const within = `${form.report.incidentTempId} ${field} ${this.pane}`
    if (!entry) return new RecordForm(kind.form, this.id, written, within)
    // The photos of somebody who is in the report already stand there.
    const shown = { ...kind.form, blank: () => kind.fieldsOf(entry), pictures: undefined }
    const isSentAgain = isOwnOnly(entry, kind.register.role)
    const earlier = isSentAgain ? { key: entry.form_key, fields: {}, ...written } : written
    return new RecordForm(shown, undefined, earlier, within)
  }

  /** What the report has of them, where that is corrected: there is no record yet, or its writer may not change it. */
  get entry(): (Entry & { form_key?: string }) | undefined {
    const { named, register } = this.step.kind
    const entry = entryOf(named, this.step.form.report, this.id)
    return entry && (named.isNew(entry) || isOwnOnly(entry, register.role)) ? entry : undefined
  }

  /** The fields that say what other pages have filled in. */
  get filledNames(): (keyof Fields)[] {
    const { filled, editor } = this
    const names = Object.keys(filled) as (keyof Fields)[]
    return names.filter((name) => JSON.stringify(editor.fields[name]) === JSON.stringify(filled[name]))
  }

  /** Whether somebody has typed more than that. */
  async holdsMore(): Promise<boolean> {
    const { record } = this.editor
    if (record.state !== 'there') await record.refresh()
    return record.state !== 'there' || this.editor.loses(...this.filledNames)
  }

  /** A record that is there already follows only where its form was opened to correct that. */
  follow(given: Partial<Fields>): void {
    const { filled, editor, id } = this
    const followed = Object.entries(given).filter(([name]) => id === undefined || name in filled)
    const now = Object.fromEntries(followed) as Partial<Fields>
    editor.fillIn(filled, now)
    this.filled = { ...filled, ...now }
  }

  /** Whether the report takes what is typed, since the register doesn't have them and can't be reached. */
  async staysHere(): Promise<boolean> {
    const { editor, entry } = this
    const { named, register } = this.step.kind
    if (entry && named.isNew(entry)) return true
    return editor.adds && !(can(register.role, 'add') && network.online && (await answersSoon()))
  }

  /** Puts what is typed into the report; false where something is wrong with it. */
  async writeDown(): Promise<boolean> {
    const { editor, entry } = this
    if (!editor.check()) return false
    const typed = this.step.kind.entryOfForm(editor.fields)
    this.name(entry ? { ...entry, ...typed } : await this.newEntry(typed))
    return true
  }

  private async newEntry(typed: Entry): Promise<Entry> {
    const { kind, form } = this.step
    const { id, key, pictures } = this.editor
    const fileid = pictures && (await keepPictures(form.report, pictures))
    const entry = { ...typed, fileid, ...photoKeysOf(pictures, key), form_key: key }
    // The server may have the record already, and lack its photos.
    const isThere = id !== undefined
    return isThere ? { ...entry, [kind.named.idName]: id } : kind.named.withNewId(entry, form.report)
  }

  private name(entry: Entry): void {
    nameIn(this.step.kind.named, this.step.form.report, entry)
  }

  /**
   * Stores what is typed at the server. Resolves with the record's id, unless something is missing that the report doesn't
   * take along.
   */
  async save(): Promise<Id | undefined> {
    const { editor, step } = this
    const { key } = editor
    const saved = editor.begun ? await editor.save() : (editor.id ?? this.id)
    const lacksPictures = saved === undefined && editor.lacksPictures
    const id = lacksPictures ? editor.id : saved
    if (id === undefined) return undefined
    const isPart = editor.adds || step.isNamed(id)
    if (lacksPictures && !isPart) return undefined
    if (isPart) await this.renewEntry(id, key)
    if (lacksPictures) await this.sendPicturesLater(id)
    else tell(editor.adds ? editor.kind.saved.added : editor.kind.saved.changed, 'success')
    return id
  }

  /** The server has it; if it can't be asked, the report takes what was typed. */
  private async renewEntry(id: Id, form_key: string): Promise<void> {
    const { register, named, entryOfRecord, entryOfForm } = this.step.kind
    const { fields, pictures } = this.editor
    const detail = can(register.role) && (await this.step.load(id).catch(() => undefined))
    const sent = [...(pictures?.profile ?? []), ...(pictures?.items ?? [])].filter(
      (picture) => !pictures!.waiting.includes(picture as never),
    )
    const images = pictures && { images: new Set(sent).size }
    const entry = detail ? entryOfRecord(detail) : { ...entryOfForm(fields), ...images, [named.idName]: id }
    this.name({ ...entry, ...photoKeysOf(pictures, form_key), form_key })
  }

  /** What the server didn't take with the record goes out with the report, which waits for no picture. */
  private async sendPicturesLater(id: Id): Promise<void> {
    const { kind, pictures } = this.editor
    const { report } = this.step.form
    const kept = await keepPictures(report, pictures!)
    const entry = entryOf(this.step.kind.named, report, id) as Entry & { fileid?: Id[] }
    this.name({ ...entry, fileid: [...kept, ...(entry.fileid ?? [])] })
    tell(
      `The ${kind.name} is saved. Their pictures go out with the report, since the server did not take them: ${pictures!.refusal}`,
    )
  }
}
