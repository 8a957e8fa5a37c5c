/*
 * Offers the outcomes that the rules allow for the report's classification and writes the chosen
 * one into the report. A choice by hand goes through `change`, which may first ask about answers
 * that would be dropped, and then through `take`. Entering the step drops a choice that no longer
 * fits, saves, and says whether there is anything left to ask.
 */
import { same } from '@/core/compare'
import type { Id } from '@/core/ids'
import { keys } from '@/core/keys'
import { fields } from '@/shared/questions/formFields'
import { outcomeOf, outcomesFor } from '../rules/classification'
import { withDefaults } from '../rules/defaults'
import { ClassificationStep, type Card } from './classificationStep'
import { defineStep, type Press } from './contract'

/** How the incident ended, where its category leaves a choice. */
export class OutcomeStep extends ClassificationStep {
  readonly title = this.label('Outcome')
  readonly unchosen = 'Please choose an outcome.'
  readonly nothing = {
    title: 'This category has no outcomes.',
    text: 'Go back and choose another category.',
  }
  override get strict(): Press[] {
    return ['next']
  }

  private get offered() {
    return outcomesFor(this.form.report, this.form.configuration.classification)
  }

  get chosen(): Id | undefined {
    const { report, configuration } = this.form
    const outcome = outcomeOf(report, configuration.classification)
    // An outcome that is no longer offered counts as not chosen, unless the step is locked.
    // `includes` compares objects by identity, so both rules have to return the same objects, not
    // copies.
    return outcome && (this.locked || this.offered.includes(outcome)) ? outcome.id_otc : undefined
  }

  get cards(): Card[] {
    return this.offered.map(({ id_otc: id, name_otc: title = '', description_otc }) => ({
      id,
      title,
      text: description_otc?.trim(),
    }))
  }

  protected async change(id: Id): Promise<void> {
    // Choosing the same outcome again asks nothing. A refusal leaves the report and the banner as
    // they were.
    if (!same(id, this.chosen) && !(await this.mayDropAnswers())) return
    this.take(id)
    this.form.banner = []
  }

  protected take(id: Id): void {
    // The parts about people read it from here.
    keys.set('outcome_id_', id)
    this.form.report.chooseOutcome(id)
  }

  /**
   * The order matters: a form that is passing, or a locked step, returns before the report is
   * touched. A report being edited keeps its outcome too; only a new one is reset, saved and,
   * where the form is lenient, given defaults after that.
   */
  override enter() {
    const { form } = this
    const { report, configuration } = form
    if (form.passing) return 'nothing to ask' as const
    if (this.locked) return undefined
    if (!report.editing) {
      if (this.chosen === undefined) report.chooseOutcome(-1)
      this.save()
      if (form.lenient) Object.assign(report, withDefaults(report, configuration))
    }
    return this.only === undefined ? undefined : ('nothing to ask' as const)
  }
}

export default defineStep({
  field: fields.outcome,
  step: OutcomeStep,
  view: () => import('./ClassificationStep.vue'),
})
