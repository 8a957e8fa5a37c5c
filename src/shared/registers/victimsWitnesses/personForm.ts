/*
 * Builds the form for adding or editing a victim or a witness, with one definition for both kinds.
 * A stored record comes from `loadPerson` and becomes form fields in `personFieldsOf`; what was
 * entered goes out through `insertPerson` or `updatePerson`. Names differ between form and record,
 * so the way in translates them.
 */
import { listOf } from '@/core/compare'
import { configuration } from '@/core/configuration'
import type { Id } from '@/core/ids'
import { withUnchanged } from '@/shared/forms/entries/difference'
import { filledWith, nameInRecord, type NameOf, type Section } from '@/shared/forms/recordForm/fields'
import { loadPersonChoices, personFields } from '@/shared/forms/recordForm/personFields'
import type { RecordKind } from '@/shared/forms/recordForm/recordForm'
import { editedText } from '@/shared/forms/recordForm/texts'
import { pictureKinds } from '@/shared/media/recordPictures/kinds'
import { texts } from './fields'
import { personKinds, type PersonCategory, type PersonKind, type PersonRecord } from './person'
import { insertPerson, loadPerson, updatePerson } from './requests'

/** What the form holds of a victim or a witness, by the names under which the server takes it; one venue at most. */
export type PersonFields = Record<(typeof texts)[number], string> &
  Record<'category_usr' | 'venues_usr', Id[]>

/**
 * Compared with the whole text and its case, so "Unknown" opens as an empty entry while "unknown"
 * stays.
 */
const unknown = ['Unknown', 'Not Entered', '0']

/**
 * A function, so that each form gets arrays of its own and no two share their choices.
 */
export const blankPerson = (): PersonFields => ({
  ...filledWith(texts, () => ''),
  category_usr: [],
  venues_usr: [],
})

/**
 * Categories shrink to their ids, which is what the choices work with. The venue becomes a list of
 * one or none: an `id` of 0, null or undefined gives an empty list.
 */
function personFieldsOf(person: PersonRecord): PersonFields {
  return {
    ...filledWith(texts, (name) => {
      const text = editedText(person[nameInRecord(name)])
      return unknown.includes(text) ? '' : text
    }),
    category_usr: listOf(person.categories).map(({ id_uct }) => id_uct),
    venues_usr: Number(person.id) ? [person.id as Id] : [],
  }
}

export const personCategories = () => configuration.get<PersonCategory[]>('victimWitnessCatagory') ?? []

const sections = (kind: PersonKind): Section<NameOf<PersonFields>>[] => [
  {
    title: 'Name',
    fields: [
      ...personFields(kind, 'firstname_usr', 'lastname_usr', 'title_usr', 'sex_usr'),
      {
        name: 'category_usr',
        label: 'Category',
        as: 'choices',
        options: personCategories().map(({ id_uct, title_uct }) => ({ id: id_uct, label: title_uct })),
        wide: true,
      },
    ],
  },
  {
    title: 'Address and contacts',
    fields: personFields(
      kind,
      ...(['venues_usr', 'address_usr', 'address_2usr', 'address_3usr', 'town_usr', 'county_usr'] as const),
      ...(['postcode_usr', 'country_usr', 'p_tph_usr', 'p_mob_usr', 'email_usr'] as const),
    ),
  },
]

export const personForm = (kind: PersonKind): RecordKind<PersonFields> => {
  const { title, module } = personKinds[kind]
  return {
    role: 'victimWitness',
    module,
    name: kind,
    titles: { add: `Add New ${title}`, edit: `${title} Edit` },
    saved: { added: `${title} added successfully.`, changed: `${title} details updated successfully.` },
    pictures: pictureKinds[kind],
    prepare: loadPersonChoices,
    // The categories are read from the configuration when the sections are asked for, not when the
    // form is made.
    sections: () => sections(kind),
    blank: blankPerson,
    async load(id, signal) {
      const { person, linked_images } = await loadPerson(kind, id, signal)
      return { fields: personFieldsOf(person), images: linked_images }
    },
    insert: (entered, sent) => insertPerson(kind, { ...entered, ...sent }),
    // Unlike `insert`, this also takes the state before the change. `sent` is spread last in both,
    // so its values win.
    update: (id, entered, sent, before) =>
      updatePerson(kind, id, { ...withUnchanged(entered, before), ...sent }),
  }
}
