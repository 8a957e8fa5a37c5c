/*
 * Asks about a vehicle incident and keeps the answer in the report, not in the step. A changed
 * answer passes through report.exchange together with the described vehicles.
 */
import { fields } from '@/shared/questions/formFields'
import type { YesNo } from '../../model/parts/people'
import { defineStep, ReportStep, type Missing, type Move } from '../contract'

/** Whether a vehicle took part in the incident itself; the next pages describe each. */
export class VehicleIncidentStep extends ReportStep {
  readonly title = this.label('Was there a vehicle incident?')

  get answer(): YesNo | undefined {
    return this.form.report.vehicleIncident
  }

  say(answer: YesNo): void {
    const { report } = this.form
    if (answer === this.answer) return
    const none = { linked_vehicle_incident: [], wereDescribed: false }
    // The answer is a getter on the report, so this must come before the assignment, which would
    // turn the old answer into the new one.
    report.exchange('vehicle incident', [this.answer, answer], none)
    // For a yes the last argument is false, which Object.assign skips.
    Object.assign(report, { vehicleIncident: answer }, answer === 'no' && none)
    this.form.banner = []
  }

  override missing(): Missing {
    return { answer: !this.answer && 'Required' }
  }

  /** Whoever has described some sees them first. */
  override next(): Move {
    if (this.form.report.linked_vehicle_incident.length) return { over: [fields.describeVehicle] }
  }
}

export default defineStep({
  field: fields.vehicleIncident,
  step: VehicleIncidentStep,
  view: () => import('./VehicleIncidentStep.vue'),
})
