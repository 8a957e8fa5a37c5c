import { same } from '@/core/compare'
import { fields } from '../rules/fields'
import { defineStep, ReportStep } from './contract'

/** Free words about the incident. The organisation decides whether a report needs them. */
export class CommentStep extends ReportStep {
  readonly title = this.label('Comment')

  get required(): boolean {
    return same(this.form.configuration.labels[20]?.required_information, 1)
  }

  get text(): string {
    return this.form.report.comment?.additionalComment ?? ''
  }

  write(additionalComment: string): void {
    this.form.report.comment = { additionalComment }
    this.form.banner = []
  }

  get error(): string | undefined {
    return this.checked && this.required && !this.text ? 'Please write a comment.' : undefined
  }

  /** An empty box is an answer too, but not to a stored report that had none. */
  override save() {
    const { comment, editing } = this.form.report
    if (comment || !editing) this.write(this.text)
  }

  override next() {
    this.save()
  }

  override back() {
    this.save()
  }

  override submit() {
    this.checked = true
    if (this.error) return this.refuse()
    this.save()
    return true
  }
}

export default defineStep({
  field: fields.comment,
  step: CommentStep,
  view: () => import('./CommentStep.vue'),
})
