import type { Choice, Field, Section } from './fields'
import { personChoices, personFields, type PersonField } from './personFields'

/** Marks on a body are kept with the name of their place, not its key. */
const named = (choices: Choice[]) => choices.map(({ label }) => ({ id: label, label }))

/** The kind of a document that has a name of its own. */
export const OTHER = '5'

/** Somebody has one; each is told by itself. */
function marks(entered: object, flag: PersonField, list: string, label: string, places: string): Field[] {
  if (Number((entered as Record<string, unknown>)[flag]) !== 1) return []
  const columns: Field[] = [
    { name: 'value', label: 'Where', as: 'choice', options: named(personChoices(places)) },
    { name: 'desc', label: 'Description' },
  ]
  return [{ name: list, label, as: 'rows', columns }]
}

const identity = (row: Record<string, unknown>): Field[] => [
  {
    name: 'form_identity_usr',
    label: 'Document',
    as: 'choice',
    options: personChoices('form_identity_usr'),
  },
  { name: 'form_identity_refernce', label: 'Reference number' },
  ...(String(row.form_identity_usr) === OTHER
    ? [{ name: 'form_identity_other', label: 'Which document' }]
    : []),
]

export const documents: Field = { name: 'form_identity', label: 'Documents', as: 'rows', columns: identity }

/** Name, look, address and contacts of an offender. The lists of rows belong to the record as the server has them. */
export const offenderSections = (entered: object): Section[] => [
  {
    title: 'Name',
    fields: personFields(
      'offender',
      ...(['firstname_usr', 'lastname_usr', 'middlename_usr', 'title_usr', 'sex_usr'] as const),
      ...(['dob_usr', 'approximate_age_usr'] as const),
    ),
  },
  {
    title: 'Look',
    fields: [
      ...personFields(
        'offender',
        ...(['ethnicity_usr', 'weight_usr', 'height_type_usr', 'hair_color_usr', 'facial_hair_usr'] as const),
        ...(['eye_color_usr', 'slider_height_value', 'slider_weight_value', 'glasses_usr'] as const),
      ),
      ...personFields('offender', { name: 'tattoo_usr', wide: true }),
      ...marks(entered, 'tattoo_usr', 'tattoo', 'Each tattoo', 'position'),
      ...personFields('offender', { name: 'piercing_usr', wide: true }),
      ...marks(entered, 'piercing_usr', 'piercing', 'Each piercing', 'piercings'),
      ...personFields('offender', { name: 'scar_usr', wide: true }),
      ...marks(entered, 'scar_usr', 'scar', 'Each scar', 'position'),
      ...personFields('offender', 'clothing_usr', 'char_notes_usr', 'other_details_usr'),
    ],
  },
  {
    title: 'Identity and statements',
    fields: [
      documents,
      {
        name: 'offender_statement',
        label: 'Statements',
        as: 'rows',
        columns: [
          {
            name: 'offender_statement_usr',
            label: 'Statement',
            as: 'choice',
            options: personChoices('offender_statement_usr'),
          },
          { name: 'offender_statement_usr_comment', label: 'Comment' },
        ],
      },
    ],
  },
  {
    title: 'Address and contacts',
    fields: personFields(
      'offender',
      ...(['venues_usr', 'address_usr', 'address_2usr', 'address_3usr', 'postcode_usr'] as const),
      ...(['state_usr', 'country_usr', 'p_tph_usr', 'p_mob_usr', 'telephone_usr', 'mobile_usr'] as const),
      'p_mail_usr',
    ),
  },
]
