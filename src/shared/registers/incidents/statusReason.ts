/*
 * Holds the form behind a status change that needs a reason. `save` checks the text, posts it as a
 * note inside `submit` and then sets the status with `rate` as a step of its own. A note that
 * fails therefore leaves the status alone, and `laterSteps` has the words for a note that is there
 * while the status has not followed.
 */
import { same } from '@/core/compare'
import type { Id } from '@/core/ids'
import { Entry } from '@/shared/forms/entries/entry'
import { subjectOf } from '@/shared/records/notes/note'
import { addNotesPopupService, noteAbout } from '@/shared/records/notes/requests'
import type { SavedForm } from '@/ui/SavingDialog.vue'
import { rate, type Rating } from './rating'

const COMMENT = 1

/** Why an incident gets a status that nobody gives it without a word: a note first, and then the status. */
export class StatusReason extends Entry<{ text: string }> implements SavedForm {
  readonly saveLabel = 'Change status'
  readonly closeLabel = 'Cancel'
  readonly unsaved = 'The status was not changed.'
  readonly ready = true
  /** The status says so itself. */
  readonly success = ''
  readonly about: string
  text = ''

  constructor(
    readonly rating: Rating,
    readonly value: Id,
    /** Brings up to date what shows the incident. */
    private readonly refresh = () => {},
  ) {
    super()
    this.about = `status ${value} of incident ${rating.incident}`
  }

  get title(): string {
    const status = this.rating.options.find(({ id }) => id === this.value)
    return `Why is it “${status?.name ?? ''}”?`
  }

  /**
   * The name goes into the middle of a sentence, hence the lower case: “Open” gives “the incident
   * is still open”. Where no option matches `known`, it reads “still as it was”.
   */
  protected override get laterSteps() {
    const { options, known } = this.rating
    const status = options.find(({ id }) => same(id, known))?.name ?? 'as it was'
    return { status: `Your note is there, the incident is still ${status.toLowerCase()}.` }
  }

  get written(): { text: string } {
    return { text: this.text }
  }
  set written({ text }: { text: string }) {
    this.text = text
  }

  protected override renew(): void {
    this.refresh()
  }

  /**
   * Spaces alone are no reason; `save` trims in the same way, so what passes here is never posted
   * blank.
   */
  protected override get problems() {
    return { note_jnt: this.text.trim() ? undefined : 'Please give a reason.' }
  }

  /** Resolves with whether the incident has the status now. */
  async save(): Promise<boolean> {
    if (!this.check()) return false
    const text = this.text.trim()
    const about = noteAbout(subjectOf('incidentReport', this.rating.incident))
    const isChanged = await this.submit(async (sent) => {
      await addNotesPopupService.postCommNoteDetail(
        { ...about, note_type_jnt: COMMENT, note_jnt: text },
        sent,
      )
      // Has to follow the awaited note: if posting throws, this line isn't reached and no status
      // changes without its reason.
      return this.takeStep('status', sent, (step) => rate(this.rating, this.value, step))
    })
    return !!isChanged
  }
}
