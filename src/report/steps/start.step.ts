import dayjs from 'dayjs'
import { readMoment } from '@/core/dates'
import { label } from '@/core/labels'
import type { DateParts } from '@/shared/questions/answers'
import { timesOnOffer } from '@/shared/questions/dates'
import { KEPT_TIME } from '../model/record'
import { partsOfTime, timeOfParts, withChosen } from '../rules/times'
import { defineStep } from './contract'
import { TimeStep } from './timeStep'

/** When the incident began: now, unless somebody says otherwise, and never later. */
export class StartStep extends TimeStep {
  readonly title = label('incident', 55, 'When did it start?')
  /** The present, as it was when the page was shown or something changed. */
  private now = new Date()

  override enter() {
    this.now = new Date()
    this.form.report.date ||= dayjs(this.now).format(KEPT_TIME)
  }

  get parts() {
    return partsOfTime(this.form.report.date)
  }

  get times() {
    const offered = timesOnOffer(this.parts, !this.form.report.editing, this.now)
    return withChosen(offered, this.parts)
  }

  override get latest() {
    return dayjs(this.now).format('YYYY/MM/DD')
  }

  get error() {
    const isLater = readMoment(this.form.report.date)?.isAfter(this.now)
    return isLater ? 'This time is in the future.' : undefined
  }

  change(parts: Partial<DateParts>): void {
    this.now = new Date()
    this.form.report.date = timeOfParts({ ...this.parts, ...parts })
    this.form.banner = []
  }
}

export default defineStep({
  field: 55,
  step: StartStep,
  view: () => import('./TimeStep.vue'),
})
