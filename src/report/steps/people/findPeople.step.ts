import { listOf, same } from '@/core/compare'
import type { Id } from '@/core/ids'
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
import { fields } from '../../rules/fields'
import { defineStep } from '../contract'
import { FindStep } from '../find/findStep'
import { atVenueOf } from '../find/nearby'
import { involvedAt } from './kinds'

/** Somebody who was written down in the report, as their form has them. */
function fieldsOf(person: VictimOrWitness, blank: PersonFields): PersonFields {
  const known = Object.keys(blank).map((name) => [name, person[name] ?? blank[name as keyof PersonFields]])
  return { ...Object.fromEntries(known), category_usr: listOf(person.categories).map(({ id_uct }) => id_uct) }
}

/** Finds victims or witnesses, or writes them down. */
export class FindPeopleStep extends FindStep<PersonRow, PersonDetail, PersonFields, VictimOrWitness> {
  readonly involved = involvedAt(this.field)
  readonly kind = {
    register: peopleRegister(this.involved.kind),
    record: personRecord(this.involved.kind),
    form: { ...personForm(this.involved.kind), blank: () => this.blank },
    named: this.involved.named,
    entryOf: ({ person }: PersonDetail) => person as VictimOrWitness,
    written: (entered: PersonFields): VictimOrWitness => ({
      ...entered,
      // Without one they belong to the venue that the report has in the end.
      venues_usr: String(entered.venues_usr) === String(this.new.venues_usr) ? undefined : entered.venues_usr,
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

  private get new(): Pick<PersonFields, 'category_usr' | 'venues_usr'> {
    const { category } = this
    const { id: venue } = this.form.report.venue
    return {
      category_usr: category === undefined ? [] : [category],
      venues_usr: Number(venue) > 0 ? [venue] : [],
    }
  }

  private get blank(): PersonFields {
    return { ...blankPerson(), ...this.new }
  }

  protected override get given() {
    return this.shownId === undefined ? this.new : {}
  }

  protected override get nearby(): SavedFilters | undefined {
    const chosen = personCategories().find(({ id_uct }) => id_uct === this.category)
    return chosen && { fields: { category: [{ id: chosen.id_uct, label: chosen.title_uct }] } }
  }

  /** Narrows the list to those who belong to the venue of the report; nothing where it is so, or can't be. */
  get atVenue(): (() => void) | undefined {
    const places = atVenueOf(this.form.report)
    const saved = this.list?.filters.saved
    const [shown] = [saved?.places?.venue].flat()
    if (!places || !saved || same(shown, this.form.report.venue.id)) return undefined
    return () => void this.list!.open({ ...saved, ...places })
  }
}

export default [fields.findVictims, fields.findWitnesses].map((field) =>
  defineStep({ field, step: FindPeopleStep, view: () => import('./FindPeopleStep.vue') }),
)
