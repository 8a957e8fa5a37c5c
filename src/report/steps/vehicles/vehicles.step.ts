import { watch } from 'vue'
import type { Id } from '@/core/ids'
import { answersSoon, network } from '@/core/network'
import { inTime } from '@/core/patience'
import { typedSigns } from '@/core/plainText'
import { can } from '@/core/rights'
import { spinner } from '@/core/spinner'
import { fields } from '@/shared/questions/formFields'
import { listVehicles } from '@/shared/registers/vehicles/requests'
import type { VehicleRow } from '@/shared/registers/vehicles/vehicle'
import { FULL, PARTIAL } from '@/shared/registers/vehicles/vehicleForm'
import { exchanged } from '@/shared/forms/aside'
import { confirm } from '@/ui/dialogs'
import { tell } from '@/ui/notices'
import { namedVehicles, type InvolvedVehicleDetails } from '../../model/parts/vehicles'
import type { YesNo } from '../../model/parts/people'
import { plateProblem, samePlate } from '../../rules/plates'
import { defineStep, ReportStep, type Missing, type Move, type Press } from '../contract'
import { isOwnOnly } from '../find/selectedStep'
import type { FindVehiclesStep } from './findVehicles.step'

const none = { vehicleList: '', licence_plate_vtk: '' } as const

/** Whether a vehicle was involved, and its number: the next page shows what the register has for it. */
export class VehiclesStep extends ReportStep {
  readonly title = this.label('Was a vehicle involved?')
  /** The number as somebody typed it here, until they have gone on from what it led to. */
  private readonly typed = this.keep<{ plate?: string }>({})

  constructor(...own: ConstructorParameters<typeof ReportStep>) {
    super(...own)
    this.until(
      watch(
        () => !!this.typed.plate && this.isNamed,
        (isNamed) => isNamed && this.settle(),
        { immediate: true },
      ),
    )
  }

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
    const { report } = this.form
    report.exchange('vehicles', [before, answer], {
      vehicles: [],
      involvedVehicles: { ...none, licence_plate_type, areVehicleInvolved: answer },
    })
    this.typed.plate = exchanged(report.aside, 'plate', [before, answer], { ...this.typed })?.plate
  }

  get plate(): string {
    return this.typed.plate ?? this.part?.licence_plate_vtk ?? ''
  }
  set plate(text: string) {
    // A phone may write a dash, or paste signs that nobody sees, which no number plate has.
    const plate = typedSigns(text)
    this.part!.licence_plate_vtk = plate
    this.typed.plate = plate || undefined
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

  private get isUnsought(): boolean {
    const isTyped = !!this.typed.plate?.trim() && this.part?.areVehicleInvolved === 'yes'
    return isTyped && !this.isNamed && !!this.finder
  }

  /** Whoever leaves by the list of parts must not lose the number, also where they may leave answers open. */
  override get strict(): ReportStep['strict'] {
    return this.isUnsought ? ['submit elsewhere'] : []
  }

  override missing(): Missing {
    if (!this.part) return { answer: 'Required' }
    if (this.part.areVehicleInvolved === 'no' || this.isNamed) return {}
    const plate = plateProblem(this.plate)
    const unsought =
      !plate &&
      !this.isShown &&
      this.isUnsought &&
      `${this.plate} is not part of this report yet. Please press Next to look for it.`
    return { plate, unsought, banner: unsought || (plate?.startsWith('Special') && plate) }
  }

  private get finder(): FindVehiclesStep | undefined {
    return this.form.stepOf<FindVehiclesStep>(fields.findVehicles)
  }

  /** The next page begins with the vehicle, with those that it may be, or with a form for it. */
  override async next(): Promise<Move> {
    if (this.part?.areVehicleInvolved !== 'yes') return
    const { isNamed, finder } = this
    if (!isNamed) {
      if (plateProblem(this.plate)) return
      if (finder && !(await this.prepare(finder, await this.search()))) return false
    }
    // Where one page asks all of it, the press has brought its next view.
    return isNamed ? { over: [fields.findVehicles] } : !this.form.isShown(fields.findVehicles)
  }

  override async submit(): Promise<boolean> {
    return (await this.next()) !== false
  }

  /** A report that is saved has vehicles, and no number that nobody has looked for. */
  override save(press: Press | 'save'): boolean {
    return press !== 'save' || this.form.leaving || !this.isUnsought
  }

  /** Its writer has seen what the number led to. */
  settle(): void {
    this.typed.plate = undefined
  }

  private async prepare(finder: FindVehiclesStep, found: VehicleRow[]): Promise<boolean> {
    const { plate, plateType } = this
    const match = found.find((row) => samePlate(row.licence_plate_vtk, plate))
    if (match && String(plateType) === FULL) return finder.prepare('record', match.id_vtk)
    const half = finder.following
    const goesOn = half && !match && (!found.length || (await finder.holdsMore()))
    if (found.length && !goesOn) return finder.prepare('list')
    const given = { licence_plate_vtk: plate, licence_plate_type: String(plateType) }
    return finder.prepare('form', goesOn ? half.id : await this.correctedBy(plate), given)
  }

  /** Another number may correct that of the vehicle that was written down for this report, if its writer says so. */
  private async correctedBy(plate: string): Promise<Id | undefined> {
    const { report } = this.form
    const [vehicle = {}] = namedVehicles.of(report)
    const { licence_plate_vtk: before, form_key } = vehicle
    const mayChange = form_key && (can('vehicle', 'edit') || isOwnOnly(vehicle, 'vehicle'))
    // What the register has can't be corrected without it.
    const mayCorrect = namedVehicles.isNew(vehicle) || (mayChange && network.online && (await answersSoon()))
    const isOwn = before && !report.wasSubmitted && mayCorrect
    const isCorrected = isOwn && (await confirm({ text: `Is ${plate} the corrected number of ${before}?` }))
    return isCorrected ? namedVehicles.idOf(vehicle) : undefined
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
