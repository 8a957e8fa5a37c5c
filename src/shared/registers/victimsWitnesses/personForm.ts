import { listOf } from '@/core/compare'
import { configuration } from '@/core/configuration'
import type { Id } from '@/core/ids'
import { withUnchanged } from '@/shared/forms/entries/difference'
import { loadPersonChoices } from '@/shared/forms/recordForm/personFields'
import { witnessSections } from '@/shared/forms/recordForm/personSections'
import type { RecordKind } from '@/shared/forms/recordForm/recordForm'
import { editedText } from '@/shared/forms/recordForm/texts'
import { pictureKinds } from '@/shared/media/recordPictures/kinds'
import { personKinds, type PersonCategory, type PersonKind, type PersonRecord } from './person'
import { insertPerson, loadPerson, updatePerson } from './requests'

const texts = [
  'firstname_usr',
  'lastname_usr',
  'title_usr',
  'sex_usr',
  'address_usr',
  'address_2usr',
  'address_3usr',
  'town_usr',
  'county_usr',
  'postcode_usr',
  'country_usr',
  'p_tph_usr',
  'p_mob_usr',
  'email_usr',
] as const

/** What the form holds of a victim or a witness, by the names under which the server takes it. */
export type PersonFields = Record<(typeof texts)[number], string> & {
  category_usr: Id[]
  /** One at most. */
  venues_usr: Id[]
}

/** Records have these two under other names than forms send them. */
const kept: Partial<Record<string, string>> = { address_2usr: 'address_2_usr', address_3usr: 'address_3_usr' }
const unknown = ['Unknown', 'Not Entered', '0']

const fieldsWith = (value: (name: string) => string) =>
  Object.fromEntries(texts.map((name) => [name, value(name)])) as Record<(typeof texts)[number], string>

export const blankPerson = (): PersonFields => ({
  ...fieldsWith(() => ''),
  category_usr: [],
  venues_usr: [],
})

function personFieldsOf(person: PersonRecord): PersonFields {
  return {
    ...fieldsWith((name) => {
      const text = editedText(person[kept[name] ?? name])
      return unknown.includes(text) ? '' : text
    }),
    category_usr: listOf(person.categories).map(({ id_uct }) => id_uct),
    venues_usr: Number(person.id) ? [person.id as Id] : [],
  }
}

export const personCategories = () => configuration.get<PersonCategory[]>('victimWitnessCatagory') ?? []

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
    sections: () =>
      witnessSections(
        kind,
        personCategories().map(({ id_uct, title_uct }) => ({ id: id_uct, label: title_uct })),
      ),
    blank: blankPerson,
    async load(id, signal) {
      const { person, linked_images } = await loadPerson(kind, id, signal)
      return { fields: personFieldsOf(person), images: linked_images }
    },
    insert: (entered, sent) => insertPerson(kind, { ...entered, ...sent }),
    update: (id, entered, sent, before) =>
      updatePerson(kind, id, { ...withUnchanged(entered, before), ...sent }),
  }
}
