/*
 * Turns what the calendar and its forms want into requests to the server. Each method builds an
 * address, a set of parameters or both, and hands them to one helper that sends everything as
 * POST. Reads take a signal by which their caller can abort them, and with it a time limit; writes
 * pass neither.
 */
import { address, constanObject } from '@/core/addresses'
import type { Id } from '@/core/ids'
import { PATIENCE } from '@/core/patience'
import { untilGone, webRequestObject } from '@/core/requests'
import { WebRequestType as types } from '@/core/requestTypes'
import { secondsOf, type Window } from '@/shared/time/calendar/days'
import type { Changes } from '@/shared/forms/entries/difference'
import type { Sent } from '@/shared/forms/entries/entry'
import type { CalendarEvent } from './entries'

export interface Venue {
  id: Id
  name: string
  color?: string
}

/**
 * `count` has the numbers for the tabs under names such as `count_holidays`, and the total under
 * `count_All`.
 */
export interface Feed {
  data: CalendarEvent[]
  count?: Record<string, number>
}

/** When somebody works, as it is saved: times as the form has them. */
export interface Hours {
  staff: Id
  start: string
  end: string
}

/** Hours that are there already: others may have changed what their writer left as it was. */
type ChangedHours = Hours & Changes

async function post<Answer = unknown>(
  url: string,
  requestType: number,
  parameters?: object,
  signal?: AbortSignal,
): Promise<Answer> {
  return webRequestObject.postRequest<Answer>('POST', url, parameters, requestType, {
    signal,
    // Nobody waits longer for what they want to look at.
    timeOut: signal && PATIENCE,
  })
}

export const calendarService = {
  /** The venues where somebody works. */
  async venues(staff: Id, signal?: AbortSignal): Promise<Venue[]> {
    const url = address(constanObject.getstaffvenue, staff)
    return (await post<{ data: Venue[] }>(url, types.getstaffvenue, undefined, signal)).data
  },

  entries(wishes: object, signal?: AbortSignal): Promise<Feed> {
    return post(constanObject.getallevents, types.getallevents, wishes, signal)
  },

  /** Somebody's default week on the days of a window. */
  defaultWeek(staff: Id, { first, after }: Window, signal?: AbortSignal): Promise<Feed> {
    // `after` is the day that follows the last one on show, not that last day itself.
    const url = address(constanObject.default_view, staff, secondsOf(first), secondsOf(after))
    return post(url, types.default_view, undefined, signal)
  },

  create({ staff, start, end }: Hours, venue: Id, sent: Sent): Promise<unknown> {
    return post(
      address(constanObject.createworkinghours, staff, venue, start, end, 1),
      types.createworkinghours,
      sent,
    )
  },

  // Whatever is left of the hours once the address has its values goes as parameters. `sent` is
  // spread last, so it wins where names clash.
  change(id: Id, { staff, start, end, ...changes }: ChangedHours, sent: Sent): Promise<unknown> {
    // The segments count by position: here the staff comes last, whereas `create` puts staff and
    // venue before the times.
    const url = address(constanObject.Updateworkinghours, id, start, end, staff)
    return post(url, types.Updateworkinghours, { ...changes, ...sent })
  },

  remove(id: Id, staff: Id): Promise<unknown> {
    const url = address(constanObject.deleteworkingHourEvent, id, staff)
    return untilGone(post(url, types.deleteworkingHourEvent))
  },

  createDefault({ staff, ...times }: Hours, venue_id: Id, weekday: string, sent: Sent): Promise<unknown> {
    // The times travel as the parameters `start` and `end` here, and `date` holds the weekday.
    const parameters = { userid: staff, venue_id, ...times, date: weekday, ...sent }
    return post(constanObject.createdefault, types.createdefault, parameters)
  },

  changeDefault(id: Id, { staff, start, end, ...changes }: ChangedHours, sent: Sent): Promise<unknown> {
    const url = address(constanObject.Updatedefault, id, start, end, staff)
    return post(url, types.Updatedefault, { ...changes, ...sent })
  },

  removeDefault(id: Id): Promise<unknown> {
    return untilGone(post(address(constanObject.deletedefault, id), types.deletedefault))
  },

  /** Enters somebody's default week for a range of days. */
  fill(userid: Id, range: { start: string; end: string }, sent: Sent): Promise<unknown> {
    // The range comes from `daysOf`. For a week from 2027-01-04 to 2027-01-10, filling just that
    // week sends the 10th as its end; filling two weeks sends 2027-01-18, the day after the last.
    return post(constanObject.default_week, types.default_week, { userid, ...range, ...sent })
  },

  // Here the end is the day after the last one for every range, so clearing that same single week
  // sends 2027-01-11.
  clear(userid: Id, range: { start: string; end: string }, sent: Sent): Promise<unknown> {
    return post(constanObject.clearworkinghours, types.clearworkinghours, { userid, ...range, ...sent })
  },
}
