import type { Id } from '@/core/ids'
import { fields } from '@/shared/questions/formFields'
import type { VehicleDetail } from '@/shared/registers/vehicles/record'
import { namedVehicles, type Vehicle } from '../../model/parts/vehicles'
import type { Move } from '../contract'
import { FindVehiclesStep } from './findVehicles.step'

/** The register, within the page that describes a vehicle of the incident. */
export class VehicleSearch extends FindVehiclesStep {
  protected override readonly selected = fields.describeVehicle
  /** What the list looks for at first. */
  plate = ''
  /** The vehicle that was added last. */
  found?: Vehicle

  /** The page around it has a state of its own. */
  protected override keep<State extends object>(blank: State): State {
    return this.form.keep(`${this.field} register`, blank)
  }

  protected override get sought() {
    return this.plate.trim() || undefined
  }

  /** A vehicle of an incident comes from anywhere. */
  protected override get nearby() {
    return { places: {} }
  }

  protected override name(detail: VehicleDetail): void {
    super.name(detail)
    this.found = this.kind.entryOfRecord(detail)
  }

  /** What only the report had nobody can correct once it is taken out. */
  override async choose(id: Id, title?: string): Promise<void> {
    await super.choose(id, title)
    if (this.isNamed(id) || !namedVehicles.isNew({ id_vtk: id })) return
    this.giveUp(id)
    this.form.stepOf<FindVehiclesStep>(fields.findVehicles)?.giveUp(id)
  }

  /** Nobody has to find one. */
  protected override mayGoOn(): Move {}
}
