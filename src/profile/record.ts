import { isOn, same } from '@/core/compare'
import { configuration } from '@/core/configuration'
import { keys } from '@/core/keys'
import { fieldLabel, label } from '@/core/labels'
import { moduleName } from '@/core/menus'
import { can, permission } from '@/core/rights'
import { isPatient } from '@/shared/directory/patients'
import { loadStaffDetail, type StaffDetail } from '@/shared/directory/staffDetail'
import {
  entered,
  fullName,
  joined,
  type Fact,
  type RecordScreen,
  type RecordSection,
} from '@/shared/records/record'

export const isOwn = (id: unknown) => same(id, keys.get('userId'))

/** Who signed in when and where is told to those who manage all staff, and to others of themselves. */
function seesLogins({ id_usr }: StaffDetail): boolean {
  const { view_other_recent_logins } = configuration.get('userInfo')?.user_config ?? {}
  return isOwn(id_usr) || same(permission('staff'), 1) || isOn(view_other_recent_logins)
}

const text = (id: number, usual: string) => label('staff', id, usual)

/** Organisations choose which fields their profiles show. */
const isShown = (id: number) => isOn(fieldLabel('staff', id)?.show_profile)

type Reached = 'tel:' | 'mailto:'

function known(id: number, usual: string, told: unknown, by?: Reached): Fact {
  const value = entered(told)
  const href = by && value && by + value.replace(/\s/g, '')
  return { label: text(id, usual), value, href, missing: text(2216, 'Not supplied') }
}

const fact = (...[id, ...others]: Parameters<typeof known>): Fact[] =>
  isShown(id) ? [known(id, ...others)] : []

/** What only some people have is left out for the others. */
const factIfKnown: typeof fact = (id, usual, value, by) => (entered(value) ? fact(id, usual, value, by) : [])

const factsOf = (staff: StaffDetail): Fact[] => [
  ...factIfKnown(1, 'Title', staff.title_ttl),
  ...fact(2224, 'User reference', staff.niss_usr),
  ...fact(204, 'Access level', staff.level_usr_title),
  ...fact(6, 'Job title', staff.job_usr),
  ...fact(4, 'E-mail', staff.email_usr, 'mailto:').map((one) => ({ ...one, full: true })),
  ...fact(16, 'Work mobile', staff.mobile_usr, 'tel:'),
  ...fact(822, 'Personal mobile', staff.p_mob_usr, 'tel:'),
  ...fact(15, 'Telephone', staff.telephone_usr, 'tel:'),
  ...fact(174, 'Work extension', staff.work_ext_usr),
  ...factIfKnown(309, 'Direct dial', staff.work_ddi_usr, 'tel:'),
  ...factIfKnown(175, 'Personal telephone', staff.p_tph_usr, 'tel:'),
  ...fact(17, 'Address', addressOf(staff)).map((one) => ({ ...one, full: true })),
]

const addressOf = (staff: StaffDetail) =>
  joined(
    ', ',
    staff.address_usr,
    isShown(18) && staff.address_2_usr,
    isShown(19) && staff.address_3_usr,
    isShown(2637) && staff.town_usr,
    isShown(20) && staff.postcode_usr,
    isShown(21) && staff.country_name,
  )

/** Whether telephone and relationship are shown is the organisation's choice. */
const emergencyFacts = (staff: StaffDetail): Fact[] => [
  known(2121, 'Name', staff.emergency_contact_name_usr),
  ...fact(58, 'Relationship', staff.emergency_contact_rel_usr),
  ...fact(15, 'Telephone', staff.emergency_contact_tel_usr, 'tel:'),
  known(
    2120,
    'Address',
    joined(
      ', ',
      staff.emergency_contact_addr_usr,
      staff.emergency_contact_addr_2_usr,
      staff.emergency_contact_addr_3_usr,
    ),
  ),
  known(20, 'Postcode', staff.emergency_contact_postcode_usr),
  known(21, 'Country', staff.emergency_contact_country_usr_name),
]

function sectionsOf(staff: StaffDetail): RecordSection[] {
  const { linked_venue = [], User_Regions: regions, profile_bookmarks: bookmarks } = staff
  const when = (isThere: unknown, section: RecordSection) => (isThere ? [section] : [])
  return [
    { name: 'venues', label: moduleName('venuesManager', 'Venues'), count: linked_venue.length },
    { name: 'emergency', label: text(2141, 'Emergency contact'), facts: emergencyFacts(staff) },
    ...when(regions, { name: 'regions', label: text(2211, 'Regions'), count: regions?.length }),
    ...when(staff.Recent_logins && seesLogins(staff), {
      name: 'logins',
      label: label('app_common', 3478, 'Recent sign-ins'),
    }),
    ...when(bookmarks, { name: 'bookmarks', label: text(2212, 'Bookmarks'), count: bookmarks?.length }),
    ...when(can('alertNotification'), { name: 'notifications', label: text(2144, 'Notifications') }),
    { name: 'linked', label: 'Linked records' },
  ]
}

export const hasLeft = ({ active_usr }: StaffDetail) => same(active_usr, 0)

function stateOf(staff: StaffDetail) {
  if (hasLeft(staff)) return { label: 'No longer works here', tone: 'warning' } as const
  return isOn(staff.is_online)
    ? ({ label: 'Online', tone: 'success' } as const)
    : ({ label: 'Offline', tone: 'neutral' } as const)
}

const viewOfStaff = (staff: StaffDetail) => ({
  states: [stateOf(staff)],
  isClosed: hasLeft(staff),
  facts: factsOf(staff),
  hasNotes: can('staff'),
  lacksTasks: !can('staff'),
  sections: sectionsOf(staff),
})

/** Of patients only this is known. */
const viewOfPatient = (patient: StaffDetail) => ({
  facts: factsOf({ ...patient, mobile_usr: '', p_mob_usr: patient.mobile_usr }).filter(({ value }) => value),
  lacksTasks: true,
  sections: [{ name: 'emergency', label: text(2141, 'Emergency contact'), facts: emergencyFacts(patient) }],
})

/** A member of staff or a patient as their profile shows them. `opens` names the section that somebody came for. */
export const profile = (opens?: string): RecordScreen<StaffDetail> => ({
  role: 'staff',
  async load(id, signal) {
    const staff = await loadStaffDetail(id, { signal })
    if (!staff) throw new Error('There is nobody with this number.')
    // The settings say how many there are.
    if (isOwn(id)) keys.set('bookmarkOnVOD', staff.profile_bookmarks?.length ?? 0)
    return staff
  },
  view: (staff) => ({
    title: fullName(staff.firstname_usr, staff.lastname_usr),
    ...(isPatient(staff.id_usr) ? viewOfPatient(staff) : viewOfStaff(staff)),
    pictures: staff.linked_images ?? [],
    opens,
  }),
})
