import type { Id } from '@/core/ids'
import { answersSoon, network } from '@/core/network'
import { inTime } from '@/core/patience'
import { can } from '@/core/rights'
import { spinner } from '@/core/spinner'
import { listVehicles } from '@/shared/registers/vehicles/requests'
import type { VehicleRow } from '@/shared/registers/vehicles/vehicle'
import { FULL, PARTIAL } from '@/shared/registers/vehicles/vehicleForm'
import { tell } from '@/ui/notices'
import { namedVehicles, type InvolvedVehicleDetails } from '../../model/parts/vehicles'
import type { YesNo } from '../../model/parts/people'
import { fields } from '../../rules/fields'
import { plateProblem, samePlate } from '../../rules/plates'
import { defineStep, ReportStep, type Missing, type Move } from '../contract'
import type { FindVehiclesStep } from './findVehicles.step'

const none = { vehicleList: '', licence_plate_vtk: '' } as const

/** Whether a vehicle was involved, and its number: the next page shows what the register has for it. */
export class VehiclesStep extends ReportStep {
  readonly title = this.label('Was a vehicle involved?')
  get part(): InvolvedVehicleDetails | undefined {
    return this.form.report.involvedVehicles
  }

  say(answer: YesNo): void {
    const before = this.part?.areVehicleInvolved
    if (answer === before) return
    this.form.banner = []
    // What it asks next nobody has left out yet.
    this.mark(undefined)
    const licence_plate_type = answer === 'yes' ? PARTIAL : ''
    this.form.report.exchange('vehicles', [before, answer], {
      vehicles: [],
      involvedVehicles: { ...none, licence_plate_type, areVehicleInvolved: answer },
    })
  }

  get plate(): string {
    return this.part?.licence_plate_vtk ?? ''
  }
  set plate(plate: string) {
    this.part!.licence_plate_vtk = plate
    this.form.banner = []
  }

  get plateType(): Id {
    return this.part?.licence_plate_type || PARTIAL
  }
  set plateType(type: Id) {
    this.part!.licence_plate_type = type
  }

  /** The report has the vehicle already; or it has some, and nobody looks for another. */
  private get isNamed(): boolean {
    const { vehicles } = this.form.report
    return vehicles.some(({ licence_plate_vtk }) => !this.plate || samePlate(licence_plate_vtk, this.plate))
  }

  /** The vehicle whose number stood here, if it was written down for this report: another number corrects it. */
  private get writtenHere(): Id | undefined {
    const [vehicle] = namedVehicles.of(this.form.report)
    const isOwn = vehicle && (namedVehicles.isNew(vehicle) || vehicle.form_key)
    return isOwn ? namedVehicles.idOf(vehicle) : undefined
  }

  override missing(): Missing {
    if (!this.part) return { answer: 'Required' }
    if (this.part.areVehicleInvolved === 'no' || this.isNamed) return {}
    const plate = plateProblem(this.plate)
    return { plate, banner: plate?.startsWith('Special') && plate }
  }

  private get finder(): FindVehiclesStep | undefined {
    return this.form.stepOf<FindVehiclesStep>(fields.findVehicles)
  }

  /** The next page begins with the vehicle, with those that it may be, or with a new one. */
  override async next(): Promise<Move> {
    const { plate, plateType: type } = this
    if (this.part?.areVehicleInvolved !== 'yes') return
    if (this.isNamed) return { over: [fields.findVehicles] }
    if (plateProblem(plate)) return
    const found = await this.search()
    const known = String(type) === FULL && found.find((row) => samePlate(row.licence_plate_vtk, plate))
    const given = { licence_plate_vtk: plate, licence_plate_type: String(type) }
    if (known) await this.finder?.prepare(`record ${known.id_vtk}`)
    else if (found.length) await this.finder?.prepare('')
    else await this.finder?.prepare(['form', this.writtenHere].join(' ').trim(), given)
  }

  /** Goes on with a vehicle that was found while somebody typed. */
  pick(id: Id): void {
    void this.finder?.begin('record', id)
  }

  private async search(): Promise<VehicleRow[]> {
    if (!network.online || !can('vehicle')) return []
    // Where nothing answers, nobody waits for the search either.
    const isLost = new Promise<undefined>((lost) => {
      void answersSoon().then((answers) => answers || lost(undefined))
    })
    const search = () => Promise.race([this.lookUp(), isLost])
    try {
      const found = await inTime(spinner.during(search, 'Looking for the vehicle'))
      if (found) return found
    } catch {
      // Whoever is at the scene writes the vehicle down.
    }
    tell('The register could not be searched. Please enter the vehicle here.', 'failure')
    return []
  }

  /** First near the venue; a vehicle that is at home elsewhere is no new one either. */
  private async lookUp(): Promise<VehicleRow[]> {
    const isFull = String(this.plateType) === FULL
    const { id, country_vns: country, region_vns: region, zone_vns: zone } = this.form.report.venue
    const near = await this.ask(isFull ? 'full' : 'partial', { country, zone, venue: id, region })
    const isFound = near.some((row) => !isFull || samePlate(row.licence_plate_vtk, this.plate))
    return isFound ? near : this.ask('all', {})
  }

  private async ask(tab: string, place: object): Promise<VehicleRow[]> {
    const search = { ...place, name: this.plate }
    const asked = { tab, part: {}, search, searching: false }
    return (await listVehicles<VehicleRow>(asked, { page: 1 }, this.signal)).rows
  }
}

export default defineStep({
  field: fields.vehicles,
  step: VehiclesStep,
  view: () => import('./VehiclesStep.vue'),
})
