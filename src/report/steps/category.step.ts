/*
 * Offers the categories and writes the chosen one into the report, together with the outcome that
 * follows from it. Somebody's choice arrives in `change`, which may ask before answers go; a
 * category that is the only one comes through `save` and goes straight to `take`.
 */
import { same } from '@/core/compare'
import type { Id } from '@/core/ids'
import { menus } from '@/core/menus'
import { exchanged } from '@/shared/forms/aside'
import { fields } from '@/shared/questions/formFields'
import { categoryOf, misfit, outcomesFor } from '../rules/classification'
import { mayReportIn } from '../rules/defaults'
import { ClassificationStep, type Card } from './classificationStep'
import { defineStep } from './contract'

export class CategoryStep extends ClassificationStep {
  readonly title = this.label('Category')
  readonly unchosen = 'Please choose a category.'
  readonly nothing = {
    title: 'There is no category you can report in.',
    text: 'Please ask whoever manages your account.',
  }

  get chosen(): Id | undefined {
    return categoryOf(this.form.report, this.form.configuration.classification)?.pk_incident_category
  }

  /** Those that this person may report in, and the one that a stored report has. */
  get cards(): Card[] {
    const { accessLevel, classification } = this.form.configuration
    return classification.category
      .filter(
        (category) => mayReportIn(category, accessLevel) || category.pk_incident_category === this.chosen,
      )
      .map(({ pk_incident_category: id, name }) => {
        const menu = menus.incidentCategories.find((entry) => same(entry.id, id))
        return { id, title: name, icon: menu?.app_icon_ref ?? 'flag', text: menu?.hint }
      })
  }

  protected async change(id: Id): Promise<void> {
    const { report, configuration } = this.form
    const { outcomeID, typeId, answers } = report
    // Tests the new category against the present outcome and type. Where both still fit, the
    // answers stay and nobody is asked.
    if (answers.given && misfit({ categoryID: id, outcomeID, typeId }, configuration.classification)) {
      // Nothing has been written yet, so a "Keep it" leaves category, outcome and type as they
      // were.
      if (!(await this.mayDropAnswers())) return
      report.chooseType(-1)
    }
    this.take(id)
    this.form.banner = []
  }

  /** An outcome that nobody chose, since its category has no other, gives way to the one that was chosen here before. */
  protected take(id: Id): void {
    // The order matters here. `isChosen` and the first `fits()` must see the old category, and
    // `exchanged` needs the old and the new id, so all three come before `categoryID` changes. The
    // second `fits()` then judges the same outcome under the new category.
    const { report, configuration, lenient } = this.form
    const { classification } = configuration
    const isChosen = report.answers.given || outcomesFor(report, classification).length > 1
    const fits = () => misfit(report, classification) !== fields.outcome
    const outcome = fits() ? { outcomeID: report.outcomeID } : undefined
    const earlier = exchanged(report.aside, 'category', [report.categoryID, id], outcome)
    report.categoryID = id
    if (isChosen && fits()) return
    if (earlier) report.chooseOutcome(earlier.outcomeID)
    else if (!isChosen && !lenient && !report.editing) report.chooseOutcome(-1)
  }

  override enter() {
    // A single category counts as soon as the page of a new report is shown; a stored one waits
    // for Next.
    if (!this.form.report.editing) this.save()
    return this.form.passing ? ('nothing to ask' as const) : undefined
  }
}

export default defineStep({
  field: fields.category,
  step: CategoryStep,
  view: () => import('./ClassificationStep.vue'),
})
