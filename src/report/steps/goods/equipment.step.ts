/*
 * Records the organisation's own things as lines of the report, each with a number, description,
 * status, value and quantity. The inherited line handling reads the lines through `stored` and
 * hands them back through `put`, which works out each subtotal before the report gets them.
 * Completeness decides what counts: a line that lacks a needed field stays in the report but is
 * worth nothing in `sums`, and `missing` judges the page by that total. Where the setting and the
 * rights allow it, `lookUp` fills in a description by asset number, through the same `change` as
 * typing.
 */
import { address, constanObject } from '@/core/addresses'
import { same } from '@/core/compare'
import { configuration } from '@/core/configuration'
import { webRequestObject } from '@/core/requests'
import { WebRequestType } from '@/core/requestTypes'
import { can } from '@/core/rights'
import { fields } from '@/shared/questions/formFields'
import { tellFailure } from '@/ui/notices'
import type { EquipmentLine } from '../../model/parts/equipment'
import { subTotal, whole } from '../../rules/goods'
import { money, pence, sum } from '../../rules/money'
import { defineStep, type Missing, type Press } from '../contract'
import { vehicleStatuses } from '../vehicleStatuses'
import { LinesStep, piecesOf, type LineField } from './linesStep'

/**
 * The status drops out of these in `neededFor` where the organisation has no statuses to choose
 * from.
 */
const needed = [
  'equipment_assetNumber',
  'equipment_description',
  'equipment_status',
  'equipment_approxValue',
  'equipment_quantity',
] as const

/**
 * A function, so that the configuration is read when asked; `looksUp` asks once, when the step is
 * made, and keeps that answer.
 */
const setting = () => configuration.get('appMenuConfig')?.Equipment_setting as unknown[] | undefined

/** What the register of equipment says about an asset. */
interface Asset {
  /**
   * Either may be missing; `lookUp` joins what there is.
   */
  type_vtk?: string
  description_vtk?: string
}

/** The organisation's own things that were stolen, lost or damaged. There may be none. */
export class EquipmentStep extends LinesStep<EquipmentLine> {
  readonly title = this.label('Equipment')
  readonly addLabel = 'Add equipment'
  override get strict(): Press[] {
    return ['next', 'submit']
  }
  /** Asset numbers can be looked up in the register. */
  readonly looksUp = same(setting()?.[1], 2) && can('Equipment', 'view')
  /** The line whose number is being looked up. */
  lookingFor?: EquipmentLine

  protected get stored(): EquipmentLine[] {
    return this.form.report.linked_equipment_incident
  }

  get statuses(): string[] {
    return vehicleStatuses()
  }

  protected start() {
    // One piece to begin with, so that a single thing needs no count.
    return { equipment_quantity: 1 }
  }

  protected put(lines: EquipmentLine[]): void {
    for (const line of lines) {
      // Set anew for each line on every call, so a line that loses a needed field falls back to 0
      // instead of keeping its old subtotal.
      const isComplete = !this.lackedBy(line).length
      line.subTotal = isComplete ? subTotal(line.equipment_approxValue, line.equipment_quantity) : 0
    }
    this.offered = []
    this.form.report.linked_equipment_incident = lines
  }

  /** Of complete lines only. */
  get sums() {
    const complete = this.lines.filter((line) => !this.lackedBy(line).length)
    // A quantity that gives no number counts as 0, or it would spoil the whole sum.
    const pieces = sum(complete.map((line) => whole(line.equipment_quantity) || 0))
    const worth = ({ equipment_approxValue, equipment_quantity }: EquipmentLine) =>
      Number(equipment_approxValue) * Number(equipment_quantity)
    // The lines are added before the total is turned into money, so it is converted once: 2 pieces
    // at 120 give 240.00.
    return [{ label: 'In total', pieces, value: money(pence(sum(complete.map(worth)))) }]
  }

  async lookUp(line: EquipmentLine): Promise<void> {
    const number = String(line.equipment_assetNumber ?? '').trim()
    // One search at a time for the whole page: a second one is ignored until `lookingFor` is free
    // again.
    if (!number || this.lookingFor) return
    this.lookingFor = line
    try {
      const url = address(constanObject.get_equpiments, number)
      const { data } = await webRequestObject.postRequest<{ data: Asset }>(
        'POST',
        url,
        null,
        WebRequestType.get_equpiments,
        { signal: this.signal },
      )
      // "Radio" and "Handheld" become "Radio. Handheld"; with one of them missing there is no
      // stray full stop. The result replaces a description that was typed.
      const equipment_description = [data.type_vtk, data.description_vtk].filter(Boolean).join('. ')
      this.change(line, { equipment_description })
    } catch (failure) {
      tellFailure(failure)
    } finally {
      // Also after a failure, or no number could be looked up any more.
      this.lookingFor = undefined
    }
  }

  fieldsOf(line: EquipmentLine): LineField<EquipmentLine>[] {
    const search = {
      label: 'Look the number up',
      busy: this.lookingFor === line,
      run: () => this.lookUp(line),
    }
    return [
      { member: 'equipment_assetNumber', label: 'Asset Number', ...(this.looksUp && { search }) },
      { member: 'equipment_description', label: 'Description' },
      { member: 'equipment_status', label: 'Status', as: 'choice', options: this.statuses },
      { member: 'equipment_approxValue', label: 'Approximate Value', as: 'money', wide: true },
      { member: 'equipment_quantity', label: 'Quantity', as: 'count', wide: true },
    ]
  }

  /** Nobody has to choose a status where there is none. */
  neededFor() {
    return needed.filter((member) => member !== 'equipment_status' || this.statuses.length)
  }

  override missing(): Missing {
    // No lines at all are fine. With lines, one complete line of some value is enough, and
    // incomplete ones beside it don't hold anybody up.
    const isWorthless = this.lines.length > 0 && Number(this.sums[0].value) === 0
    return isWorthless ? { ...this.gaps, banner: 'Please add a equipment' } : {}
  }

  /** On the way back nobody needs a list of vehicles that is empty. */
  override back() {
    const { vehicleIncident, linked_vehicle_incident: vehicles } = this.form.report
    if (vehicleIncident === 'no' || !vehicles.length) return { over: [fields.describedVehicles] }
  }

  protected finished = (line: EquipmentLine) => line

  wordsOf(line: EquipmentLine) {
    const { equipment_assetNumber: number, equipment_description: description, equipment_status } = line
    // Without a description the number becomes the title, and is then left out of the details
    // below so that it doesn't stand there twice.
    const title = description || String(number ?? '')
    const pieces = piecesOf(line.equipment_quantity, line.equipment_approxValue)
    return { title, about: [pieces, description && number, equipment_status] }
  }
}

export default defineStep({
  field: fields.equipment,
  step: EquipmentStep,
  view: () => import('./EquipmentStep.vue'),
})
