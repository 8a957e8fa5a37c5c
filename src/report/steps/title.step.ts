import { fields } from '@/shared/questions/formFields'
import { defineStep, ReportStep, type Missing } from './contract'

/** A name for the report. */
export class TitleStep extends ReportStep {
  readonly title = this.label('Title')
  /** What stands in the field while the report can't take it. */
  private blank?: string

  get text(): string {
    return this.blank ?? this.form.report.report_title ?? ''
  }

  override enter() {
    this.blank = undefined
  }

  /** An emptied field leaves the report the title that it had. */
  write(text: string): void {
    const isBlank = !text.trim()
    this.blank = isBlank ? text : undefined
    if (isBlank) return
    this.form.report.report_title = text
    this.form.banner = []
  }

  override missing(): Missing {
    const title = !this.text.trim() && 'Please Enter Report Title'
    return { title, banner: title }
  }
}

export default defineStep({
  field: fields.title,
  step: TitleStep,
  view: () => import('./TitleStep.vue'),
})
