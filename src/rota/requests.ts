import { address, constanObject } from '@/core/addresses'
import { listOf } from '@/core/compare'
import type { Id } from '@/core/ids'
import { PATIENCE } from '@/core/patience'
import { untilGone, webRequestObject, type Method } from '@/core/requests'
import { WebRequestType as types } from '@/core/requestTypes'
import { Sent } from '@/shared/forms/entries/entry'
import { dayText } from '@/shared/time/calendar/days'
import type { JobRole, RotaArea, RotaDefaultShift, RotaStaff, StaffDays } from '@/shared/time/rota/records'
import type { RotaWeekNumber } from '@/shared/time/rota/weeks'

/** How days are written where a request is about many. */
const BULK_DAY = 'DD-MM-YYYY'

/** The published shifts, each id under itself. */
export type Published = Record<string, Id>

interface WeekAnswer<Events> {
  events?: Events
  publishedShifts?: Published
}

/** The usual weeks by member of staff and weekday. */
export type DefaultWeeks = Record<string, Record<string, RotaDefaultShift[]>>

/** The members of a group, with their days in one map or several. */
export interface Group {
  name: string
  staff: RotaStaff[]
  days: StaffDays[]
}

export interface Copied extends RotaWeekNumber {
  staff: Id[]
}

/** What speaks against shifts that were planned. */
type Warned = { warning?: string } | undefined

/** When somebody works, as it is sent: days as the rota writes them, times as "08:00:00". */
export const moments = (day: string, start: string, end: string) => ({
  shift_start_date_time_ssi: `${day} ${start}`.trim(),
  shift_end_date_time_ssi: `${day} ${end}`.trim(),
  // The server tells by these what of a moment somebody changed.
  day,
  shift_start_time_ssi: start,
  shift_end_time_ssi: end,
})

async function ask<Answer>(
  method: Method,
  url: string,
  requestType: number,
  parameters?: object,
  signal?: AbortSignal,
): Promise<Answer> {
  // Nobody waits longer for what they want to look at.
  const timeOut = signal && PATIENCE
  return webRequestObject.postRequest<Answer>(method, url, parameters, requestType, { signal, timeOut })
}

async function data<Answer>(...request: Parameters<typeof ask>): Promise<Answer> {
  return (await ask<{ data: Answer }>(...request)).data
}

/** Everything that the rota asks the server. */
export const rotaService = {
  async staff(signal?: AbortSignal): Promise<RotaStaff[]> {
    return listOf(
      await data<RotaStaff[]>('GET', constanObject.listRotaStaff, types.LIST_ROTA_STAFF, undefined, signal),
    )
  },

  /** Everybody's days in a week. */
  async week({ week, year }: RotaWeekNumber, signal?: AbortSignal): Promise<WeekAnswer<StaffDays>> {
    const url = address(constanObject.getShiftInfoList, week, year)
    return (await data<WeekAnswer<StaffDays>[]>('POST', url, types.GET_SHIFT_INFO_LIST, undefined, signal))[0]
  },

  /** The same by group: the names of the groups in their order, who belongs to them, and their days. */
  async groups({ week, year }: RotaWeekNumber, signal?: AbortSignal): Promise<Group[]> {
    const url = address(constanObject.getShiftInfoListWithGroups, week, year)
    const { listDepartments, groupListRotaStaff } = constanObject
    const [names, staff, [{ events }]] = await Promise.all([
      data<string[]>('GET', listDepartments, types.LIST_DEPARTMENTS, undefined, signal),
      data<Record<string, RotaStaff[]>>(
        'GET',
        groupListRotaStaff,
        types.GROUP_LIST_ROTA_STAFF,
        undefined,
        signal,
      ),
      data<WeekAnswer<Record<string, StaffDays[]>>[]>(
        'POST',
        url,
        types.GET_SHIFT_INFO_LIST_WITH_GROUPS,
        undefined,
        signal,
      ),
    ])
    return listOf(names)
      .filter((name) => staff[name]?.length)
      .map((name) => ({ name, staff: staff[name], days: listOf(events?.[name]) }))
  },

  /** Saves a new shift, or the one with this id; answers what speaks against it. */
  async save(shift: object, sent: Sent, id?: Id): Promise<{ warning?: string }> {
    const url = id === undefined ? constanObject.setShiftInfo : address(constanObject.setShiftInfo, id)
    return (await ask<Warned>('POST', url, types.SET_SHIFT_INFO, { ...shift, ...sent })) ?? {}
  },
  async remove(id: Id): Promise<void> {
    await untilGone(ask('POST', address(constanObject.delShiftInfo, id), types.DEL_SHIFT_INFO))
  },

  async defaults(signal?: AbortSignal): Promise<DefaultWeeks> {
    const url = constanObject.getDefaultShiftInfoList
    return (
      (await data<DefaultWeeks | null>('GET', url, types.GET_DEFAULT_SHIFT_INFO_LIST, undefined, signal)) ??
      {}
    )
  },
  async saveDefault(duty: object, sent: Sent, id?: Id): Promise<void> {
    const shift = { ...duty, ...sent }
    const url = constanObject.insertDefaultShiftInfoStaff
    if (id === undefined) await ask('POST', url, types.INSERT_DEFAULT_SHIFT_INFO_STAFF, shift)
    else await ask('POST', address(url, id), types.EDIT_DEFAULT_SHIFT_INFO_STAFF, shift)
  },
  async removeDefault(id: Id): Promise<void> {
    await untilGone(ask('POST', address(constanObject.delDefaultShiftInfo, id), types.DEL_SHIFT_INFO))
  },

  /**
   * Makes shifts of the default shifts of these members, for all days from the first to the last. Answers who is away
   * then.
   */
  async insertDefaults(staff_id: Id[], first: string, last: string, sent: Sent): Promise<string | undefined> {
    const url = constanObject.insertShiftInfoStaffFromDefault
    const [start_date, end_date] = [first, last].map((day) => dayText(day, BULK_DAY))
    const range = { staff_id, shift_added_from_ui: '1', start_date, end_date, ...sent }
    return (await ask<Warned>('POST', url, types.INSERT_SHIFT_iNFO_STAFF_FROM_DEFAULT, range))?.warning
  },
  async paste({ staff, ...from }: Copied, to: RotaWeekNumber, sent: Sent): Promise<string | undefined> {
    const answer = await ask<Warned>('POST', constanObject.copyStaffWeek, types.COPY_STAFF_WEEK, {
      staff_id: staff,
      copy_from_week: from.week,
      copy_from_year: from.year,
      copy_to_week: to.week,
      copy_to_year: to.year,
      shift_added_from_ui: '1',
      ...sent,
    })
    return answer?.warning
  },
  /** Deletes these shifts: the request may come late, when others have been planned. */
  async clear({ week, year }: RotaWeekNumber, staff_id: Id[], shifts: Id[]): Promise<void> {
    const url = address(constanObject.deleteShiftFromCurrentWeek, week, year)
    const cleared = { staff_id, shift_ids: JSON.stringify(shifts), ...Sent.once() }
    await ask('POST', url, types.DELETE_SHIFT_FROM_CURRENT_WEEK, cleared)
  },
  /** Answers the published shifts of the week. */
  async publish({ week }: RotaWeekNumber, eventsTobePublished: Id[], id: '0' | '1'): Promise<Published> {
    const { publishWeekEvents } = constanObject
    const published = { eventsTobePublished, id, week }
    return data<Published>('POST', publishWeekEvents, types.PUBLISH_WEEK_EVENTS, published)
  },

  async areas(venue: Id, signal?: AbortSignal): Promise<RotaArea[]> {
    const url = address(constanObject.listVenueArea, venue)
    return listOf(await data<RotaArea[]>('GET', url, types.LIST_VENUS_AREA, undefined, signal))
  },
  /** The roles of one member of staff, or without one all. */
  async roles(staff?: Id, signal?: AbortSignal): Promise<JobRole[]> {
    const { getRoleList } = constanObject
    const [url, type] =
      staff === undefined
        ? [getRoleList, types.GET_WHOLE_ROLE_LIST]
        : [address(getRoleList, staff), types.GET_ROLE_LIST]
    return listOf(await ask<JobRole[]>('GET', url, type, undefined, signal))
  },
}
