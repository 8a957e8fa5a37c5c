/*
 * Asks whether the offenders are claimed something, and keeps the answer in civilRecovery and the
 * claims on the offenders in step with each other. Changing the answer moves both through the
 * aside store, so that a 'no' clears the claims and a later 'yes' can bring them back. The check
 * before moving on asks for a reason after 'no', and for an offender and goods of some value after
 * 'yes'.
 */
import { same } from '@/core/compare'
import { exchanged } from '@/shared/forms/aside'
import type { Id } from '@/core/ids'
import { fields } from '@/shared/questions/formFields'
import { namedOffenders } from '../../model/parts/offenders'
import type { YesNo } from '../../model/parts/people'
import { money, pence } from '../../rules/money'
import { claimOf, goodsValue, withoutClaim } from '../../rules/recovery'
import { defineStep, ReportStep, type Missing, type Press } from '../contract'

/** The number of the reason among the labels. */
const REASON = 61

/** Whether the offenders are claimed something; if not, why. */
export class CivilRecoveryStep extends ReportStep {
  readonly title = this.label('Is there a civil recovery?')
  readonly reason = this.label('Why is there none?', REASON)
  readonly reasonHint = this.hintOf(REASON)
  readonly reasonRequired = this.wants(REASON)
  override get strict(): Press[] {
    return ['next', 'submit']
  }

  get part() {
    return this.form.report.civilRecovery
  }

  /** What each offender is claimed, once that was settled. */
  get claims() {
    const settled: Id[] = this.part.civilRecOffender || []
    // An offender is listed only if settled by id and given a recovery value; a recovery of 0
    // still counts.
    const claimed = this.form.claims.filter(
      ({ id_usr, recovery }) => recovery !== undefined && settled.some((id) => same(id, id_usr)),
    )
    return claimed.map((offender) => ({
      label: namedOffenders.titleOf(offender),
      value: `£${money(pence(offender.recovery))}`,
    }))
  }

  /** Without civil recovery offenders pay nothing, until somebody says that there is one after all. */
  say(hasCivilRec: YesNo): void {
    this.mark(undefined)
    this.form.banner = []
    const { report } = this.form
    const { hasCivilRec: before, ...part } = this.part
    const claims = report.offenders.map((offender) => ({ id: offender.id_usr, claim: claimOf(offender) }))
    const chosen = { part, claims }
    // A first 'yes' has no earlier answer to trade with, so the present details and claims simply
    // stay. In the other cases they are put aside under the old answer.
    const earlier =
      before || hasCivilRec === 'no'
        ? exchanged(report.aside, 'civil recovery', [before, hasCivilRec], chosen)
        : chosen
    // The defaults come first and the new answer last, so returned details override the empty
    // values but cannot change what was just said.
    report.civilRecovery = { whyNot: '', civilRecOffender: '', ...earlier?.part, hasCivilRec }
    if (!report.offender) return
    report.offender.offenderDetails = report.offenders.map((offender) => {
      // Claims were noted under the id, but an offender can also be found again by key. The
      // present claim is stripped before the kept one is laid over it, so none of its values
      // linger.
      const own = earlier?.claims.find(({ id }) => same(id, offender.id_usr) || same(id, offender.key))
      return { ...withoutClaim(offender), ...own?.claim }
    })
  }

  explain(whyNot: string): void {
    this.part.whyNot = whyNot
    this.form.banner = []
  }

  override missing(press: Press): Missing {
    const { hasCivilRec: answer, whyNot } = this.part
    if (answer === 'no') return { reason: this.reasonRequired && !whyNot?.trim() && 'Please say why.' }
    if (!answer) {
      // Submitting without an answer means no, which may need a reason.
      const isNeeded = press === 'submit' ? this.reasonRequired : !this.form.lenient
      return { answer: isNeeded && 'Required' }
    }
    const report = this.form.asked
    // Goods without a known value count as 0, and so block the claim, only if the form has a
    // products step. Without that step the value stays undefined and passes.
    const goods = goodsValue(report) ?? (this.form.stepOf(fields.products) ? 0 : undefined)
    const isPossible = report.offenders.length > 0 && goods !== 0
    const unable = 'Please add an Offender to this Incident and atleast one product to issue Civil Recovery.'
    return { banner: !isPossible && unable }
  }

  override save(press: Press | 'save') {
    if (press !== 'submit' || this.part.hasCivilRec) return
    // Has to come before the next assignment, because say replaces the whole part and sets
    // civilRecOffender to ''.
    this.say('no')
    // It only goes by for a no.
    this.part.civilRecOffender = []
  }
}

export default defineStep({
  field: fields.civilRecovery,
  step: CivilRecoveryStep,
  view: () => import('./CivilRecoveryStep.vue'),
})
