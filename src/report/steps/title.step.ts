import { fields } from '../rules/fields'
import { defineStep, ReportStep } from './contract'

const MISSING = 'Please Enter Report Title'

/** A name for the report. */
export class TitleStep extends ReportStep {
  readonly title = this.label('Title')
  text = ''

  override enter() {
    this.text = this.form.report.report_title || this.text
  }

  /** An emptied field leaves the report the title that it had. */
  write(text: string): void {
    this.text = text
    if (!text.trim()) return
    this.form.report.report_title = text
    this.form.banner = []
  }

  get error(): string | undefined {
    return this.checked && !this.text.trim() ? MISSING : undefined
  }

  override next() {
    if (this.form.lenient) return true
    this.checked = true
    return !this.error || this.refuse(MISSING)
  }
}

export default defineStep({
  field: fields.title,
  step: TitleStep,
  view: () => import('./TitleStep.vue'),
})
