import dayjs from 'dayjs'
import { present } from '@/core/clock'
import { readMoment } from '@/core/dates'
import type { DateParts } from '@/shared/questions/answers'
import { fields } from '@/shared/questions/formFields'
import {
  finishFor,
  firstFinish,
  KEPT_TIME,
  partsOfTime,
  timeOfParts,
  timesFrom,
  withChosen,
} from '../rules/times'
import { defineStep } from './contract'
import { TimeStep } from './timeStep'

/**
 * When the incident was over: a minute after its start, unless somebody says otherwise, and never earlier. A submitted
 * incident without a finish stays without one until somebody enters it.
 */
export class FinishStep extends TimeStep {
  readonly title = this.label('When was it over?')
  /** What was chosen too early, and for which start. It counts once the start is early enough. */
  private refused?: { time: string; start: string }

  override enter() {
    this.refused = undefined
  }

  private get start(): string {
    return this.form.report.date || dayjs(present()).format(KEPT_TIME)
  }

  private get first() {
    return firstFinish(this.start)
  }

  private get time(): string {
    const { refused } = this
    if (refused && (refused.start === this.start || !this.isTooSoon(refused.time))) return refused.time
    const { finish_date: stored, wasSubmitted } = this.form.report
    return !stored && wasSubmitted ? '' : finishFor(this.start, stored)
  }

  get parts() {
    return partsOfTime(this.time)
  }

  get times() {
    return withChosen(timesFrom(this.first, this.parts), this.parts)
  }

  override get earliest() {
    return this.first.format('YYYY/MM/DD')
  }

  private isTooSoon(time: string): boolean {
    return readMoment(time)?.isBefore(this.first) ?? false
  }

  get error() {
    return this.isTooSoon(this.time) ? 'This time is before the start.' : undefined
  }

  change(parts: Partial<DateParts>): void {
    const before = this.time || this.first.format(KEPT_TIME)
    const time = timeOfParts({ ...partsOfTime(before), ...parts })
    const isTooSoon = this.isTooSoon(time)
    // "Now" sets all parts, and may be pressed in the first minute.
    const isNow = parts.dt && parts.hrSelect
    this.refused = isTooSoon && !isNow ? { time, start: this.start } : undefined
    if (!this.refused) this.form.report.finish_date = isTooSoon ? this.first.format(KEPT_TIME) : time
    this.form.banner = []
  }

  override save() {
    const { refused, error, time } = this
    if (refused?.time === time && !error) this.form.report.finish_date = time
  }
}

export default defineStep({
  field: fields.finish,
  step: FinishStep,
  view: () => import('./TimeStep.vue'),
})
