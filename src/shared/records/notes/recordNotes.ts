import { reactive } from 'vue'
import type { Id } from '@/core/ids'
import { Loaded } from '@/core/loaded'
import { FailedRequest } from '@/core/requests'
import { can } from '@/core/rights'
import { spinner } from '@/core/spinner'
import { bringUpToDate } from '@/core/upToDate'
import { mayGiveWay } from '@/shared/forms/form'
import { confirmLeaving, forLater, unsavedText } from '@/ui/dialogs'
import { endOfflineNews, tell, tellFailure } from '@/ui/notices'
import type { CommsMethod, ListedNote, NoteDetail, NoteSubject, SavedNote } from './note'
import { NoteForm, UNKNOWN, type NoteWishes } from './noteForm'
import { addNotesPopupService } from './requests'

export interface NoteOptions {
  /** Says in a list of many which record it is, or what the note is for. */
  name?: string
  /** What the record is called, where the page itself says so. */
  record?: () => string | undefined
  /** Nobody adds any here. */
  readonly?: boolean
  /** Notes may be changed by those with the right to. */
  editable?: boolean
  /** A mouse that leaves the box while signing spoils the signature. */
  confined?: boolean
  /** Ready texts to choose from for a kind of note. */
  texts?: (method: CommsMethod) => readonly string[] | undefined
  /** Without signatures and forms. */
  basic?: boolean
  /** What the screen around renews after a note was saved. */
  onSaved?: (note: SavedNote) => unknown
}

/** What the service answers for a record that can't have notes. */
const NO_NOTES = 'Comms Config Not Generated'

/**
 * The notes of one record, for the screen that shows it: `NoteList` shows them all. A list of records makes one for the
 * record whose notes are asked for, and shows no more than `NoteDialogs`.
 */
export class RecordNotes {
  readonly list: Loaded<ListedNote[]>
  /** What the service said to the note saved last, while the list is on the screen to show it. */
  message = ''
  listed = false
  /** The note that is being written or changed. */
  writing?: NoteForm
  /** The note that is being read. */
  reading?: { note: ListedNote; detail: Loaded<NoteDetail> }

  constructor(
    private readonly subject: NoteSubject,
    readonly options: NoteOptions = {},
  ) {
    this.list = new Loaded((signal) => addNotesPopupService.notes(subject, signal))
    return reactive(this) as this
  }

  /** Those who may only add notes see them too. Some records have none, which is nobody's mistake. */
  get mayRead(): boolean {
    return can('comms', 'open') && this.list.failure !== NO_NOTES
  }
  get mayAdd(): boolean {
    return !this.options.readonly && can('comms', 'add')
  }
  get mayEdit(): boolean {
    return !!this.options.editable && can('comms', 'edit')
  }

  async add(wishes?: NoteWishes): Promise<void> {
    const { basic, name } = this.options
    const record = this.options.record?.() ?? name
    if (this.mayAdd) await this.write(new NoteForm(this.subject, { basic, record, ...wishes }))
  }

  async edit({ note_id }: { note_id: Id }): Promise<void> {
    if (!this.mayEdit) return
    this.reading = undefined
    await this.write(new NoteForm(this.subject, {}, note_id))
  }

  read(note: ListedNote): void {
    this.reading = {
      note,
      detail: new Loaded((signal) => addNotesPopupService.detail(note.note_id, signal)),
    }
  }

  async save(): Promise<void> {
    const saved = await this.writing?.save()
    if (saved) this.finish(saved)
    // It may have arrived all the same.
    else void bringUpToDate(() => this.list.renew())
  }

  /** Ends writing, though not while it is sent. What was written is given up only when the person agrees. */
  async close(): Promise<void> {
    const { writing } = this
    if (writing?.busy) return
    const saved = writing?.saved
    const question = !saved
      ? { ...forLater(unsavedText(writing)), no: 'Keep editing' }
      : writing.files.length
        ? { text: 'Some files have not been sent.', no: 'Keep them' }
        : { text: writing.failure || UNKNOWN, yes: 'Leave it so' }
    const leaving = writing?.begun ? await confirmLeaving(question) : 'discard'
    if (!leaving) return
    if (leaving === 'keep') return this.putAside()
    if (saved) await writing.leaveOut()
    else await writing?.discard()
    writing?.close()
    if (saved) this.finish(saved)
    else this.writing = undefined
  }

  /** The next form of the same shows it again. */
  private putAside(): void {
    this.writing?.leave()
    this.writing = undefined
  }

  private async write(form: NoteForm): Promise<void> {
    if (!mayGiveWay(this.writing)) return
    this.message = ''
    try {
      await spinner.during(() => form.show())
      endOfflineNews()
      this.writing = form
    } catch (failure) {
      if (failure instanceof FailedRequest && failure.error === NO_NOTES) return
      tellFailure(failure)
    }
  }

  private finish(saved: SavedNote): void {
    this.putAside()
    if (this.listed) this.message = saved.message
    else tell(saved.message, 'success')
    if (this.list.state !== 'idle') void this.list.refresh()
    this.options.onSaved?.(saved)
  }
}
