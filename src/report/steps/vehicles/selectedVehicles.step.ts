/*
 * Lists the vehicles that the report names. Adding and correcting lead through the findVehicles
 * page, and a record that is loaded later brings its entry up to date through renew.
 */
import { fields } from '@/shared/questions/formFields'
import { reportedVehicle, type VehicleDetail } from '@/shared/registers/vehicles/record'
import { entryOf, nameIn } from '../../model/namedRecords'
import { namedVehicles, type Vehicle } from '../../model/parts/vehicles'
import { defineStep } from '../contract'
import { SelectedStep } from '../find/selectedStep'

/** The vehicles of the report. There may be none after all. */
export class SelectedVehiclesStep extends SelectedStep<Vehicle> {
  readonly named = namedVehicles
  protected readonly pictures = 'vehicle'
  protected readonly finding = fields.findVehicles
  protected readonly removal = 'Are you sure you want to remove this vehicle?'

  protected override renew(detail: unknown): void {
    const vehicle = reportedVehicle(detail as VehicleDetail) as Vehicle
    const { report } = this.form
    // A record that arrives after its vehicle was taken out must not put it back, hence the look
    // for an entry first.
    if (entryOf(namedVehicles, report, vehicle.id_vtk)) nameIn(namedVehicles, report, vehicle)
  }
}

export default defineStep({
  field: fields.selectedVehicles,
  step: SelectedVehiclesStep,
  view: () => import('./SelectedVehiclesStep.vue'),
})
