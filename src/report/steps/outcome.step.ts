import { same } from '@/core/compare'
import type { Id } from '@/core/ids'
import { keys } from '@/core/keys'
import { outcomeOf, outcomesFor } from '../rules/classification'
import { withDefaults } from '../rules/defaults'
import { fields } from '../rules/fields'
import { ClassificationStep, type Card } from './classificationStep'
import { defineStep } from './contract'

/** How the incident ended, where its category leaves a choice. */
export class OutcomeStep extends ClassificationStep {
  readonly title = this.label('Outcome')
  readonly missing = 'Please choose an outcome.'
  readonly nothing = {
    title: 'This category has no outcomes.',
    text: 'Go back and choose another category.',
  }

  get chosen(): Id | undefined {
    return outcomeOf(this.form.report, this.form.configuration.classification)?.id_otc
  }

  get cards(): Card[] {
    return outcomesFor(this.form.report, this.form.configuration.classification).map(
      ({ id_otc: id, name_otc: title = '', description_otc }) => ({
        id,
        title,
        text: description_otc?.trim(),
      }),
    )
  }

  async choose(id: Id): Promise<void> {
    const { report } = this.form
    if (!same(id, this.chosen) && !(await this.mayDropAnswers())) return
    // The parts about people read it from here.
    keys.set('outcome_id_', id)
    report.chooseOutcome(id)
    this.form.banner = []
  }

  override enter() {
    const { form, cards } = this
    const { report, configuration } = form
    if (form.passing) return 'nothing to ask' as const
    if (this.locked) return undefined
    const [only, ...others] = cards
    if (only && !others.length) {
      report.chooseOutcome(only.id)
      return 'nothing to ask' as const
    }
    if (!cards.some(({ id }) => id === this.chosen)) report.chooseOutcome(-1)
    if (form.lenient && !report.editing) Object.assign(report, withDefaults(report, configuration))
    return undefined
  }
}

export default defineStep({
  field: fields.outcome,
  step: OutcomeStep,
  view: () => import('./ClassificationStep.vue'),
})
