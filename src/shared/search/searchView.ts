import { shallowRef } from 'vue'
import { router } from '@/shared/navigation/router'

/** The key of a choice as its list has it: keys of the server's maps are texts, ids and our own keys are numbers. */
type Key = string | number

/**
 * What somebody chose in the header's filters, ready to be sent as the `search` of a list request. It takes the place
 * of whatever the list was searched by before.
 *
 * Each name stands for one filter and holds the list of its choices, also where only one is possible. A filter without
 * a choice is absent, so a record without names asks for everything.
 */
export interface SearchParams {
  /** Of incidents. */
  by_status?: Key[]
  by_category?: Key[]
  by_outcome?: Key[]
  by_type?: Key[]
  by_severity?: Key[]
  by_priority?: Key[]
  /** Of whoever reported: access levels, and people. */
  by_access_level?: Key[]
  by_reporter?: Key[]
  /** A period of the organisation's. */
  by_date_range?: Key[]
  /** Days such as "05/03/2024". */
  by_custom_date_from?: [day: string]
  by_custom_date_to?: [day: string]
  by_total_loss_min?: [amount: string]
  by_total_loss_max?: [amount: string]

  organisation?: Key[]
  region?: Key[]
  country?: Key[]
  zone?: Key[]
  venue?: Key[]
  /** Areas within venues. */
  by_venu_details?: Key[]
  sector?: Key[]

  /** Of offenders, by the keys of their search configuration. */
  severity?: Key[]
  ethnicity?: Key[]
  gender?: Key[]
  height?: Key[]
  build?: Key[]
  hair_colour?: Key[]
  facial_hair?: Key[]
  tattoos?: Key[]
  piercings?: Key[]
  scarification?: Key[]

  /** Of whatever the list shows: offenders, people, staff, venues or resources. */
  category?: Key[]
  /** The kind: 1 victims, 2 witnesses; 1 alerts, 2 notifications, 3 in-mail, 4 comms; and so on. */
  type?: [kind: number]
  /** 1 vehicles, 2 equipment. */
  offender_vehicle_type?: Key[]
  /** 1 whole plates, 2 parts of plates. */
  by_plate_type?: Key[]
  /** Of staff. */
  access_level?: Key[]
}

/** The lists that the header has filters for, by the names that the server knows them by. */
export type SearchFamily =
  | 'incident'
  | 'activitywall'
  | 'offender'
  | 'victimwitness'
  | 'vehicles'
  | 'staffdirectory'
  | 'venuedirectory'
  | 'alertNotificatin'
  | 'resources'
  | 'tasks'

/** Screens that have nothing to filter. */
type Unfiltered = 'home' | 'myactivity' | 'comms_dash' | 'emploment_dash'

/** A screen whose list the header filters. */
export interface SearchedScreen {
  /** Loads the list anew, from its first page, by what was chosen. */
  mobileSearch?(search: SearchParams): unknown
  /** Names of the access levels that a list of staff is already filtered by; the header's filter starts with them. */
  readonly staff_level_mobile_filter?: readonly string[]
}

export interface SearchView {
  /** Whether the header offers its filters. */
  hasFilter: boolean
  moduleType: SearchFamily | Unfiltered
  screen?: SearchedScreen
}

/** Whose list the header filters now. */
export const searchView = shallowRef<SearchView>({ hasFilter: false, moduleType: 'home' })

/**
 * Puts the header's filters at the service of a list, with nothing chosen. A list screen calls it once when it opens:
 * `setSearchView(true, 'offender', this)`. It ends by itself when another screen opens.
 */
export function setSearchView(
  enable: boolean,
  family: SearchFamily | Unfiltered,
  screen?: SearchedScreen,
): void {
  searchView.value = { hasFilter: enable, moduleType: family, screen }
}

router.afterEach((_to, _from, failure) => {
  if (!failure) setSearchView(false, 'home')
})
