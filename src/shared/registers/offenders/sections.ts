import type { Choice, Field, Section } from '@/shared/forms/recordForm/fields'
import { personChoices, personFields } from '@/shared/forms/recordForm/personFields'
import type { choices, flags, lists, marks, measures, texts } from './fields'

/** What the form may ask for: what the service keeps. */
type Listed = (typeof texts | typeof choices | typeof flags | typeof measures)[number]
type Name = Listed | keyof typeof lists | 'venues_usr'
type Entered = Partial<Record<Name, unknown>>
/** What each row of a list is asked for. */
type Columns<List extends keyof typeof lists> = Field<(typeof lists)[List][number]>[]

/** Marks on a body are kept with the name of their place, not its key. */
const named = (choices: Choice[]) => choices.map(({ label }) => ({ id: label, label }))

/** The kind of a document that has a name of its own. */
export const OTHER = '5'

/** Somebody has one; each is told by itself. */
function marksIn(
  entered: Entered,
  list: (typeof marks)[number],
  label: string,
  places: string,
): Field<Name>[] {
  if (Number(entered[`${list}_usr`]) !== 1) return []
  const columns: Columns<typeof list> = [
    { name: 'value', label: 'Where', as: 'choice', options: named(personChoices(places)) },
    { name: 'desc', label: 'Description' },
  ]
  return [{ name: list, label, as: 'rows', columns }]
}

const identity = (row: Record<string, unknown>): Columns<'form_identity'> => [
  {
    name: 'form_identity_usr',
    label: 'Document',
    as: 'choice',
    options: personChoices('form_identity_usr'),
  },
  { name: 'form_identity_refernce', label: 'Reference number' },
  ...(String(row.form_identity_usr) === OTHER
    ? [{ name: 'form_identity_other' as const, label: 'Which document' }]
    : []),
]

export const documents: Field<Name> = {
  name: 'form_identity',
  label: 'Documents',
  as: 'rows',
  columns: identity,
}

/** Name, look, address and contacts of an offender. The lists of rows belong to the record as the server has them. */
export const offenderSections = (entered: Entered): Section<Name>[] => [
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
      ...marksIn(entered, 'tattoo', 'Each tattoo', 'position'),
      ...personFields('offender', { name: 'piercing_usr', wide: true }),
      ...marksIn(entered, 'piercing', 'Each piercing', 'piercings'),
      ...personFields('offender', { name: 'scar_usr', wide: true }),
      ...marksIn(entered, 'scar', 'Each scar', 'position'),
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
        ] satisfies Columns<'offender_statement'>,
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
