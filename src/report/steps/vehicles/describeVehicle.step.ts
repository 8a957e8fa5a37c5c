import { same } from '@/core/compare'
import type { Id } from '@/core/ids'
import type { MediaItem } from '@/shared/media/items'
import { outbox } from '@/shared/device/outbox/outbox'
import { pictureKinds } from '@/shared/media/recordPictures/kinds'
import { fields } from '@/shared/questions/formFields'
import record, { reportedVehicle } from '@/shared/registers/vehicles/record'
import { vehicles } from '@/shared/registers/vehicles/register'
import { confirm, confirmDiscard } from '@/ui/dialogs'
import { tellFailure } from '@/ui/notices'
import { entryOf, nameIn } from '../../model/namedRecords'
import { describedVehicles, type VehicleIncidentEntry } from '../../model/parts/vehicleIncident'
import { namedVehicles, type Vehicle } from '../../model/parts/vehicles'
import { defineStep, ReportStep, type Arrival, type Missing, type Move, type Press } from '../contract'
import { keepFile } from '../keepFile'
import { vehicleStatuses } from '../vehicleStatuses'
import { VehicleSearch } from './vehicleSearch'

const words = ['licence_plate_vtk', 'make_vtk', 'model_vtk', 'colour_vtk', 'description_vtk'] as const

const REGISTER = 'register'

const texts = [...words, 'status'] as const

const blank = () => ({
  ...{ licence_plate_vtk: '', make_vtk: '', model_vtk: '', colour_vtk: '', description_vtk: '', status: '' },
  /** Of the vehicle that is being corrected. */
  key: undefined as Id | undefined,
  photos: [] as MediaItem[],
})

/** Describes one vehicle of the incident. Next puts it among the others. */
export class DescribeVehicleStep extends ReportStep {
  readonly statuses = vehicleStatuses()
  readonly entered = this.keep(blank())

  /** The one of the register that was chosen last. */
  picked?: Id
  readonly search = new VehicleSearch(this.form, this.field)
  /** The register is shown in place of the description. */
  isSearching = false

  override get pane(): string {
    return this.isSearching ? `${REGISTER} ${this.search.pane}` : ''
  }
  override set pane(pane: string) {
    const [place, ...within] = pane.split(' ')
    this.isSearching = place === REGISTER
    this.search.pane = within.join(' ')
    this.mark(undefined)
    this.form.banner = []
  }

  override enter(arrival: Arrival): void {
    if (arrival !== 'opening') this.isSearching = this.search.isWriting
    if (this.isSearching) this.search.enter(arrival)
  }

  /** Shows the register, or the vehicle of the report with this id. */
  openRegister(vehicle?: Vehicle): void {
    const { idOf, isNew } = namedVehicles
    this.search.plate = this.entered.licence_plate_vtk
    this.search.found = undefined
    this.pane = REGISTER
    if (vehicle) this.search.show(isNew(vehicle) ? 'form' : 'record', idOf(vehicle))
    else this.search.show('list')
  }

  /** What was found needs no describing again. */
  private closeRegister(): void {
    this.pane = ''
    const { found } = this.search
    const [, ...look] = words
    if (found && this.search.isNamed(found.id_vtk) && !look.some((name) => this.entered[name].trim())) {
      this.describe(found)
    }
  }

  private describe(vehicle: Vehicle): void {
    this.picked = vehicle.id_vtk
    for (const name of words) this.entered[name] = vehicle[name] ?? ''
  }

  get isBegun(): boolean {
    const { status, photos } = this.entered
    return !!status || photos.length > 0 || words.some((name) => this.entered[name].trim())
  }

  private get corrected(): VehicleIncidentEntry | undefined {
    return entryOf(describedVehicles, this.form.report, this.entered.key)
  }

  /** A new photo takes the place of the one that the vehicle has. */
  get replacesPhoto(): boolean {
    return !!this.corrected?.fileid?.length
  }

  /** Opens the page for another one, or to correct one. */
  async begin(_view: 'form' | 'list', key?: Id): Promise<void> {
    const vehicle = entryOf(describedVehicles, this.form.report, key)
    if ((vehicle || this.entered.key) && !(await this.mayDiscard())) return
    if (vehicle) {
      const stored = Object.fromEntries(texts.map((name) => [name, vehicle[name] ?? '']))
      Object.assign(this.entered, stored, { key })
    }
    this.form.show(this.field)
  }

  /** Asks before anything is lost, and empties the form. */
  private async mayDiscard(): Promise<boolean> {
    const { corrected, entered } = this
    const { photos } = entered
    const isChanged = photos.length > 0 || texts.some((name) => entered[name] !== (corrected?.[name] ?? ''))
    if (isChanged && !(await confirmDiscard())) return false
    this.empty()
    return true
  }

  private empty(): void {
    for (const photo of this.entered.photos) void this.removePhoto(photo)
    Object.assign(this.entered, blank())
  }

  /** Empties the form that corrects a vehicle which is no longer in the report. */
  giveUp(key: Id): void {
    if (same(this.entered.key, key)) this.empty()
  }

  /** Whoever gives up a correction is back among the others. */
  override async back(): Promise<Move> {
    if (this.isSearching) {
      if ((await this.search.back()) !== false) this.closeRegister()
      return false
    }
    if (!this.entered.key) return
    if (await this.mayDiscard()) this.form.show(fields.describedVehicles)
    return false
  }

  /** The photo waits on the device at once: whoever goes on after a break finds it again. */
  async addPhoto(photo: MediaItem, replaced: MediaItem[]): Promise<void> {
    const { moduleId } = pictureKinds.vehicle
    if (!(await keepFile(this.form.report, photo, { moduleId }))) this.entered.photos = replaced
    else for (const earlier of replaced) await this.removePhoto(earlier)
  }

  removePhoto({ id }: MediaItem): Promise<void> {
    return outbox.removeFile(id)
  }

  /** A vehicle of the register is described already; the incident is joined to it. */
  async pick(id: Id): Promise<void> {
    const text = vehicles.reported!.add
    if (!(await confirm({ text, yes: 'Add', no: 'Cancel' }))) return
    try {
      const vehicle = reportedVehicle(await record.load(id, this.signal)) as Vehicle
      nameIn(namedVehicles, this.form.report, vehicle)
      this.describe(vehicle)
    } catch (failure) {
      tellFailure(failure)
    }
  }

  /** What was typed and left on the way would be lost when the report goes out. */
  private get isLeft(): boolean {
    return !this.isShown && (this.isBegun || this.search.isWriting)
  }

  override get strict(): Press[] {
    return this.isLeft ? ['next'] : []
  }

  override missing(): Missing {
    const { report } = this.form
    if (this.isLeft) return { status: 'This vehicle is not added yet.' }
    if (this.isShown && this.isSearching) return {}
    if (!this.isBegun && report.linked_vehicle_incident.length) return {}
    return {
      status: this.statuses.length > 0 && !this.entered.status && 'Required',
      plate: !this.isBegun && !this.statuses.length && 'Required',
    }
  }

  override async next(): Promise<Move> {
    if (this.isSearching) {
      if ((await this.search.next()) !== false) this.closeRegister()
      return false
    }
    if (!this.isBegun) return
    const { corrected } = this
    const { photos, key: _, ...described } = this.entered
    const { report } = this.form
    const [photo] = photos
    const entry: VehicleIncidentEntry = {
      ...described,
      ...(photo && { fileid: [photo.id], img: photo.title }),
    }
    if (photo) for (const earlier of corrected?.fileid ?? []) await outbox.removeFile(earlier)
    if (corrected) {
      const entries = describedVehicles.of(report)
      describedVehicles.put(
        report,
        entries.map((one) => (one === corrected ? { ...corrected, ...entry } : one)),
      )
    } else nameIn(describedVehicles, report, describedVehicles.withNewId(entry, report))
    Object.assign(this.entered, blank())
  }

  override async save(press: Press | 'save'): Promise<void> {
    if (this.isSearching) await this.search.save(press)
  }

  override leave(): void {
    this.search.leave()
    super.leave()
  }
}

export default defineStep({
  field: fields.describeVehicle,
  step: DescribeVehicleStep,
  view: () => import('./DescribeVehicleStep.vue'),
})
