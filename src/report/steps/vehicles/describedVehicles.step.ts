import { fields } from '@/shared/questions/formFields'
import { describedVehicles, type VehicleIncidentEntry } from '../../model/parts/vehicleIncident'
import { defineStep, type Move } from '../contract'
import { SelectedStep } from '../find/selectedStep'

/** The vehicles of the incident that were described so far. */
export class DescribedVehiclesStep extends SelectedStep<VehicleIncidentEntry> {
  readonly named = describedVehicles
  protected readonly pictures = 'vehicle'
  protected readonly finding = fields.describeVehicle
  protected readonly removal = 'Are you sure you want to remove this vehicle?'

  override becomesRecord(): boolean {
    return false
  }

  /** Their photos stay with the incident, whose download says where. */
  protected override storedPhoto({ img }: VehicleIncidentEntry): string | undefined {
    return img?.includes('://') ? img : undefined
  }

  /** The page before is empty again, and asks for another one. */
  override back(): Move {
    if (this.entries.length) return { over: [fields.describeVehicle] }
  }
}

export default defineStep({
  field: fields.describedVehicles,
  step: DescribedVehiclesStep,
  view: () => import('./DescribedVehiclesStep.vue'),
})
