import type { Id } from '@/core/ids'
import type { MediaItem } from '@/shared/media/items'
import { pictureKinds } from '@/shared/recordPictures/kinds'
import record, { reportedVehicle } from '@/shared/vehicles/record'
import { vehicles } from '@/shared/vehicles/register'
import { confirm } from '@/ui/dialogs'
import { tellFailure } from '@/ui/notices'
import { entryOf, nameIn } from '../../model/namedRecords'
import { describedVehicles, type VehicleIncidentEntry } from '../../model/parts/vehicleIncident'
import { namedVehicles, type Vehicle } from '../../model/parts/vehicles'
import { fields } from '../../rules/fields'
import { hasField } from '../../rules/layout'
import { defineStep, ReportStep, type Missing, type Move } from '../contract'
import { keepFile } from '../keepFile'
import { vehicleStatuses } from '../vehicleStatuses'

const words = ['licence_plate_vtk', 'make_vtk', 'model_vtk', 'colour_vtk', 'description_vtk'] as const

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

  get isBegun(): boolean {
    const { status, photos } = this.entered
    return !!status || photos.length > 0 || words.some((name) => this.entered[name].trim())
  }

  /** Opens the page for another one, or to correct one. */
  async begin(_view: 'form' | 'list', key?: Id): Promise<void> {
    const known = entryOf(describedVehicles, this.form.report, key)
    if ((known || this.entered.key) && !(await this.mayDiscard())) return
    if (known) {
      const stored = Object.fromEntries(texts.map((name) => [name, known[name] ?? '']))
      Object.assign(this.entered, stored, { key })
    }
    this.form.show(this.field)
  }

  /** Asks before anything is lost, and empties the form. */
  private async mayDiscard(): Promise<boolean> {
    const known = entryOf(describedVehicles, this.form.report, this.entered.key)
    const { photos } = this.entered
    const isChanged = photos.length > 0 || texts.some((name) => this.entered[name] !== (known?.[name] ?? ''))
    const text = 'What you entered has not been saved.'
    if (isChanged && !(await confirm({ text, yes: 'Discard', no: 'Stay here', danger: true }))) return false
    Object.assign(this.entered, blank())
    return true
  }

  /** Whoever gives up a correction is back among the others. */
  override async back(): Promise<Move> {
    if (!this.entered.key) return
    if (await this.mayDiscard()) this.form.show(fields.describedVehicles)
    return false
  }

  /** A vehicle of the register is described already; the incident is joined to it. */
  async pick(id: Id): Promise<void> {
    const text = vehicles.reported!.add
    if (!(await confirm({ text, yes: 'Add', no: 'Cancel' }))) return
    try {
      const known = reportedVehicle(await record.load(id, this.signal)) as Vehicle
      nameIn(namedVehicles, this.form.report, known)
      this.picked = id
      for (const name of words) this.entered[name] = known[name] ?? ''
    } catch (failure) {
      tellFailure(failure)
    }
  }

  override missing(): Missing {
    const { page, report } = this.form
    if (this.isBegun && !(page && hasField(page, this.field))) {
      return { status: 'This vehicle is not added yet.' }
    }
    if (!this.isBegun && report.linked_vehicle_incident.length) return {}
    return {
      status: this.statuses.length > 0 && !this.entered.status && 'Required',
      plate: !this.isBegun && !this.statuses.length && 'Required',
    }
  }

  override async next(): Promise<void> {
    if (!this.isBegun || this.missing().status) return
    const { photos, key, ...described } = this.entered
    const { report } = this.form
    const known = entryOf(describedVehicles, report, key)
    const kept: Id[] = []
    for (const photo of photos) {
      if (await keepFile(report, photo, { moduleId: pictureKinds.vehicle.moduleId })) kept.push(photo.id)
    }
    const entry: VehicleIncidentEntry = {
      ...described,
      ...(kept.length && { fileid: [...kept, ...(known?.fileid ?? [])], img: photos[0].title }),
    }
    if (known) {
      const entries = describedVehicles.of(report)
      describedVehicles.put(
        report,
        entries.map((one) => (one === known ? { ...known, ...entry } : one)),
      )
    } else nameIn(describedVehicles, report, describedVehicles.withNewId(entry, report))
    Object.assign(this.entered, blank())
  }
}

export default defineStep({
  field: fields.describeVehicle,
  step: DescribeVehicleStep,
  view: () => import('./DescribeVehicleStep.vue'),
})
