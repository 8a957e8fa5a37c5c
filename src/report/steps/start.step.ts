/*
 * Asks when the incident began and offers the present until a time is chosen. Reading goes through
 * `time`, which falls back to `now`, and `save` writes that result into the report, so an
 * untouched page still leaves a date.
 */
import dayjs from 'dayjs'
import { present } from '@/core/clock'
import { readMoment, wrongClockText } from '@/core/dates'
import type { DateParts } from '@/shared/questions/answers'
import { everyTime, pastTimes } from '@/shared/questions/dates'
import { fields } from '@/shared/questions/formFields'
import { KEPT_TIME, partsOfTime, timeOfParts, withChosen } from '../rules/times'
import { defineStep } from './contract'
import { TimeStep } from './timeStep'

/** When the incident began: now, unless somebody says otherwise, and never later. */
export class StartStep extends TimeStep {
  readonly title = this.label('When did it start?')
  /** The present, as it was when the page was shown or something changed. */
  private now = present()

  override enter() {
    this.now = present()
  }

  private get time(): string {
    const { date, editing } = this.form.report
    // An edited report without a date keeps it empty instead of getting the present.
    return date || editing ? date : dayjs(this.now).format(KEPT_TIME)
  }

  override save() {
    this.form.report.date = this.time
  }

  get parts() {
    return partsOfTime(this.time)
  }

  get times() {
    return withChosen(this.form.report.editing ? everyTime : pastTimes(this.parts, this.now), this.parts)
  }

  override get latest() {
    return dayjs(this.now).format('YYYY/MM/DD')
  }

  override get notice() {
    return wrongClockText()
  }

  get error() {
    const { date } = this.form.report
    const start = readMoment(date)
    if (date && !start) return 'Please enter a date.'
    // Compared with the clock of this moment, not with `now`, which may be older.
    return start?.isAfter(present()) ? 'This time is in the future.' : undefined
  }

  change(parts: Partial<DateParts>): void {
    // Renewed first, because `parts` falls back to it while no date is set.
    this.now = present()
    this.form.report.date = timeOfParts({ ...this.parts, ...parts })
    this.form.banner = []
  }
}

export default defineStep({
  field: fields.start,
  step: StartStep,
  view: () => import('./TimeStep.vue'),
})
