/*
 * Asks whether the police were informed and, depending on the answer, why not or whether they
 * attend. All answers live in the report's securityIncident, which write replaces with a merged
 * copy while clearing the banner. Switching the answer trades the details below it through the
 * aside store, and missing then asks only for what the current answer calls for.
 */
import { isOn } from '@/core/compare'
import { exchanged } from '@/shared/forms/aside'
import { fields } from '@/shared/questions/formFields'
import type { YesNo } from '../../model/parts/people'
import type { PolicePart } from '../../model/parts/police'
import { defineStep, ReportStep, type Missing } from '../contract'

/** The number of the reason among the labels. */
const REASON = 19

/** Whether the police know; if not, why, and else whether they come. */
export class PoliceStep extends ReportStep {
  readonly title = this.label('Were the police informed?')
  readonly reason = this.label('Why were the police not informed?', REASON)
  readonly reasonHint = this.hintOf(REASON)
  readonly reasonRequired = this.wants(REASON)

  override get hint() {
    return this.hintOf(this.field)
  }

  get part(): PolicePart {
    return this.form.report.securityIncident ?? {}
  }

  /** Stored incidents say it in one of two ways. */
  get attending(): YesNo | undefined {
    const { police_attending, isPoliceAttending: flag } = this.part
    // Null and '' count as unanswered, but '0' is an answer and reads as 'no'. When
    // police_attending is filled, it wins over the flag.
    const isOpen = flag == null || String(flag) === ''
    return police_attending || (isOpen ? undefined : isOn(flag) ? 'yes' : 'no')
  }

  /** Whether they come is asked anew each time. */
  say(answer: YesNo): void {
    // What it asks next nobody has left out yet.
    this.mark(undefined)
    const { isPoliceInform: before, whyNot, respondingOfficer } = this.part
    const entered = { whyNot, respondingOfficer }
    // Runs before write replaces the part: what was entered under the old answer is kept, and what
    // was kept for the new one returns. A reason given under 'no' thus survives a detour over
    // 'yes'.
    const earlier = exchanged(this.form.report.aside, 'police', [before, answer], entered)
    this.write({
      isPoliceInform: answer,
      whyNot: earlier?.whyNot || '',
      respondingOfficer: earlier?.respondingOfficer || '',
      actionTaken: '',
      isPoliceAttending: undefined,
      police_attending: undefined,
    })
  }

  sayAttending(answer: YesNo): void {
    // Both notations are set together, so they cannot contradict each other when read back.
    this.write({ isPoliceAttending: answer === 'yes', police_attending: answer })
  }

  explain(whyNot: string): void {
    this.write({ whyNot })
  }

  private write(change: PolicePart): void {
    this.form.report.securityIncident = { ...this.part, ...change }
    this.form.banner = []
  }

  override missing(): Missing {
    const { isPoliceInform: answer, whyNot } = this.part
    return {
      answer: !answer && 'Required',
      attending: answer === 'yes' && !this.attending && 'Required',
      reason: answer === 'no' && this.reasonRequired && !whyNot?.trim() && 'Please say why.',
    }
  }
}

export default defineStep({
  field: fields.police,
  step: PoliceStep,
  view: () => import('./PoliceStep.vue'),
})
