import { isOn, same } from '@/core/compare'
import type { Id } from '@/core/ids'
import { Entry } from '@/shared/forms/entries/entry'
import { onlineFormActive, type FormField, type OnlineForm } from '@/shared/forms/onlineForm/onlineForm'
import { renewKept } from '@/shared/records/kept'
import type { TaskDetail } from '@/shared/records/tasks/detail'
import { answerTask, type FormStatus } from './requests'

interface Written {
  /** By the ids of the form's fields. */
  answers: Record<string, FormField['answer']>
  signature: string
}

/** What somebody answers and signs in a task. It stays theirs however often the task comes anew. */
export class TaskAnswers extends Entry<Written> {
  readonly about: string
  /** Nothing where the task asks nothing. */
  form?: OnlineForm
  signature = ''
  /** Why it can't be sent without a signature. */
  unsigned = ''
  private mustSign = false

  constructor(
    private readonly task: Id,
    private readonly changed: () => unknown,
  ) {
    super()
    this.about = `task ${task}`
  }

  get fields(): FormField[] {
    return this.form ? onlineFormActive(this.form) : []
  }

  get written(): Written {
    const answers = this.fields.map(({ field_id, answer }) => [field_id, answer ?? ''])
    return { answers: Object.fromEntries(answers), signature: this.signature }
  }
  set written({ answers, signature }: Written) {
    for (const field of this.fields) field.answer = answers[String(field.field_id)]
    this.signature = signature
  }

  /** Shows the task as the server has it now, with what isn't sent yet. */
  async take({ online_form, display_form, signature_mandatory }: TaskDetail): Promise<void> {
    await this.open(async () => {
      this.form = isOn(display_form) ? online_form : undefined
      this.mustSign = isOn(signature_mandatory)
      return { answers: this.written.answers, signature: '' }
    })
  }

  /** Resolves with whether the server has it. */
  async save(form_status: FormStatus): Promise<boolean> {
    this.unsigned =
      this.mustSign && !this.signature ? 'This task is mandatory, please sign in the space provided' : ''
    if (this.unsigned || this.busy) return false
    const form_response = this.fields.map(({ field_id, answer }) => ({ field_id, answer }))
    const signature = this.signature || undefined
    const answers = { task_id: this.task, form_status, form_response, signature }
    return !!(await this.submit(async (sent) => {
      await answerTask(this.task, answers, sent)
      return true
    }))
  }

  protected override renew(): void {
    this.changed()
    renewKept('taskCheckLists')
  }
}

export const isCompleted = ({ overview }: TaskDetail) => same(overview.status, 'Completed')
