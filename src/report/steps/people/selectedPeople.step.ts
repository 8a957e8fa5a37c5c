import type { Id } from '@/core/ids'
import { listOf, same } from '@/core/compare'
import { fields } from '@/shared/questions/formFields'
import { ReportInjuries } from '@/shared/questions/injuries/reported'
import { personCategories } from '@/shared/registers/victimsWitnesses/personForm'
import { editedText } from '@/shared/forms/recordForm/texts'
import { withoutFillers } from '../../model/parts/people'
import type { VictimOrWitness } from '../../model/parts/victims'
import { defineStep, type Missing, type Press } from '../contract'
import { SelectedStep } from '../find/selectedStep'
import { involvedAt } from './kinds'

/** Servers that mark what is missing, or write "&" as "&amp;" in names, get neither back. */
function plain(person: VictimOrWitness): VictimOrWitness {
  const names = (['firstname_usr', 'lastname_usr'] as const).filter((name) => person[name])
  return {
    ...withoutFillers(person),
    ...Object.fromEntries(names.map((name) => [name, editedText(person[name])])),
  }
}

/** The victims or witnesses of the report, each with their categories and whether they were hurt. */
export class SelectedPeopleStep extends SelectedStep<VictimOrWitness> {
  readonly involved = involvedAt(this.field)
  readonly named = this.involved.named
  readonly injuries = new ReportInjuries(this.form.report)
  protected readonly pictures = this.involved.kind
  protected readonly finding = this.involved.found
  protected readonly removal = `Are you sure you want to remove this ${this.involved.kind}?`

  categoriesOf({ categories }: VictimOrWitness): Id[] {
    return listOf(categories).map(({ id_uct }) => id_uct)
  }

  categorize(person: VictimOrWitness, chosen: Id[]): void {
    person.categories = personCategories().filter(({ id_uct }) => chosen.some((id) => same(id, id_uct)))
    // Whoever is written down here becomes a record with these.
    if (this.named.isNew(person)) person.category_usr = person.categories.map(({ id_uct }) => id_uct)
  }

  override enter(): void {
    super.enter()
    void this.injuries.enter()
  }

  override leave(): void {
    this.injuries.leave()
    super.leave()
  }

  /** Somebody may have been there whom nobody can name: that holds up no report. The step that finds them asks beside it. */
  override missing(press: Press): Missing {
    const isAsked = press === 'next' && !this.form.isShown(this.finding)
    return { banner: isAsked && !this.entries.length && this.involved.none }
  }

  override save(press: Press | 'save'): void {
    const { report, lenient } = this.form
    if (this.entries.length) {
      for (const person of this.entries) Object.assign(person, plain(person))
    } else if (press === 'next' && lenient && this.involved.emptyDenies) {
      this.involved.deny(report, [])
    }
  }
}

export default [fields.selectedVictims, fields.selectedWitnesses].map((field) =>
  defineStep({ field, step: SelectedPeopleStep, view: () => import('./SelectedPeopleStep.vue') }),
)
