import { address, constanObject } from '@/core/addresses'
import { isOn, listOf, same } from '@/core/compare'
import { EMAIL } from '@/core/contacts'
import { configuration, type Code } from '@/core/configuration'
import type { Id } from '@/core/ids'
import { fieldLabel, label } from '@/core/labels'
import { typedText } from '@/core/plainText'
import { FailedRequest, webRequestObject } from '@/core/requests'
import { employmentWebRequestType } from '@/core/requestTypes'
import { can } from '@/core/rights'
import { keepOwnName } from '@/shared/application/session/ownName'
import {
  loadStaffDetail,
  lookUpStaff,
  unlinkFromVenue,
  type StaffDetail,
} from '@/shared/directory/staffDetail'
import { renewOwnVenues } from '@/shared/directory/venues'
import { withUnchanged } from '@/shared/forms/entries/difference'
import type { Sent } from '@/shared/forms/entries/entry'
import type { Problems } from '@/shared/forms/form'
import { filledWith, type Field, type NameOf, type Section } from '@/shared/forms/recordForm/fields'
import { loadPersonChoices, personChoices, personFields } from '@/shared/forms/recordForm/personFields'
import type { RecordKind } from '@/shared/forms/recordForm/recordForm'
import { editedText } from '@/shared/forms/recordForm/texts'
import { pictureKinds } from '@/shared/media/recordPictures/kinds'
import { fullName } from '@/shared/records/record'
import { isOwn } from './record'

const texts = [
  ...(['firstname_usr', 'lastname_usr', 'niss_usr', 'email_usr', 'job_usr'] as const),
  ...(['address_usr', 'address_2_usr', 'address_3_usr', 'town_usr', 'postcode_usr'] as const),
  ...(['mobile_usr', 'p_mob_usr', 'telephone_usr', 'work_ext_usr'] as const),
]

export type StaffFields = Record<(typeof texts)[number], string> & { venues_usr: Id[] }

/** By what the organisation tells whether somebody is there already. */
const BY_REFERENCE = 1
const BY_EMAIL = 2
const user = () =>
  configuration.get('userInfo') as
    { existing_record_match_staff?: Code; display_phone_numbers_staff?: Code[] } | undefined
export const isMatchedBy = {
  niss_usr: () => same(user()?.existing_record_match_staff, BY_REFERENCE),
  email_usr: () => same(user()?.existing_record_match_staff, BY_EMAIL),
}
export type MatchField = keyof typeof isMatchedBy
const lookups = { niss_usr: 'userReference', email_usr: 'email' } as const

export const lookUp = (field: MatchField, value: string, sent?: Sent) =>
  lookUpStaff(lookups[field], value.trim(), sent)

/** The numbers of their labels, where the organisation says whether a field is shown. */
const labels: Partial<Record<keyof StaffFields, number>> = {
  firstname_usr: 2,
  lastname_usr: 3,
  niss_usr: 2224,
  email_usr: 4,
  job_usr: 6,
  address_usr: 17,
  address_2_usr: 18,
  address_3_usr: 19,
  town_usr: 2256,
  postcode_usr: 20,
  mobile_usr: 16,
  p_mob_usr: 822,
  telephone_usr: 15,
  work_ext_usr: 174,
}

const phones: Record<string, PhoneField | undefined> = {
  1: 'mobile_usr',
  2: 'p_mob_usr',
  3: 'telephone_usr',
  4: 'work_ext_usr',
}
type PhoneField = keyof typeof numberRules
/** Colleagues are called by these; an extension is dialled within the house. */
const numberRules = {
  mobile_usr: /^[\d ()+-]{9,17}$/,
  p_mob_usr: /^[\d ()+-]{9,17}$/,
  telephone_usr: /^[\d ()+-]{9,17}$/,
  work_ext_usr: /^[\d ()+-]{2,17}$/,
}

function check(entered: StaffFields): Problems {
  const rules = Object.entries(numberRules) as [PhoneField, RegExp][]
  const wrong = rules.filter(([name, rule]) => {
    const number = typedText(entered[name])
    return number && !rule.test(number)
  })
  const complaint = label('app_common', 3386, 'Please enter a valid telephone number')
  const email = entered.email_usr.trim()
  return {
    ...Object.fromEntries(wrong.map(([name]) => [name, complaint])),
    ...(email &&
      !EMAIL.test(email) && { email_usr: label('staff', 2119, 'Please enter a valid e-mail address.') }),
  }
}

const shown = (fields: Field<NameOf<StaffFields>>[]) =>
  fields.filter(({ name }) => isOn(fieldLabel('staff', labels[name]!)?.show_profile))

function sections(adds: boolean, own: boolean): Section<NameOf<StaffFields>>[] {
  const text = (id: number, usual: string) => label('staff', id, usual)
  // Both say who somebody is, so they stay as they were entered.
  const identity = (name: MatchField) => ({ required: adds && isMatchedBy[name](), readonly: !adds })
  const isFixed = own && !can('staff', 'edit')
  const numbers = listOf(user()?.display_phone_numbers_staff).flatMap((code) => phones[code] ?? [])
  return [
    {
      title: text(2116, 'Personal details'),
      fields: shown([
        ...personFields(
          'staff',
          { name: 'firstname_usr', required: true },
          { name: 'lastname_usr', required: true },
        ),
        { name: 'niss_usr', label: text(2224, 'User reference'), ...identity('niss_usr') },
        ...personFields('staff', { name: 'email_usr', ...identity('email_usr') }),
        { name: 'job_usr', label: text(6, 'Job title') },
      ]),
    },
    {
      title: text(2117, 'Contact details'),
      fields: shown([
        ...personFields('staff', ...numbers.map((name) => ({ name, required: name === 'mobile_usr' }))),
        ...personFields(
          'staff',
          ...(['address_usr', 'address_2_usr', 'address_3_usr'] as const),
          { name: 'town_usr', as: 'text', options: undefined },
          'postcode_usr',
        ),
      ]),
    },
    {
      title: text(24, 'Venues'),
      fields: [
        {
          name: 'venues_usr',
          label: text(805, 'Linked venues'),
          as: 'venues',
          wide: true,
          readonly: isFixed,
          hint: isFixed ? 'Whoever manages staff decides where people work.' : undefined,
        },
      ],
    },
  ]
}

/** The form of a member of staff. `onMatch` hears who is there already and is not added once more. */
export function staffForm(
  id: Id | undefined,
  onMatch: (field: MatchField, id: Id) => void,
): RecordKind<StaffFields> {
  const own = id !== undefined && isOwn(id)
  let known: StaffDetail | undefined
  /** What the server says once it has everything. */
  let said = ''

  async function mustBeNew(entered: StaffFields, sent: Sent): Promise<void> {
    for (const field of Object.keys(lookups) as MatchField[]) {
      // Nothing at all may stand for anybody.
      const match = entered[field].trim() && (await lookUp(field, entered[field], sent)).id
      if (!match) continue
      onMatch(field, match)
      throw new FailedRequest('STAFF_LOOKUP', 409, '', '', { error: 'A matching profile already exists.' })
    }
  }

  return {
    role: 'staff',
    name: 'profile',
    saveLabel: label('staff', 2150, 'Save'),
    titles: { add: label('staff', 671, 'Add staff'), edit: own ? 'Edit My Profile' : 'Edit Staff' },
    saved: {
      get added() {
        return said
      },
      get changed() {
        return said
      },
    },
    pictures: pictureKinds.staff,
    pictureTexts: {
      title: label('staff', 2142, 'Pictures'),
      add: label('staff', 2145, 'Add photo'),
    },
    prepare: loadPersonChoices,
    blank: () => ({ ...filledWith(texts, () => ''), venues_usr: [] }),
    sections: () => sections(id === undefined, own),
    check,

    async load(wanted, signal) {
      known = await loadStaffDetail(wanted, { signal })
      if (!known) throw new Error('There is nobody with this number.')
      const venues_usr = listOf(known.linked_venue).map((venue) => venue.id)
      return {
        fields: { ...filledWith(texts, (name) => editedText(known![name])), venues_usr },
        images: known.linked_images,
      }
    },

    async insert(entered, sent) {
      await mustBeNew(entered, sent)
      const filled = Object.entries(entered).filter(([, value]) => value.length)
      const answer = await webRequestObject.postRequest<{ msg: string; data: Id }>(
        'POST',
        constanObject.ADD_STAFF,
        { ...Object.fromEntries(filled), ...sent },
        employmentWebRequestType.ADD_STAFF,
      )
      said = answer.msg
      return answer.data
    },

    async update(wanted, entered, sent, before) {
      const record = { ...known, ...keysOf(known) }
      const answer = await webRequestObject.postRequestJSON<{ msg: string }>(
        'POST',
        address(constanObject.UPDATE_STAFF, wanted),
        { ...withUnchanged({ ...record, ...entered }, { ...record, ...before }), ...sent },
        employmentWebRequestType.UPDATE_STAFF,
      )
      said = answer.msg
      // Some servers take an empty list for one that nobody touched.
      if (!entered.venues_usr.length && can('staff', 'edit'))
        for (const venue of before.venues_usr) await unlinkFromVenue(wanted, venue)
      if (!own) return
      keepOwnName(fullName(entered.firstname_usr, entered.lastname_usr))
      // Reports begin with the venues that people work at. What the device has is of use until it hears of others.
      await renewOwnVenues().catch(() => {})
    },
  }
}

/** The server says a title in words and takes its key. */
function keysOf(staff: StaffDetail | undefined): Partial<StaffDetail> {
  const title = personChoices('titles').find((choice) => same(choice.label, staff?.title_ttl))
  return title ? { title_usr: title.id } : {}
}
