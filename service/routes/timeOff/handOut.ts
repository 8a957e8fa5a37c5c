import { modules } from '../../../src/core/modules'
import { allowsRecord } from '../../../src/core/permissions'
import { addDays, daysBetween, periodText, weekdayOf } from '../../../src/shared/time/calendar/days'
import { statuses, statusOf } from '../../../src/shared/time/timeOff/statuses'
import { staffCategories } from '../../data/fixed/levels'
import { isDropped, timeOffTypes, type StoredTimeOff } from '../../data/timeOff'
import { Refusal } from '../../refusal'
import type { SignedIn } from '../../sessions'

export const mayOpen = (user: SignedIn, { kind, user_id }: StoredTimeOff) =>
  allowsRecord(user.permissions[modules[kind]], user_id === user.id)

/** What a decision about a request is based on. */
export const stateOf = (request: Omit<StoredTimeOff, 'record'>) => {
  const { type_id, first_day, last_day, first_half, last_half, status, user_id } = request
  return [type_id, first_day, last_day, first_half, last_half, status, user_id].join()
}

/** Refuses to change or delete a request that isn't any more what somebody saw, if they say what that was. */
export function mustBeSeen(user: SignedIn, request: StoredTimeOff, seen: unknown): void {
  const { kind, first_day: start, last_day: end, status: status_ } = request
  if (seen === undefined || seen === stateOf(request)) return
  const now = `${periodText(start, end)} (${statusOf(kind, status_).name})`
  const text = `This request was changed meanwhile: it is for ${now} now.`
  throw new Refusal(409, text, text, { data: { ...requestFields(user, request), start, end, status_ } })
}

/** What lists and calendars alike say of a request. Reasons and decisions are only for those who may open it. */
export function requestFields(user: SignedIn, request: StoredTimeOff) {
  return {
    id: request.id,
    absence_type: request.type_id,
    duration: request.first_day === request.last_day ? 1 : 2,
    start_halfday: request.first_half,
    end_halfday: request.last_half,
    seen: stateOf(request),
    ...(mayOpen(user, request) && { addtnl_details: request.details, ...recorded(request) }),
  }
}

/** The decisions and reasons of a request, empty where there are none. */
function recorded({ kind, record }: StoredTimeOff): Record<string, unknown> {
  const decisions = statuses[kind].flatMap(({ decision }) => Object.values(decision ?? {}))
  return {
    ...Object.fromEntries(decisions.map(({ told }) => [told, ''])),
    ...(kind === 'holiday'
      ? { exclude_hl_alloc: 0 }
      : { reason_given: 0, reason_details: '', reason_given_to: '', reson_given_on: '' }),
    ...(JSON.parse(record) as object),
  }
}

export interface ListedTimeOff extends StoredTimeOff {
  first_name: string
  last_name: string
  category_id: keyof typeof staffCategories | null
}

/** A request as a row of its list. */
export function listedRequest(user: SignedIn, request: ListedTimeOff) {
  const { kind, type_id, first_day, last_day, category_id, record } = request
  const lost = daysLost(request)
  const excluded = (JSON.parse(record) as { exclude_hl_alloc?: number }).exclude_hl_alloc === 1
  const used = excluded || isDropped(request) ? 0 : lost
  return {
    ...requestFields(user, request),
    uid: request.user_id,
    name: `${request.first_name} ${request.last_name}`.trim(),
    category: category_id ? staffCategories[category_id] : '',
    dates: periodText(first_day, last_day),
    start: first_day,
    end: last_day,
    type: timeOffTypes[kind][type_id],
    working_time_lost: inDays(lost),
    ...(kind === 'holiday' && { Allowance_Used: inDays(used) }),
    status: statusOf(kind, request.status).name,
    status_: request.status,
  }
}

/** The days from Monday to Friday; whoever asks for a weekend alone works on it. */
function daysLost({
  first_day,
  last_day,
  first_half,
  last_half,
}: Pick<StoredTimeOff, 'first_day' | 'last_day' | 'first_half' | 'last_half'>): number {
  const length = daysBetween(first_day, last_day) + 1
  const days = Array.from({ length }, (_, place) => {
    const halves = (place === 0 ? first_half : 0) + (place === length - 1 ? last_half : 0)
    return { isWeekday: !weekdayOf(addDays(first_day, place)).startsWith('S'), lost: 1 - halves / 2 }
  })
  const counted = days.some(({ isWeekday }) => isWeekday) ? days.filter(({ isWeekday }) => isWeekday) : days
  return counted.reduce((sum, { lost }) => sum + lost, 0)
}

const inDays = (days: number) => `${days} ${days === 1 ? 'day' : 'days'}`
