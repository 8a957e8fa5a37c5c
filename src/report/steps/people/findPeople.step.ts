/*
 * Fits the common step for finding or entering somebody to victims and witnesses, with the field
 * deciding which of the two it serves. A person reaches the report either from a record or from
 * the form, and both end as the same kind of entry; `fieldsOf` leads back from an entry to the
 * form when it is corrected. The category sought and the venue of the report fill in a blank form,
 * and the category also narrows the list.
 */
import { listOf, same } from '@/core/compare'
import type { Id } from '@/core/ids'
import { fields } from '@/shared/questions/formFields'
import type { SavedFilters } from '@/shared/search/filters/filters'
import type { PersonDetail, PersonRow } from '@/shared/registers/victimsWitnesses/person'
import {
  blankPerson,
  personCategories,
  personForm,
  type PersonFields,
} from '@/shared/registers/victimsWitnesses/personForm'
import { personRecord } from '@/shared/registers/victimsWitnesses/record'
import { peopleRegister } from '@/shared/registers/victimsWitnesses/register'
import type { VictimOrWitness } from '../../model/parts/victims'
import { defineStep } from '../contract'
import { FindStep } from '../find/findStep'
import { atVenueOf, ownVenues, venuesOfNew } from '../find/nearby'
import { involvedAt } from './kinds'

/** Somebody who was written down in the report, as their form has them. */
function fieldsOf(person: VictimOrWitness, blank: PersonFields): PersonFields {
  // Only members that the blank form knows are taken over. Null and undefined fall back to the
  // blank value, while `''` or 0 stays as it was entered.
  const asked = Object.keys(blank).map((name) => [name, person[name] ?? blank[name as keyof PersonFields]])
  // The ids come last so that they win over any `category_usr` in the entry: categories `[{
  // id_uct: 11 }, { id_uct: 13 }]` give `[11, 13]`.
  return { ...Object.fromEntries(asked), category_usr: listOf(person.categories).map(({ id_uct }) => id_uct) }
}

/** Finds victims or witnesses, or writes them down. */
export class FindPeopleStep extends FindStep<PersonRow, PersonDetail, PersonFields, VictimOrWitness> {
  readonly involved = involvedAt(this.field)
  /**
   * Has to stand after `involved`, since class fields are set in order. `blank` is wrapped in a
   * function, so it reads the venue and category as they are when a form asks, not when the step
   * was made.
   */
  readonly kind = {
    register: peopleRegister(this.involved.kind),
    record: personRecord(this.involved.kind),
    form: { ...personForm(this.involved.kind), blank: () => this.blank },
    named: this.involved.named,
    entryOfRecord: ({ person }: PersonDetail) => person as VictimOrWitness,
    // Turns the form's ids into the objects that `fieldsOf` reads back: `[12]` becomes `[{ id_uct:
    // 12 }]`.
    entryOfForm: (entered: PersonFields): VictimOrWitness => ({
      ...entered,
      venues_usr: ownVenues(entered.venues_usr, this.form.report),
      categories: entered.category_usr.map((id_uct) => ({ id_uct })),
    }),
    fieldsOf: (person: VictimOrWitness) => fieldsOf(person, this.blank),
    none: `Please add/select a ${this.involved.kind}.`,
    nextNames: `Next and Save name this person as a ${this.involved.kind} in the report.`,
  }
  protected readonly selected = this.involved.selected
  /** Somebody may have been there whom nobody can name. */
  protected override readonly needsOne = false

  get way() {
    return this.form.report.namesBy[this.involved.name]
  }

  private get category(): Id | undefined {
    return this.form.report.soughtCategory[this.involved.name]
  }

  protected override get given(): Pick<PersonFields, 'category_usr' | 'venues_usr'> {
    const { category } = this
    return {
      category_usr: category === undefined ? [] : [category],
      venues_usr: venuesOfNew(this.form.report),
    }
  }

  private get blank(): PersonFields {
    return { ...blankPerson(), ...this.given }
  }

  /**
   * A category that the register doesn't list gives undefined, as does having sought none.
   */
  protected override get nearby(): SavedFilters | undefined {
    const chosen = personCategories().find(({ id_uct }) => id_uct === this.category)
    return chosen && { fields: { category: [{ id: chosen.id_uct, label: chosen.title_uct }] } }
  }

  /** Narrows the list to those who belong to the venue of the report; nothing where it is so, or can't be. */
  get atVenue(): (() => void) | undefined {
    const places = atVenueOf(this.form.report)
    const saved = this.list?.filters.saved
    // The saved venue may be one value or a list; `flat` makes a list of either, and its first is
    // compared with the venue of the report.
    const [shown] = [saved?.places?.venue].flat()
    if (!places || !saved || same(shown, this.form.report.venue.id)) return undefined
    // The filters of the venue are spread last, so they replace those of the same name and leave
    // the others standing.
    return () => void this.list!.open({ ...saved, ...places })
  }
}

export default [fields.findVictims, fields.findWitnesses].map((field) =>
  defineStep({ field, step: FindPeopleStep, view: () => import('./FindPeopleStep.vue') }),
)
