import { address } from '@/core/addresses'
import { isOn, same } from '@/core/compare'
import type { Id } from '@/core/ids'
import { keys } from '@/core/keys'
import type { ModuleRole } from '@/core/modules'
import { webRequestObject } from '@/core/requests'
import { CommsAndTaskWebRequestType as types } from '@/core/requestTypes'
import { plain } from '@/shared/forms/entries/difference'
import { Entry } from '@/shared/forms/entries/entry'
import {
  isAnswered,
  onlineFormActive,
  wordsOf,
  type FormField,
  type OnlineForm,
} from '@/shared/forms/onlineForm/onlineForm'
import { renewKept } from '@/shared/records/kept'
import type { ChangeSince } from '@/shared/records/trail/trail'

/** An incident as the things to do about it name it. */
export interface IncidentReference {
  inc_id: Id
  reference: string
  title?: string | null
  type?: string | null
  outcome?: string | null
  venue?: string
  date?: string
  status?: string
}

/** A record that asks people something: a task, or a conference. */
export interface ChecklistDetail {
  title: string
  task_details: string
  overview: {
    task_id: Id
    /** Under this its notes are filed, where it isn't a task. */
    conference_id?: Id
    linked_incidents?: IncidentReference[]
  }
  online_form?: OnlineForm
  display_form: Id
  display_comms: Id
  display_signature: Id
  signature_mandatory: Id
  /** What somebody signed with, as the address of a picture. */
  signature?: string
  signed_by?: { id_usr: Id; name: string }
  /** Who has answered otherwise since. */
  changed_since?: ChangeSince[]
}

/** Others' signatures are shown and count for nobody else; neither does one of which nobody knows whose it is. */
export const ownSignature = ({ signature = '', signed_by }: ChecklistDetail) =>
  signed_by && same(signed_by.id_usr, keys.get('userId')) ? signature : ''

/** What it asks; nothing where that isn't to be shown. */
export const formOf = ({ display_form, online_form }: ChecklistDetail) =>
  same(display_form, 0) ? undefined : online_form

/** Whether people complete it where they answer and sign, and nowhere else. */
export const asksSomething = (detail: ChecklistDetail) => !!formOf(detail) || isOn(detail.signature_mandatory)

/** Which one it is, and how the server takes its answers. */
export interface Asking {
  role: ModuleRole
  /** What one is called in a sentence: "task". */
  name: string
  id: Id
  url: string
  /** People sign here; elsewhere a signature is only shown. */
  signs?: boolean
  /** What completing it means for everybody, where nothing brings it back. */
  ending?: string
}

/** How far somebody has got. */
export type FormStatus = 'in progress' | 'completed'

interface Written {
  /** By the ids of the form's fields. */
  answers: Record<string, FormField['answer']>
  signature: string
}

/** What somebody answers and signs. It stays theirs however often the record comes anew. */
export class ChecklistAnswers extends Entry<Written> {
  readonly about: string
  /** Nothing where nothing is asked. */
  form?: OnlineForm
  signature = ''
  mustSign = false
  private taskId: Id = ''

  constructor(
    private readonly asking: Asking,
    private readonly changed: () => unknown,
  ) {
    super()
    this.about = `${asking.name} ${asking.id}`
  }

  get fields(): FormField[] {
    return this.form ? onlineFormActive(this.form) : []
  }

  /** What nobody has answered yet. */
  get unanswered(): FormField[] {
    return this.fields.filter((field) => !isAnswered(field))
  }

  /** What somebody wrote here and the server hasn't. */
  missingIn(detail: ChecklistDetail): FormField[] {
    const { answers = {} } = this.unsent ?? {}
    const stored = ({ field_id }: FormField) =>
      formOf(detail)?.fields.find((field) => same(field.field_id, field_id))?.answer
    return this.fields.filter(
      (field) => String(field.field_id) in answers && wordsOf(field.answer) !== wordsOf(stored(field)),
    )
  }

  protected override get problems() {
    const isMissing = this.mustSign && !this.signature
    const text = 'This task is mandatory, please sign in the space provided'
    return { signature: isMissing ? text : undefined }
  }

  get written(): Written {
    const answers = this.fields.map(({ field_id, answer }) => [field_id, answer ?? ''])
    return { answers: Object.fromEntries(answers), signature: this.signature }
  }
  set written({ answers, signature }: Written) {
    for (const field of this.fields) field.answer = answers[String(field.field_id)]
    this.signature = signature
  }

  /** Shows the record as the server has it now, with what isn't sent yet. */
  async take(detail: ChecklistDetail): Promise<void> {
    await this.open(async () => {
      // The record goes on saying what the server has.
      this.form = plain(formOf(detail))
      this.mustSign = !!this.asking.signs && isOn(detail.signature_mandatory)
      this.taskId = detail.overview.task_id
      return { answers: this.written.answers, signature: ownSignature(detail) }
    })
  }

  /** What is sent and was left as it was: colleagues may have answered it since. */
  private get unchanged(): string[] {
    const { answers = {}, ...others } = this.unsent ?? {}
    const names = [...this.fields.map(({ field_id }) => String(field_id)), 'signature']
    return names.filter((name) => !(name in answers) && !(name in others))
  }

  /** Resolves with whether the server has it. */
  async save(form_status: FormStatus): Promise<boolean> {
    if (this.busy || !this.check()) return false
    const answers = {
      task_id: this.taskId,
      form_status,
      form_response: this.fields.map(({ field_id, answer }) => ({ field_id, answer })),
      signature: (this.asking.signs && this.signature) || undefined,
      unchanged: this.unchanged.join(),
    }
    const url = address(this.asking.url, this.asking.id)
    const saved = await this.submit(async (sent) => {
      await webRequestObject.postRequestJSON('POST', url, { ...answers, ...sent }, types.OnLineFormUpdate)
      return true
    })
    return !!saved
  }

  protected override renew(): unknown {
    renewKept(this.asking.role)
    return this.changed()
  }
}
