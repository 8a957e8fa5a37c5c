import { getUniqueId, type Id } from '@/core/ids'
import { subjectOf } from '@/shared/records/notes/note'
import { addNotesPopupService, noteAbout } from '@/shared/records/notes/requests'
import { Form } from '@/shared/forms/form'
import { rate, type Rating } from './rating'

const COMMENT = 1

/** Why an incident gets a status that nobody gives it without a word: a note first, and then the status. */
export class StatusReason extends Form {
  readonly unsaved = 'The status was not changed.'
  text = ''
  /** The note is there; only the status is still missing. */
  noted = false
  private readonly key = String(getUniqueId())

  constructor(
    readonly rating: Rating,
    readonly value: Id,
  ) {
    super()
  }

  get about(): string {
    return `status ${this.value} of incident ${this.rating.incident}`
  }

  get status(): string {
    return this.rating.options.find(({ id }) => id === this.value)?.name ?? ''
  }

  /** Resolves with whether the incident has the status now. */
  async save(): Promise<boolean> {
    const text = this.text.trim()
    if (!text) {
      this.wrong = { note_jnt: 'Please give a reason.' }
      return false
    }
    let changed = false
    await this.send(async () => {
      const note = { ...noteAbout(subjectOf('incidentReport', this.rating.incident)), note_type_jnt: COMMENT }
      if (!this.noted) {
        await addNotesPopupService.postCommNoteDetail({ ...note, note_jnt: text, form_key: this.key })
      }
      this.noted = true
      changed = await rate(this.rating, this.value)
    })
    return changed
  }
}
