import { isOn, listOf } from '@/core/compare'
import type { Find } from '@/elements/select/options'
import { staffUtilService, workOf } from '@/shared/directory/staff'
import { exchanged } from '@/shared/forms/aside'
import { linkedStaffList } from '@/shared/device/lists/lists'
import { once } from '@/shared/device/lists/once'
import { fields } from '@/shared/questions/formFields'
import type { YesNo } from '../../model/parts/people'
import { nobodySaid, type StaffChoice } from '../../model/parts/staff'
import { defineStep, ReportStep, type Missing, type Press } from '../contract'

/** So that colleagues can be chosen without a network; the list is renewed whenever the application was opened. */
const bringStaff = once(() => linkedStaffList.refresh())

/** Somebody in the list, with what tells them from others of their name. */
type Listed = StaffChoice & { about?: string }

/** The colleagues who were involved. */
export class StaffStep extends ReportStep {
  readonly title = this.label('Was another member of staff involved?')
  /** Somebody was involved, and isn't chosen yet. */
  private readonly kept = this.keep({ choosing: false })

  get answer(): YesNo | undefined {
    const { linkedStaff } = this.form.report
    if (this.kept.choosing) return 'yes'
    return linkedStaff && (isOn(linkedStaff.isSet) ? 'yes' : 'no')
  }

  get chosen(): Listed[] {
    return listOf(this.form.report.linkedStaff?.linkedStaff)
  }

  say(answer: YesNo): void {
    // What it asks next nobody has left out yet.
    this.mark(undefined)
    const { report } = this.form
    const staff = exchanged(report.aside, 'staff', [this.answer, answer], this.chosen)
    if (answer === 'yes') return this.choose(staff ?? [])
    this.kept.choosing = false
    report.linkedStaff = { ...nobodySaid(), isDenied: true }
    this.form.banner = []
  }

  /** Only names and ids, so that nothing else about them travels with the report. */
  choose(staff: StaffChoice[]): void {
    const linkedStaff = staff.map(({ caption, value }) => ({ caption, value }))
    this.kept.choosing = !staff.length
    this.form.report.linkedStaff = staff.length ? { isSet: true, linkedStaff } : undefined
    this.form.banner = []
  }

  readonly findStaff: Find<Listed> = async (text, start, limit, signal) => {
    const { rows, total } = await staffUtilService.search(text, { start, limit, signal })
    return { rows: rows.map((one) => ({ ...one, about: workOf(one) })), total }
  }

  /** A call for help holds nobody up with this. */
  override missing(): Missing {
    if (this.form.isPreset) return {}
    return {
      answer: !this.answer && 'Required',
      staff: this.answer === 'yes' && !this.chosen.length && 'Please choose who.',
    }
  }

  override save(press: Press | 'save') {
    const { report, isPreset } = this.form
    if (this.kept.choosing && press === 'save') report.linkedStaff = { isSet: true, linkedStaff: [] }
    else if (!this.answer && !report.editing && (isPreset || press === 'save'))
      report.linkedStaff = nobodySaid()
  }
}

export default defineStep({
  field: fields.linkedStaff,
  step: StaffStep,
  view() {
    bringStaff().catch(() => {})
    return import('./StaffStep.vue')
  },
})
