/*
 * Asks whether an offender was involved, then either why not or how to name them. The answer lives
 * in the report and not in the step: say() replaces the offender part, the way is kept in namesBy,
 * and missing() reads both to decide what still holds the writer up.
 */
import { network } from '@/core/network'
import { can } from '@/core/rights'
import { fields } from '@/shared/questions/formFields'
import { namedOffenders, type OffenderPart } from '../../model/parts/offenders'
import type { Way, YesNo } from '../../model/parts/people'
import { defineStep, ReportStep, type Missing, type Press } from '../contract'

const WHY_NOT = 69
const INVOLVED = 97

/** Whether somebody did it, and how the writer wants to name them. */
export class OffendersStep extends ReportStep {
  readonly title = this.label('Was an offender involved?', INVOLVED)
  readonly reason = this.label('Why was nobody involved?', WHY_NOT)
  readonly reasonHint = this.hintOf(WHY_NOT)

  override get hint() {
    return this.hintOf(INVOLVED)
  }

  get part(): OffenderPart | undefined {
    return this.form.report.offender ?? undefined
  }

  get isRequired(): boolean {
    return this.wants(INVOLVED)
  }

  get reasonRequired(): boolean {
    return this.wants(WHY_NOT)
  }

  /**
   * Giving the same answer again must change nothing, or the blank part below would take the place
   * of what is already filled in. Both answers go to exchange, so names given under a yes come
   * back after a no and another yes.
   */
  say(answer: YesNo): void {
    const before = this.part?.isOffenderInvolved
    if (answer === before) return
    this.form.banner = []
    // What it asks next nobody has left out yet.
    this.mark(undefined)
    const offenderDetails = answer === 'yes' ? [] : ''
    this.form.report.exchange('offenders', [before, answer], {
      offender: { isOffenderInvolved: answer, whyNot: '', offenderDetails, actionTaken: '' },
    })
  }

  /** The list can't be had without a network, or by those who may not see it. */
  get mayFind(): boolean {
    return network.online && can('offender')
  }

  /**
   * Whoever can't have the list gets 'Add', whatever was chosen before. Otherwise the choice
   * counts, and without one, names already in the report mean 'List'.
   */
  get way(): Way | undefined {
    const { namesBy, offender } = this.form.report
    if (!this.mayFind) return 'Add'
    return namesBy.offenders ?? (offender && namedOffenders.of(this.form.report).length ? 'List' : undefined)
  }

  set way(way: Way | undefined) {
    this.form.report.namesBy.offenders = way
  }

  override missing(press: Press): Missing {
    const { part } = this
    if (!part) {
      const answer = (press === 'next' || this.isRequired) && 'Required'
      return { answer, banner: answer && 'You have some form errors. Please check below.' }
    }
    // A reason of spaces alone counts as none. This returns before the way is looked at, since a
    // no needs no names.
    if (part.isOffenderInvolved === 'no') {
      return { reason: this.reasonRequired && !part.whyNot?.trim() && 'Please say why.' }
    }
    const way = !this.way && 'Please choose one.'
    return { way, banner: way && 'Insufficient Information: Please Select the required fields.' }
  }
}

export default defineStep({
  field: fields.offenders,
  step: OffendersStep,
  view: () => import('./OffendersStep.vue'),
})
