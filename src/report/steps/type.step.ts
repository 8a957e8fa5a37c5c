/*
 * Offers the types that outcome, place and person leave, and passes the page unasked where the
 * outcome has a single one. A choice goes through change, which asks before answers are lost, to
 * take, which writes the type and then sees to the recorded way; enter settles the same on
 * arrival. A type that misfits its outcome may be cleared while no answers are given, but one that
 * only the place rules out stays in the report, shown as unchosen.
 */
import { isOn, same } from '@/core/compare'
import type { Id } from '@/core/ids'
import { keys } from '@/core/keys'
import { fields } from '@/shared/questions/formFields'
import type { TypeRecord } from '../model/configuration'
import { recordWay } from '../model/recordWay'
import { misfit, outcomeOf, typeOf, typesFor } from '../rules/classification'
import { withDefaults } from '../rules/defaults'
import { ClassificationStep, type Card } from './classificationStep'
import { defineStep, type ReportStep } from './contract'

/** What exactly happened, where the outcome leaves a choice. The questions of the form follow from it. */
export class TypeStep extends ClassificationStep {
  readonly title = this.label('Type')
  readonly nothing = {
    title: 'No type fits.',
    text: 'Go back and choose another outcome or place.',
  }
  /**
   * Submitting without a valid type is refused even where validation is skipped; Next is not in
   * the list.
   */
  override get strict(): ReportStep['strict'] {
    return ['submit', 'submit elsewhere']
  }

  /** People look for the type that they chose before they changed the place. */
  get unchosen(): string {
    const { report, configuration } = this.form
    const { classification } = configuration
    const type = misfit(report, classification) ? undefined : typeOf(report, classification)
    return type
      ? `“${type.name_it}” can’t be reported at this place. Choose another type here, or correct the place.`
      : 'Please choose a type.'
  }

  /** What this person may report here, and the type that a submitted incident has. */
  private get offered(): TypeRecord[] {
    const { report, configuration } = this.form
    const offered = typesFor(report, configuration)
    const own = report.wasSubmitted && typeOf(report, configuration.classification)
    return !own || offered.includes(own) ? offered : [...offered, own]
  }

  /**
   * Can be undefined while the report still has a type: with type 10 at a venue that doesn't offer
   * it, typeId stays 10 but no card is marked.
   */
  get chosen(): Id | undefined {
    const { report, configuration } = this.form
    const { classification } = configuration
    if (this.locked) return typeOf(report, classification)?.id_it
    if (misfit(report, classification)) return undefined
    return this.offered.find(({ id_it }) => same(id_it, report.typeId))?.id_it
  }

  get cards(): Card[] {
    return this.offered.map(cardOf)
  }

  /** Nothing would be lost by another type. One that only the venue doesn't have stands until somebody changes it. */
  private get isOpen(): boolean {
    const { report, configuration } = this.form
    return !report.answers.given && !!misfit(report, configuration.classification)
  }

  /**
   * With answers given, even the last type on offer waits for somebody to choose it.
   */
  protected override get only(): Id | undefined {
    return this.isOpen ? super.only : undefined
  }

  /** What else it was, where the organisation wants to know that. */
  get subTypes(): Card[] {
    const wanted = isOn(this.form.configuration.incident.enable_incident_sub_type)
    return wanted && this.chosen !== undefined ? this.cards.filter(({ id }) => id !== this.chosen) : []
  }

  protected async change(id: Id): Promise<void> {
    if (!same(id, this.chosen) && !(await this.mayDropAnswers())) return
    this.take(id)
    this.form.banner = []
  }

  chooseSubType(id: Id): void {
    const { report } = this.form
    const others = report.subTypes.filter((other) => !same(other, id))
    // Works as a switch: a shorter list means the id was in it. From [3], choosing 3 gives [] and
    // choosing 4 gives [3, 4].
    report.subTypes = others.length < report.subTypes.length ? others : [...others, id]
  }

  protected take(id: Id): void {
    // The parts about people read it from here.
    keys.set('type_id_', id)
    this.form.report.chooseType(id)
    // Comes after chooseType, as the way depends on the type now in the report.
    this.recordWay()
  }

  private recordWay(): void {
    recordWay(this.form.report, this.form.configuration.classification)
  }

  override enter() {
    const { form } = this
    const { report } = form
    const { classification } = form.configuration
    if (form.passing) {
      // The flag counts for one arrival only, and the type is left as it is.
      form.passing = false
      this.recordWay()
      return 'nothing to ask' as const
    }
    if (this.locked) return undefined
    if (!report.editing) {
      if (this.isOpen) report.chooseType(-1)
      this.save()
      if (form.lenient) Object.assign(report, withDefaults(report, form.configuration))
      // Last, because the defaults may have changed the report just before.
      this.recordWay()
    }
    // Counts the outcome's own types, not those on offer. Where the place leaves one of two, the
    // page is still shown.
    const alone = outcomeOf(report, classification)?.typeId.length === 1
    return alone && (this.chosen ?? this.only) !== undefined ? ('nothing to ask' as const) : undefined
  }
}

function cardOf({ id_it, name_it, description_it, font_type_icon, app_icon_it }: TypeRecord): Card {
  return {
    id: id_it,
    title: name_it,
    text: description_it ?? undefined,
    icon: font_type_icon,
    picture: app_icon_it && APP_CONFIG.apiURL + app_icon_it,
  }
}

export default defineStep({
  field: fields.type,
  step: TypeStep,
  view: () => import('./TypeStep.vue'),
})
