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
 * When the incident was over: a minute after its start, unless somebody says otherwise, and never earlier. A stored
 * incident without a finish stays without one until somebody enters it.
 */
export class FinishStep extends TimeStep {
  readonly title = this.label('When was it over?')
  /** What was chosen, and for which start. */
  private chosen?: { time: string; start: string }

  override enter() {
    this.chosen = undefined
  }

  private get start(): string {
    return this.form.report.date || dayjs(present()).format(KEPT_TIME)
  }

  private get first() {
    return firstFinish(this.start)
  }

  private get time(): string {
    if (this.chosen?.start === this.start) return this.chosen.time
    const { finish_date: stored, editing } = this.form.report
    if (!stored && editing) return ''
    return finishFor(this.start, stored)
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
    // "Now" sets all parts, and may be pressed in the first minute.
    const tooSoon = parts.dt && parts.hrSelect && readMoment(time)!.isBefore(this.first)
    this.chosen = { time: tooSoon ? this.first.format(KEPT_TIME) : time, start: this.start }
    this.form.banner = []
    this.save()
  }

  override save() {
    if (!this.error) this.form.report.finish_date = this.time
  }
}

export default defineStep({
  field: fields.finish,
  step: FinishStep,
  view: () => import('./TimeStep.vue'),
})
