import { shallowRef } from 'vue'
import { same } from '@/core/compare'
import { configuration } from '@/core/configuration'
import { birthDays } from '@/core/dates'
import type { Id } from '@/core/ids'
import { isRequired, label } from '@/core/labels'
import { filterPreselection, offenderOptions } from '@/shared/device/lists/lists'
import type { OffenderOptions } from '@/shared/device/lists/offenderOptions'
import type { LocationRecord } from '@/shared/search/location/locations'
import type { Choice, Field } from './fields'
import { editedText } from './texts'

/** Whose fields: the organisation may call them otherwise for each. */
type PersonGroup = 'offender' | 'victim' | 'witness' | 'staff'

const places = shallowRef<LocationRecord>()

/** Brings what the choices below offer. Without a network the device's own lists do. */
export async function loadPersonChoices(): Promise<void> {
  const lists = [offenderOptions.get(), filterPreselection.get().then((record) => (places.value = record))]
  await Promise.allSettled(lists)
}

/** A list of the offender search configuration. */
export const personChoices = (list: keyof OffenderOptions & string): Choice[] =>
  (configuration.get<OffenderOptions>('advanceFilter')?.[list] as { keys: string; val: string }[] | undefined)
    ?.filter(({ keys }) => keys)
    .map(({ keys, val }) => ({ id: keys, label: val })) ?? []

function placeChoices(list: 'country' | 'county' | 'city', id: string, name: string): Choice[] {
  const sent = places.value?.[list] as
    Record<string, unknown>[] | { original?: Record<string, unknown>[] } | undefined
  const rows = Array.isArray(sent) ? sent : (sent?.original ?? [])
  return rows.map((row) => ({ id: row[id] as Id, label: String(row[name]) }))
}

export const yesNo: Choice[] = [
  { id: 0, label: 'No' },
  { id: 1, label: 'Yes' },
]

type Known = Omit<Field, 'name' | 'options'> & {
  /** Of the staff's label for it. */
  id?: number
  options?: () => Choice[]
}

const choice = (label: string, options: () => Choice[], id?: number): Known => ({
  label,
  id,
  as: 'choice',
  options,
})
const phone = (label: string, id?: number): Known => ({ label, id, as: 'phone' })
const yes = (label: string): Known => ({ label, as: 'buttons', options: () => yesNo })

/** All that records of people say alike, by the names of their fields. */
const known = {
  title_usr: choice('Title', () => personChoices('titles'), 1),
  firstname_usr: { label: 'First name', id: 2 },
  middlename_usr: { label: 'Middle name' },
  lastname_usr: { label: 'Last name', id: 3 },
  sex_usr: choice('Gender', () => personChoices('gender')),
  dob_usr: { label: 'Date of birth', as: 'date', days: birthDays },
  approximate_age_usr: { label: 'Age, roughly' },

  ethnicity_usr: choice('Ethnicity', () => personChoices('ethnicity')),
  height_type_usr: choice('Height, roughly', () => personChoices('height')),
  slider_height_value: { label: 'Height', as: 'height' },
  weight_usr: choice('Build', () => personChoices('build')),
  slider_weight_value: { label: 'Weight', as: 'weight' },
  hair_color_usr: choice('Hair', () => personChoices('haircolour')),
  facial_hair_usr: choice('Facial hair', () => personChoices('facialhair')),
  eye_color_usr: choice('Eyes', () => personChoices('eyecolour')),
  glasses_usr: yes('Glasses'),
  piercing_usr: yes('Piercings'),
  tattoo_usr: yes('Tattoos'),
  scar_usr: yes('Scars'),
  clothing_usr: { label: 'Clothing', as: 'lines' },
  char_notes_usr: { label: 'What stands out', as: 'lines' },
  other_details_usr: { label: 'Other details', as: 'lines' },

  address_usr: { label: 'Address', id: 17, wide: true },
  address_2usr: { label: 'Address line 2', id: 18 },
  address_3usr: { label: 'Address line 3', id: 19 },
  // Records of staff spell these two otherwise.
  address_2_usr: { label: 'Address line 2', id: 18 },
  address_3_usr: { label: 'Address line 3', id: 19 },
  town_usr: choice('Town', () => placeChoices('city', 'id_cit', 'name_cit'), 2256),
  county_usr: choice('County', () => placeChoices('county', 'id_sta', 'name_sta')),
  state_usr: choice('County', () => placeChoices('county', 'id_sta', 'name_sta')),
  postcode_usr: { label: 'Postcode', id: 20 },
  country_usr: choice('Country', () => placeChoices('country', 'id_cnt', 'name_cnt'), 21),
  venues_usr: { label: 'Venue', as: 'venue' },

  p_tph_usr: phone('Telephone at home'),
  p_mob_usr: phone('Personal mobile', 822),
  telephone_usr: phone('Telephone', 15),
  mobile_usr: phone('Work mobile', 16),
  work_ext_usr: phone('Work extension', 174),
  email_usr: { label: 'E-mail', id: 4, as: 'email' },
  p_mail_usr: { label: 'E-mail', as: 'email' },
} satisfies Record<string, Known>

/** The names have the same numbers for everybody. */
const sharedLabels = [2, 3]

export type PersonField = keyof typeof known

/**
 * The fields of a person that a form asks for, with the organisation's words for them. What is special to a kind of
 * person is given beside the name: `personFields('staff', 'firstname_usr', { name: 'town_usr', as: 'text' })`.
 */
export function personFields<Name extends PersonField>(
  group: PersonGroup,
  ...wanted: (Name | (Partial<Field> & { name: Name }))[]
): Field<Name>[] {
  return wanted.map((one) => {
    const own = typeof one === 'string' ? { name: one } : one
    const { id, options, ...field } = known[own.name] as Known
    const isLabelled = id !== undefined && (group === 'staff' || sharedLabels.includes(id))
    return {
      ...field,
      label: isLabelled ? label(group, id, field.label) : field.label,
      required: isLabelled && isRequired(group, id),
      options: options?.(),
      ...own,
    }
  })
}

/** What a record says in a field with choices, which it keeps by their keys or, at some servers, in words. */
export function chosenText(group: PersonGroup, name: PersonField, value: unknown): string | undefined {
  const [{ options = [] }] = personFields(group, name)
  const key = editedText(value)
  return options.find(({ id }) => same(id, key))?.label ?? (Number(key) >= 0 ? undefined : key)
}
