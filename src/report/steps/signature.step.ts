import dayjs from 'dayjs'
import { serverTime } from '@/core/dates'
import { keys } from '@/core/keys'
import { fields } from '@/shared/questions/formFields'
import { defineStep, ReportStep, type Missing, type Press } from './contract'

/** The writer's signature, without which a report can't be submitted from the page that asks for it. */
export class SignatureStep extends ReportStep {
  readonly title = this.label('Signature')
  /** When the page was shown, by the server's clock. */
  private shown = ''
  override get strict(): Press[] {
    return ['submit']
  }

  override enter() {
    this.shown = dayjs.utc(serverTime()).format('DD/MM/YYYY HH:mm')
  }

  /** Who signed, or is about to. */
  get name(): string {
    return this.form.report.signature.name ?? keys.get('fullUsername')
  }

  /** When it was signed, or is about to be. */
  get date(): string {
    return this.form.report.signature.date ?? this.shown
  }

  get image(): string {
    return this.form.report.signature.image ?? ''
  }

  sign(image: string): void {
    const { seen } = this.form.report.signature
    this.form.report.signature = { ...(image && { image, date: this.shown }), seen }
    this.form.banner = []
  }

  override missing(): Missing {
    return { signature: !this.image && 'Please sign.' }
  }
}

export default defineStep({
  field: fields.signature,
  step: SignatureStep,
  view: () => import('./SignatureStep.vue'),
})
