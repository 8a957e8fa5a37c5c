import dayjs from 'dayjs'
import { present } from '@/core/clock'
import { readMoment } from '@/core/dates'
import type { DateParts } from '@/shared/questions/answers'
import { fields } from '../rules/fields'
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
  /** What was chosen before the start, and for which one. */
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
    if (this.refused?.start === this.start) return this.refused.time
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

  get error() {
    return readMoment(this.time)?.isBefore(this.first) ? 'This time is before the start.' : undefined
  }

  change(parts: Partial<DateParts>): void {
    const before = this.time || this.first.format(KEPT_TIME)
    const time = timeOfParts({ ...partsOfTime(before), ...parts })
    const isTooSoon = readMoment(time)?.isBefore(this.first)
    // "Now" sets all parts, and may be pressed in the first minute.
    const isNow = parts.dt && parts.hrSelect
    this.refused = isTooSoon && !isNow ? { time, start: this.start } : undefined
    if (!this.refused) this.form.report.finish_date = isTooSoon ? this.first.format(KEPT_TIME) : time
    this.form.banner = []
  }
}

export default defineStep({
  field: fields.finish,
  step: FinishStep,
  view: () => import('./TimeStep.vue'),
})
