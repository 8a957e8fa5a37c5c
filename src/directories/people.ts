/*
 * Describes the directories of staff, keyholders and patients for the shared Directory, which
 * calls their functions and holds the rows. A whole list, of everybody or of one category, comes
 * through whole() from a document that the browser keeps, while a search goes to the service each
 * time and can be aborted. Both end in answerOf(), so a Directory gets the same shape from every
 * address. The profile of a patient is loaded apart from these lists.
 */
import { address, constanObject } from '@/core/addresses'
import { listOf, same } from '@/core/compare'
import type { Id } from '@/core/ids'
import { webRequestObject } from '@/core/requests'
import { employmentWebRequestType, WebRequestType, type RequestType } from '@/core/requestTypes'
import type { DirectoryAnswer, DirectoryKind, DirectoryTab } from '@/shared/directory/list/directory'
import { searched, telephones } from '@/shared/directory/searched'
import type { StaffDetail } from '@/shared/directory/staffDetail'

/** Somebody in a list of people. Who may not call them gets no numbers. */
export interface PersonRow {
  /**
   * The one field that a row must have; rowKey below tells rows apart by it.
   */
  id_usr: Id
  firstname_usr?: string | null
  lastname_usr?: string | null
  job_usr?: string | null
  level_ulv?: string
  email_usr?: string
  /** The reference that the organisation files them under. */
  E_pin_usr?: string
  /** The venues whose keys they hold. */
  venue_usr?: string
  /** At work. */
  work_ext_usr?: string
  mobile_usr?: string
  /** At home. */
  telephone_usr?: string
  /** Texts, empty where nobody knows. */
  latitude?: string
  longitude?: string
}

/**
 * Either part may be missing: with only "Osei" as last name the trim removes the leading space,
 * and with neither the name is an empty text.
 */
export const nameOf = ({ firstname_usr, lastname_usr }: Pick<PersonRow, 'firstname_usr' | 'lastname_usr'>) =>
  `${firstname_usr ?? ''} ${lastname_usr ?? ''}`.trim()

interface ListAnswer {
  data?: PersonRow[]
  count?: { id_it: Id; name_it: string; count: number }[]
  /** 0 opens the filter. */
  show_location_filter?: Id
}

/**
 * Turns { id_it: 1, name_it: 'Online', count: 4 } into { id: 1, name: 'Online', count: 4 }.
 * Without count the parts are undefined, not empty.
 */
const answerOf = ({ data, count, show_location_filter }: ListAnswer): DirectoryAnswer<PersonRow> => ({
  rows: listOf(data),
  parts: count?.map(({ id_it, name_it, count }) => ({ id: id_it, name: name_it, count })),
  opensFilter: same(show_location_filter, 0),
})

/** A whole list, which the browser keeps. */
async function whole(url: string, type: RequestType): Promise<DirectoryAnswer<PersonRow>> {
  // Takes no signal, so a whole list can't be called off once asked for. Text that isn't JSON
  // makes the parse throw, which rejects the load.
  const document = await webRequestObject.getKeptDocument(url, type)
  return answerOf(JSON.parse(await document.text()))
}

/**
 * Posts the search wrapped as { search }. The signal lets the caller drop an answer that it no
 * longer waits for.
 */
async function found(url: string, search: object, type: RequestType, signal: AbortSignal) {
  return answerOf(
    await webRequestObject.postRequestJSON<ListAnswer>('POST', url, { search }, type, { signal }),
  )
}

interface Category {
  id_uct: Id
  title_uct: string
  /** How many people are in it. */
  staffcount?: Id
}

/**
 * The count may come as text or not at all: "12" becomes 12, and a missing one 0.
 */
async function categories(url: string, type: RequestType): Promise<DirectoryTab[]> {
  const answer = await webRequestObject.postRequest<Category[]>('GET', url, null, type)
  return listOf(answer).map(({ id_uct, title_uct, staffcount }) => ({
    id: id_uct,
    name: title_uct,
    count: Number(staffcount ?? 0),
  }))
}

/**
 * Spread first in each directory, so that what follows can replace it, as the keyholders and
 * patients do with words.
 */
const common = {
  family: 'staffdirectory',
  rowKey: 'id_usr',
  nameOf,
  words: 'Name, job or number',
  numbers: telephones,
} as const

export const staffDirectory: DirectoryKind<PersonRow> = {
  ...common,
  role: 'staff',
  searched: searched.staff,
  columns: [
    { name: 'name', label: 'Name', value: nameOf },
    { name: 'job_usr', label: 'Job title' },
    { name: 'level_ulv', label: 'Access level', optional: true },
    { name: 'mobile_usr', label: 'Work mobile' },
    { name: 'email_usr', label: 'E-mail', optional: true },
  ],
  categories: () =>
    categories(constanObject.GET_LIST_STAFF_CATEGORIES, employmentWebRequestType.GET_LIST_STAFF_CATEGORIES),
  // Category 0, also as the text "0", means everybody, since Number() makes it falsy; 3 asks the
  // address of category 3 with "all" at its end.
  load: (category) =>
    Number(category)
      ? whole(
          address(constanObject.GET_STAFF_CAT_FILTER, category, 'all'),
          employmentWebRequestType.GET_STAFF_CAT_FILTER,
        )
      : whole(constanObject.GET_LIST_STAFF_MEMBERS, employmentWebRequestType.GET_LIST_STAFF_MEMBERS),
  // Gets no category beside the search, so whatever is to narrow the answer must be in the search
  // itself.
  find: (search, signal) =>
    found(
      constanObject.GET_LOCATION_WISE_FILTER,
      search,
      employmentWebRequestType.GET_LOCATION_WISE_FILTER,
      signal,
    ),
}

/**
 * Shared by load and find below, which use one address: for the whole list and for a posted
 * search.
 */
const { ListStaff_Keyholders: keyholders } = WebRequestType

/**
 * The order of the rows tells whom to call first, so it is marked as ordered and must not be
 * sorted by name.
 */
export const keyholderDirectory: DirectoryKind<PersonRow> = {
  ...common,
  role: 'keyholder',
  without: ['access_level', 'by_venu_details'],
  searched: searched.keyholders,
  words: 'Venue, name or number',
  ordered: true,
  columns: [
    { name: 'name', label: 'Priority & Name', value: nameOf },
    { name: 'work_ext_usr', label: 'Work Extension' },
    { name: 'mobile_usr', label: 'Work Mobile' },
    { name: 'telephone_usr', label: 'Home Number' },
  ],
  categories: () => categories(constanObject.listKeyholderCategories, WebRequestType.listKeyholderCategories),
  load: (category) =>
    Number(category)
      ? whole(
          address(constanObject.GET_STAFF_CAT_FILTER_keyholder_cat, category, 'all'),
          WebRequestType.GET_STAFF_CAT_FILTER_keyholder_cat,
        )
      : whole(constanObject.ListStaff_Keyholders, keyholders),
  find: (search, signal) => found(constanObject.ListStaff_Keyholders, search, keyholders, signal),
}

/**
 * Just a shorter name for the same object, which holds the types for staff as well.
 */
const patients = employmentWebRequestType

/**
 * Shows the same fields as the staff under other labels: level_ulv is the access level there and
 * the category here.
 */
export const patientDirectory: DirectoryKind<PersonRow> = {
  ...common,
  role: 'patients_',
  title: 'Patients Directory',
  without: ['sector', 'organisation', 'access_level', 'by_venu_details'],
  searched: searched.patients,
  words: 'Name, venue or number',
  columns: [
    { name: 'name', label: 'Name', value: nameOf },
    { name: 'level_ulv', label: 'Category' },
    { name: 'mobile_usr', label: 'Mobile' },
    { name: 'telephone_usr', label: 'Telephone', optional: true },
  ],
  categories: () => categories(constanObject.listPatientCategories, patients.listPatientCategories),
  load: (category) =>
    Number(category)
      ? whole(address(constanObject.GET_PATIENT_CAT_FILTER, category, 'all'), patients.GET_PATIENT_CAT_FILTER)
      : whole(constanObject.GET_LIST_PATIENT_MEMBERS, patients.GET_LIST_PATIENT_MEMBERS),
  // Doesn't go through found(), because that posts and this address is asked with GET; the answer
  // is turned into rows the same way.
  async find(search, signal) {
    const url = constanObject.GET_PATIENT_LOCATION_FILTER
    // The same type as for the staff search; only the address is the patients' own.
    const type = patients.GET_LOCATION_WISE_FILTER
    return answerOf(await webRequestObject.postRequest<ListAnswer>('GET', url, { search }, type, { signal }))
  },
}

/**
 * The service answers with a list even for one id. An empty list gives undefined, while a refused
 * request rejects.
 */
export async function loadPatient(id: Id): Promise<StaffDetail | undefined> {
  const url = address(constanObject.GET_PATIENT_PROFILE, id)
  const type = employmentWebRequestType.STAFF_DETAIL
  return listOf(await webRequestObject.postRequest<StaffDetail[]>('GET', url, null, type))[0]
}
