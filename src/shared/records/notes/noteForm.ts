import { isOn, same } from '@/core/compare'
import { readMoment, shownDate } from '@/core/dates'
import type { Id } from '@/core/ids'
import { isGone } from '@/core/requests'
import type { NewPlace } from '@/elements/map/comments'
import { isHeldHere, type MediaItem } from '@/shared/media/items'
import { optionLabel, wordsOf, type FormField, type OnlineForm } from '@/shared/forms/onlineForm/onlineForm'
import { exchanged } from '@/shared/forms/aside'
import { Entry, Sent } from '@/shared/forms/entries/entry'
import { newKey, Place } from '@/shared/forms/entries/place'
import { lackOf, refusalOf, sendFile, type FileToSend } from '@/shared/forms/entries/files'
import { tell } from '@/ui/notices'
import { sentDuration, typedDuration } from './duration'
import {
  beginsWithKind,
  mediaOf,
  placeFields,
  takesOnlyPictures,
  valueIn,
  type CommsMethod,
  type CommsNote,
  type NoteDetail,
  type NoteSubject,
  type SavedNote,
} from './note'
import { addNotesPopupService, fileToSend, noteAbout } from './requests'

export interface NoteWishes {
  /** Where on a map the note belongs. */
  place?: NewPlace
  /** Id of the kind to begin with. */
  method?: Id
  /** What the record is called, for whoever has left its page. */
  record?: string
  /** Without signatures and forms, and without the kinds of note that are nothing but a form. */
  basic?: boolean
  /** The endorsement that it is written for: several may need the same kind of note. */
  endorsement?: Id
  /** What somebody needs the note for, done once it is there, and what is said while that is missing. */
  then?: { missing: string; send: (sent: Sent) => Promise<unknown> }
}

/** What somebody writes into a note of one kind. */
interface Content {
  text: string
  /** Ids of the staff it is shared with. */
  tagged: Id[]
  duration: string
  /** YYYY-MM-DD, as the reminder. */
  deadline: string
  reminder: string
  /** Address of the drawing. */
  signature: string
  form?: OnlineForm
}

interface Written {
  /** Id of its kind. */
  method?: Id
  content: Content
  files: MediaItem[]
  saved?: SavedNote
  /** Where on a map it belongs. */
  drawn?: NewPlace
}

type Switch =
  'detail' | 'deadline' | 'remind_me' | 'opt_with' | 'attachments' | 'duration' | 'digital_signature'

const asked: Partial<Record<keyof Content, Switch>> = {
  tagged: 'opt_with',
  duration: 'duration',
  deadline: 'deadline',
  reminder: 'remind_me',
  signature: 'digital_signature',
}

const AGAIN = 'Please try again.'
/** What people hear while nobody knows whether that was done. */
export const UNKNOWN = 'Your note is there. Please try again, since no answer came to what follows on it.'

/** A note while it is written or changed. */
export class NoteForm extends Entry<Written> {
  title = ''
  methods: CommsMethod[] = []
  method?: CommsMethod
  content = contentOf()
  /** Files that still have to be sent. */
  files: MediaItem[] = []
  /** The service has the note. While the form is still there, files of it are on their way or missing. */
  saved?: SavedNote
  readonly about: string
  /** Until 2.0 it was offered again in the notes of all endorsements that need the same kind. */
  private readonly formerly: string
  drawn?: NewPlace
  private detail?: NoteDetail
  /** Keys of uploads without an answer: the note may have these files. */
  private unheard: string[] = []
  /** What the service has heard of those that were taken out. */
  private takenOut = '[]'

  constructor(
    private readonly subject: NoteSubject,
    private readonly wishes: NoteWishes = {},
    /** The note that is changed. */
    readonly changed?: Id,
  ) {
    super()
    const { method, place, endorsement } = wishes
    this.drawn = place
    const { module, record } = subject
    this.formerly = ['note', module, record, changed, method, place && 'on the map'].join(' ')
    this.about = endorsement === undefined ? this.formerly : `${this.formerly} for ${endorsement}`
  }

  get onlyPictures(): boolean {
    return takesOnlyPictures(this.subject)
  }

  /** Files that the service has already. */
  get stored(): MediaItem[] {
    return mediaOf(valueIn(this.detail, 'files'))
  }

  override async show(): Promise<void> {
    const [configuration, detail] = await Promise.all([
      addNotesPopupService.configuration(this.subject),
      this.changed === undefined ? undefined : addNotesPopupService.detail(this.changed),
    ])
    this.title = configuration.comm_row_title
    this.methods = this.wishes.basic ? basicMethods(configuration.comms) : (configuration.comms ?? [])
    this.detail = detail
    const wanted = this.methods.findLast(({ id_comms }) => same(id_comms, this.wishes.method))
    const before = this.methods.find(({ name }) => name === detail?.fields[0]?.value)
    const first = beginsWithKind(this.subject) ? this.methods[0] : undefined
    this.choose(detail ? before : (wanted ?? first))
    if (this.about !== this.formerly) await this.takeOver()
    await this.open(!!detail)
    if (!this.saved) return
    this.unheard = this.uploads
    const missing = this.files.map(({ title }) => title)
    this.failure = lackOf('note', missing, [], AGAIN) || (await this.lackOfStep())
  }

  /**
   * Nobody knows for which endorsement that was written, so it becomes a note of its own, unless the service has it and
   * nothing has followed on it yet.
   */
  private takeOver(): Promise<void> {
    return Place.bringUnder(this.about, this.formerly, async (left) => {
      const received = left.sent ? await this.received(left.key) : undefined
      if (received && !received.parts.includes('then')) return left
      const { saved: _saved, ...change } = left.change
      return { key: newKey(), sent: 0, aside: left.aside, change }
    })
  }

  /** What is missing once the note and its files are there. */
  private async lackOfStep(): Promise<string> {
    const { then } = this.laterSteps
    if (!then) return ''
    const hasTaken = await this.hasTaken('then').catch(() => undefined)
    return hasTaken === undefined ? UNKNOWN : hasTaken ? '' : then
  }

  get written(): Written {
    const { method, content, files, saved, drawn } = this
    return { method: method?.id_comms, content, files, saved, drawn }
  }
  set written({ method: id, content, files, saved, drawn }: Written) {
    const method = this.methods.find(({ id_comms }) => same(id_comms, id))
    if (method || !this.methods.length) Object.assign(this, { method, content })
    // A kind that is no longer offered leaves its words.
    else this.content.text = content.text
    Object.assign(this, { files, saved, drawn })
  }

  /** Another kind of note asks for other things; what it asks for too stays, and so do the files. */
  choose(method?: CommsMethod): void {
    const { method: before, content } = this
    this.method = method
    this.content = contentOf(method, this.detail)
    // To choose what to write is not to write it.
    if (this.known && !this.detail) this.accept({ ...this.written, files: [] })
    for (const [name, field] of Object.entries(asked)) {
      const answers = [isOn(before?.[field]), isOn(method?.[field])] as const
      Object.assign(
        this.content,
        exchanged(this.aside, name, answers, { [name]: content[name as keyof Content] }),
      )
    }
    const forms = [before?.online_form?.title, method?.online_form?.title] as const
    Object.assign(this.content, exchanged(this.aside, 'form', forms, { form: content.form }))
    if (content.text) this.content.text = content.text
    this.forgive()
  }

  /** Whether this kind of note has the field. Without any kinds there is still a text. */
  asks(field: Switch, method = this.method): boolean {
    return method ? isOn(method[field]) : field === 'detail'
  }

  /** Those that somebody picked or sent for another kind of note stay. */
  get hasFiles(): boolean {
    return this.asks('attachments') || this.files.length > 0 || this.stored.length > 0
  }

  protected override get problems() {
    const { duration } = this.content
    const isWrong = this.asks('duration') && duration && !sentDuration(duration)
    return { time_jnt: isWrong ? 'Please enter valid duration' : undefined }
  }

  protected override said(name: string): unknown {
    return this.noteOf(this.written)[name as keyof CommsNote]
  }

  /** Resolves with the service's answer once it has the note and all its files. */
  async save(): Promise<SavedNote | undefined> {
    if (!this.check()) return undefined
    const saved = await this.submit((sent) => this.store(sent))
    if (this.signal.aborted && this.begun) {
      const { record } = this.wishes
      const [about, where] = record ? [` on ${record}`, 'there'] : ['', 'here']
      const again = `It is there again when you next write one ${where}.`
      const rest = this.sendsAlone
        ? 'not all of its files. They go out by themselves.'
        : `what follows on it may be missing. ${again}`
      const lack = this.saved ? `is saved, but ${rest}` : `has not been sent. ${again}`
      tell(`Your note${about} ${lack}`, 'failure')
    }
    return saved
  }

  protected override get laterSteps(): Record<string, string> {
    const { then } = this.wishes
    return then ? { then: then.missing } : {}
  }
  protected override add(): void {
    super.add()
    this.saved = undefined
  }
  protected override dropArrived(parts: string[]): void {
    if (!this.saved && this.changed === undefined) return
    this.files = this.files.filter(({ id }) => !parts.includes(String(id)))
  }
  protected override filesOf({ saved, files = [] }: Partial<Written>, made?: Id | null): FileToSend[] {
    const note = saved?.note_id ?? this.changed ?? made
    return files.filter(isHeldHere).map((file) => fileToSend(note!, file))
  }

  /** The note stays as it is; the files that wait don't follow. */
  async leaveOut(): Promise<void> {
    const names = this.files.map(({ title }) => title).join(', ')
    this.files = []
    // Their answers may be all that got lost.
    if (this.unheard.length && !(await this.submit((sent) => this.sendWords(sent))))
      tell(`${names || 'A file'} may have arrived all the same.`)
    await this.discard()
  }

  private async store(sent: Sent): Promise<SavedNote> {
    const saved = await this.sendWords(sent)
    const { then } = this.wishes
    if (then) this.keepAsSent()
    else this.acceptBut({ ...this.written, files: [] })
    this.unheard = [...new Set([...this.unheard, ...this.uploads])]
    const refusals = await this.sendFiles(sent)
    const missing = this.files.map(({ title }) => title)
    this.failure = lackOf('note', missing, refusals, AGAIN)
    // Nobody reads that in a form that they have left, and these files are gone.
    if (this.signal.aborted && refusals.length) tell(lackOf('note', [], refusals, ''), 'failure')
    if (then && !this.files.length) await this.takeStep('then', sent, then.send)
    return saved
  }

  /** The keys under which its files go out. */
  private get uploads(): string[] {
    const sent = new Sent(this.key, 0)
    return this.files.map(({ id }) => sent.part(id).form_key)
  }

  /** The note itself, and which files were taken out of it again. */
  private async sendWords(sent: Sent): Promise<SavedNote> {
    this.files = this.files.filter(isHeldHere)
    const { uploads } = this
    const taken_out = JSON.stringify(this.unheard.filter((key) => !uploads.includes(key)))
    // What follows on a note is known by when the note went out.
    if (this.wishes.then || !this.saved || taken_out !== this.takenOut) {
      const note = { ...this.note, taken_out }
      this.saved = await addNotesPopupService.postCommNoteDetail(note, sent, this.changed)
      this.takenOut = taken_out
    }
    return this.saved
  }

  /** All at once. Answers why some were refused, which are no longer there then unless the note itself is gone. */
  private async sendFiles(sent: Sent): Promise<string[]> {
    const refusals: string[] = []
    const send = async (file: FileToSend) => {
      let isKept = false
      try {
        await sendFile(file, sent)
      } catch (failure) {
        const refusal = refusalOf(file.title, failure)
        if (!refusal) return
        refusals.push(refusal)
        isKept = isGone(failure)
      }
      if (!isKept) this.files = this.files.filter(({ id }) => id !== file.id)
      this.unheard = this.unheard.filter((key) => key !== sent.part(file.id).form_key)
    }
    await Promise.all(this.filesOf(this.written).map(send))
    return refusals
  }

  private get note(): CommsNote {
    if (this.changed === undefined) return this.noteOf(this.written)
    // Nobody is reminded of a day, or held to a signature, that its kind no longer asks for. Its words stay.
    const { note_jnt: _words, ...before } = this.noteOf(this.known!)
    return this.asChanged((written) => ({ ...emptied(before), ...this.noteOf(written) }))
  }

  private noteOf({ method: id, content, drawn }: Written): CommsNote {
    const { text, tagged, duration, deadline, reminder, signature, form } = content
    const method = this.methods.find(({ id_comms }) => same(id_comms, id))
    const asks = (field: Switch) => this.asks(field, method)
    const added = shownDate(String(valueIn(this.detail, 'added') ?? ''))
    return {
      ...noteAbout(this.subject),
      note_type_jnt: id ?? 0,
      isSignature: asks('digital_signature'),
      ...(asks('detail') && { note_jnt: text }),
      ...(asks('opt_with') && { tagged_user: tagged }),
      ...(asks('duration') && { time_jnt: sentDuration(duration) ?? '' }),
      ...(asks('deadline') && { deadline: shownDate(deadline), opt_date: deadline }),
      ...(asks('remind_me') && { remind_me_date: shownDate(reminder) }),
      ...(asks('digital_signature') && { digital_signature: signature }),
      ...(form && { form_response: form.fields }),
      ...(added && { dead_line_date: added }),
      ...(drawn && placeFields(drawn)),
    }
  }
}

const emptied = (fields: object) =>
  Object.fromEntries(Object.entries(fields).map(([name, value]) => [name, Array.isArray(value) ? [] : '']))

const basicMethods = (methods: readonly CommsMethod[] = []) =>
  methods
    .map((method) => ({ ...method, digital_signature: 0, online_form: null }))
    .filter(({ detail, opt_with, attachments, duration }) =>
      [detail, opt_with, attachments, duration].some(isOn),
    )

/** What a note of this kind begins with: nothing, or what the changed note says. */
function contentOf(method?: CommsMethod, detail?: NoteDetail): Content {
  const text = (name: Parameters<typeof valueIn>[1]) => String(valueIn(detail, name) ?? '')
  const day = (name: 'deadline' | 'reminder') => readMoment(text(name))?.format('YYYY-MM-DD') ?? ''
  const tagged = valueIn(detail, 'with')
  const form = method?.online_form
  return {
    text: text('message'),
    tagged: Array.isArray(tagged) ? tagged.map(({ id_usr }: { id_usr: Id }) => id_usr) : [],
    duration: typedDuration(text('duration')),
    deadline: day('deadline'),
    reminder: day('reminder'),
    signature: text('signature'),
    form: form ? { ...form, fields: form.fields.map((field) => answered(field, detail)) } : undefined,
  }
}

/** What a note answers to a question. Earlier services name answers by their labels alone, behind the note's kind. */
function answerIn({ fields }: NoteDetail = { fields: [] }, { field_id, label }: FormField) {
  const isNamed = fields.some((one) => one.field_id !== undefined)
  return isNamed
    ? fields.find((one) => one.field_id !== undefined && same(one.field_id, field_id))
    : fields.slice(1).find((one) => one.label === label)
}

/** A field of an online form with the answer that the note has for it. */
function answered(field: FormField, detail?: NoteDetail): FormField {
  const told = answerIn(detail, field)?.value
  if (told === undefined) return { ...field }
  if (!field.options) return { ...field, answer: wordsOf(told) }
  const words = [told].flat().map(wordsOf)
  const chosen = field.options.filter((option) => words.includes(optionLabel(option)))
  return { ...field, answer: field.field_type === 'checkbox' ? chosen : chosen[0] }
}
