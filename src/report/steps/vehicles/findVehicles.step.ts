/*
 * Ties the shared find step to vehicles: the register, record and form it works with, and how a
 * record or a form turns into an entry of the report. The number it looks for is read from
 * involvedVehicles, where the vehicles step writes it, and counts as found once an entry has the
 * same plate. Naming a vehicle or going on calls settle on the vehicles step, which then forgets
 * the typed text. VehicleSearch extends the class for the register beside a description.
 */
import type { Id } from '@/core/ids'
import { isForbidden } from '@/core/requests'
import type { RecordKind } from '@/shared/forms/recordForm/recordForm'
import { fields } from '@/shared/questions/formFields'
import record, { reportedVehicle, type VehicleDetail } from '@/shared/registers/vehicles/record'
import { vehicles } from '@/shared/registers/vehicles/register'
import type { VehicleRow } from '@/shared/registers/vehicles/vehicle'
import {
  PARTIAL,
  vehicleForm,
  vehicleSections,
  type VehicleFields,
} from '@/shared/registers/vehicles/vehicleForm'
import type { FieldId } from '../../model/configuration'
import { entryOf } from '../../model/namedRecords'
import { namedVehicles, type Vehicle } from '../../model/parts/vehicles'
import { LEAST, plateProblem, samePlate } from '../../rules/plates'
import { defineStep, type Move } from '../contract'
import { FindStep } from '../find/findStep'
import { atVenueOf, venuesOfNew } from '../find/nearby'
import type { VehiclesStep } from './vehicles.step'

/** Nobody at the scene is asked for the tax of a vehicle; a record that has it can be corrected. */
const form: RecordKind<VehicleFields> = {
  ...vehicleForm,
  blank: () => ({ ...vehicleForm.blank(), licence_plate_type: PARTIAL }),
  // An id of 12 adds the tax section; 0 or a key such as 'new-1' becomes 0 or NaN and leaves it
  // out.
  sections({ id_vtk }) {
    const { plate, look, tax } = vehicleSections
    return [plate, look, 'pictures', ...(Number(id_vtk) ? [tax] : [])]
  },
  insert: (vehicle, sent) =>
    vehicleForm.insert!(vehicle, sent).catch((failure) => {
      // Other failures go on to the caller. The second insert has no catch, so there are at most
      // two tries.
      if (!isForbidden(failure)) throw failure
      // The report may be from before its writer went to other venues. Nobody has chosen one here.
      return vehicleForm.insert!({ ...vehicle, venues_usr2: undefined }, sent)
    }),
  // Spaces alone are refused however many there are, hence the trim beside the length.
  check({ licence_plate_vtk: plate }) {
    if (plate.trim() && plate.length >= LEAST) return {}
    return { licence_plate_vtk: 'At least 3 characters required for vehicle registration number.' }
  },
}

export class FindVehiclesStep extends FindStep<VehicleRow, VehicleDetail, VehicleFields, Vehicle> {
  /**
   * The inner blank is a function, so the venue is read from the report when a form is begun and
   * not when the step is built.
   */
  readonly kind = {
    register: vehicles,
    record,
    form: { ...form, blank: () => ({ ...form.blank(), ...this.place }) },
    named: namedVehicles,
    entryOfRecord: (detail: VehicleDetail) => reportedVehicle(detail) as Vehicle,
    entryOfForm: ({ id_vtk, venue_vtk, venues_usr2, ...vehicle }: VehicleFields): Vehicle => vehicle,
    fieldsOf: (vehicle: Vehicle): VehicleFields => ({ ...form.blank(), ...vehicle }) as VehicleFields,
    none: 'Please add/select a vehicle.',
    nextNames: 'Next and Save add this vehicle to the report.',
  }
  protected readonly selected: FieldId = fields.selectedVehicles
  protected readonly way = undefined

  protected override get nearby() {
    return atVenueOf(this.form.report)
  }

  /** The number that was asked for, until it has led to a vehicle. */
  protected override get sought(): string | undefined {
    const plate = this.form.report.involvedVehicles?.licence_plate_vtk ?? ''
    const isNamed = this.entries.some(({ licence_plate_vtk }) => samePlate(licence_plate_vtk, plate))
    return isNamed || plateProblem(plate) ? undefined : plate
  }

  /**
   * With nothing sought the && yields undefined, which spreads to nothing, and the form keeps its
   * own blank number and type.
   */
  protected override get given(): Partial<VehicleFields> {
    const { sought: licence_plate_vtk } = this
    const licence_plate_type = String(this.form.report.involvedVehicles?.licence_plate_type || PARTIAL)
    return { ...this.place, ...(licence_plate_vtk && { licence_plate_vtk, licence_plate_type }) }
  }

  private get place(): Pick<VehicleFields, 'venues_usr2'> {
    return { venues_usr2: venuesOfNew(this.form.report) }
  }

  protected override name(detail: VehicleDetail): void {
    super.name(detail)
    this.settle()
  }

  protected override mayGoOn(): Move {
    this.settle()
    return super.mayGoOn()
  }

  /** Whoever chooses a vehicle here or goes on has seen what their number led to. */
  private settle(): void {
    const { form } = this
    // VehicleSearch inherits this too: while its page is shown without findVehicles, a typed
    // number stays as it is.
    if (form.isShown(fields.findVehicles)) form.stepOf<VehiclesStep>(fields.vehicles)?.settle()
  }

  /** Whoever may leave things open is told what the vehicle lacks. */
  override async choose(id: Id, title?: string): Promise<void> {
    // Choosing a vehicle that is named already takes it out, so this has to be read before the
    // call; a removal then gives no warning.
    const wasNamed = this.isNamed(id)
    await super.choose(id, title)
    const added = wasNamed ? undefined : entryOf(namedVehicles, this.form.report, id)
    const lacksPlate = added && !added.licence_plate_vtk?.trim()
    if (lacksPlate && this.form.lenient) this.form.warn('Vehicle registration number cannot be blank.')
  }
}

export default defineStep({
  field: fields.findVehicles,
  step: FindVehiclesStep,
  view: () => import('./FindVehiclesStep.vue'),
})
