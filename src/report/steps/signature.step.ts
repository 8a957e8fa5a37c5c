import dayjs from 'dayjs'
import { keys } from '@/core/keys'
import { fields } from '../rules/fields'
import { defineStep, ReportStep } from './contract'

/** The writer's signature, without which a report can't be submitted from the page that asks for it. */
export class SignatureStep extends ReportStep {
  readonly title = this.label('Signature')
  readonly name = keys.get('fullUsername')
  /** When the page was shown. */
  date = ''

  override enter() {
    this.date = dayjs().format('DD/MM/YYYY HH:mm')
  }

  get image(): string {
    return this.form.report.signature.image ?? ''
  }

  sign(image: string): void {
    this.form.report.signature = image ? { image, date: this.date } : {}
    this.form.banner = []
  }

  get error(): string | undefined {
    return this.checked && !this.image ? 'Please sign.' : undefined
  }

  override next() {
    return this.submit() || this.form.lenient
  }

  override back() {
    if (this.image) this.sign(this.image)
  }

  override submit(): boolean {
    this.checked = true
    if (!this.image) return this.refuse()
    this.sign(this.image)
    return true
  }
}

export default defineStep({
  field: fields.signature,
  step: SignatureStep,
  view: () => import('./SignatureStep.vue'),
})
