import { fields } from '@/shared/questions/formFields'
import { defineStep, ReportStep, type Missing, type Press } from './contract'

/** Free words about the incident. The organisation decides whether a report needs them. */
export class CommentStep extends ReportStep {
  readonly title = this.label('Comment')
  readonly required = this.wants()
  override get strict(): Press[] {
    return ['submit']
  }

  get text(): string {
    return this.form.report.comment?.additionalComment ?? ''
  }

  write(additionalComment: string): void {
    this.form.report.comment = { additionalComment }
    this.form.banner = []
  }

  override missing(press: Press): Missing {
    return { text: press === 'submit' && this.required && !this.text && 'Please write a comment.' }
  }

  /** An empty box is an answer too, but not once it was submitted without one: a colleague may have written there. */
  override save() {
    const { report, isFiled } = this.form
    if (!report.comment && !isFiled) this.write('')
  }

  override back() {
    this.save()
  }
}

export default defineStep({
  field: fields.comment,
  step: CommentStep,
  view: () => import('./CommentStep.vue'),
})
