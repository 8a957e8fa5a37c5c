import { address, constanObject } from '@/core/addresses'
import type { Id } from '@/core/ids'
import { untilGone, webRequestObject } from '@/core/requests'
import { WebRequestType as types } from '@/core/requestTypes'
import type { Sent } from '@/shared/forms/entries/entry'
import type { Kind } from './statuses'

/** A flag as the server sends it: 1 or 0. */
type Flag = number | string

/** A request as lists and calendars get it. What its reader may not know is missing. */
export interface TimeOffRecord {
  id: Id
  /** Whose it is: `uid` in a list, `user_id` in a calendar. */
  uid?: Id
  user_id?: Id
  /** The status code: `status_` in a list, which has the name in `status`; `status` in a calendar. */
  status_?: Id
  status?: Id
  absence_type: Id
  /** 1 for a single day, 2 for several. */
  duration: Flag
  /** Texts that begin with the day, "2027-01-31". */
  start: string
  end?: string
  start_halfday?: Flag
  end_halfday?: Flag
  /** What a change, decision or deletion is based on; it goes back with that. */
  seen?: string
  addtnl_details?: string
  exclude_hl_alloc?: Flag
  reason_given?: Flag
  reason_details?: string
  reason_given_to?: Id
  reson_given_on?: string
  /** Decisions; see `statuses`. */
  [decision: string]: unknown
}

/** A row of the list of requests. */
export interface ListedTimeOff extends TimeOffRecord {
  uid: Id
  name: string
  category: string
  dates: string
  type: string
  working_time_lost: string
  Allowance_Used?: string
  status: string
  status_: Id
}

export interface TimeOffType {
  id_sat: Id
  type_name: string
}

interface TimeOffAnswer {
  data: ListedTimeOff[]
  /** How many there are by the name of their status, in the order of the tabs. */
  sta: Record<string, number>
}

const paths = {
  holiday: {
    types: [constanObject.holiday_type, types.holiday_type],
    list: [constanObject.status_Data_holiday, types.status_Data_holiday],
    save: [constanObject.create_holiday, types.create_holiday],
  },
  absence: {
    types: [constanObject.Absence_type, types.Absence_type],
    list: [constanObject.status_Data_absence, types.status_Data_absence],
    save: [constanObject.create_absence, types.create_absence],
  },
} as const

export const timeOffService = {
  async types(kind: Kind, signal?: AbortSignal): Promise<TimeOffType[]> {
    const [url, type] = paths[kind].types
    return (await post<{ data: TimeOffType[] }>(url, null, type, signal)).data
  },

  /** Somebody's requests with one status, or "All". */
  list(kind: Kind, status: string, userid: Id, signal?: AbortSignal): Promise<TimeOffAnswer> {
    const [url, type] = paths[kind].list
    return post(address(url, status), { userid }, type, signal)
  },

  /** Adds a request, or changes the one that `update_id` names. */
  async save(kind: Kind, request: object, sent: Sent): Promise<void> {
    const [url, type] = paths[kind].save
    await post(url, { ...request, ...sent }, type)
  },

  /** Deletes a request as long as it is what somebody saw. */
  async remove({ id, seen }: TimeOffRecord): Promise<void> {
    await untilGone(post(address(constanObject.delete_hol_ab, id), { seen }, types.delete_hol_ab))
  },
}

function post<Answer>(url: string, fields: object | null, type: number, signal?: AbortSignal) {
  return webRequestObject.postRequest<Answer>('POST', url, fields, type, { signal, timeOut: 30_000 })
}
