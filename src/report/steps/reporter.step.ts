/*
 * Puts the signed-in user down as the reporter where the report names none, and decides whether
 * the page is shown.
 */
import { keys } from '@/core/keys'
import { fields } from '@/shared/questions/formFields'
import { defineStep, ReportStep, type Arrival } from './contract'

/** Says who reports. Alone on the first page it has nothing to ask. */
export class ReporterStep extends ReportStep {
  override enter(arrival: Arrival) {
    if (this.form.passing) return 'pass the page' as const
    return arrival === 'opening' ? ('nothing to ask' as const) : undefined
  }

  override save() {
    const { report } = this.form
    // A missing id and a 0 are both replaced, but an id that is already there stays.
    if (!Number(report.userID)) report.userID = keys.get('userId')
  }

  get name(): string {
    return this.form.report.reportedBy || keys.get('fullUsername')
  }
}

export default defineStep({
  field: fields.reporter,
  step: ReporterStep,
  view: () => import('./ReporterStep.vue'),
})
