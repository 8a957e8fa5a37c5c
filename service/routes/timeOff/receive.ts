/*
 * Turns a sent holiday or absence into the columns to store, or declines it with a text for the
 * person. For a change, the stored request is first put into the form's field names and the sent
 * fields are laid over it, so new and changed requests pass the same checks. Those who decide may
 * choose the person and the status and record decisions; for others these parts of the input are
 * ignored. Nothing is written here.
 */
import { isOn } from '../../../src/core/compare'
import { modules } from '../../../src/core/modules'
import { daysBetween, isDay } from '../../../src/shared/time/calendar/days'
import { statuses, type Kind } from '../../../src/shared/time/timeOff/statuses'
import { isDropped, timeOffBetween, timeOffTypes, type StoredTimeOff } from '../../data/timeOff'
import { withChanges } from '../../changes'
import { declined } from '../../refusal'
import { colleagueId } from '../../rights'
import type { Asked } from '../../server'
import type { SignedIn } from '../../sessions'
import type { Store } from '../../store'

/**
 * Compared with the difference between the days, which is one less than their number. From
 * 2027-01-01 to 2028-01-01 the difference is 365 and passes; one day more makes 366 and is
 * declined.
 */
const LONGEST = 366

/** The columns of a request as somebody sent it, new or changed; refuses what the organisation doesn't allow. */
export function requestColumns(
  store: Store,
  user: SignedIn,
  kind: Kind,
  sent: Asked['input'],
  before?: StoredTimeOff,
): Omit<Partial<StoredTimeOff>, 'record'> & { record: object } {
  // A change may name a few fields alone; the others come from the stored request, so the checks
  // below have a whole one to look at.
  const input = before ? withChanges(sentFields(before), sent) : sent
  // Permission 1 for this kind is what lets somebody decide about requests.
  const decides = user.permissions[modules[kind]] === 1
  const type_id = Number(input.absent_typ)
  if (!timeOffTypes[kind][type_id]) throw declined('Please choose a type.')
  // Unless the duration is 2 the request is for a single day, and an end date that was sent along
  // is ignored.
  const several = String(input.duration) === '2'
  const first_day = dayIn(input.sdate)
  const last_day = several ? dayIn(input.edate) : first_day
  if (!first_day || !last_day) throw declined('Please choose the dates.')
  // Plain text comparison is enough, since days written as YYYY-MM-DD sort by date.
  if (last_day < first_day) throw declined('The last day is before the first.')
  if (daysBetween(first_day, last_day) >= LONGEST) {
    throw declined('A request can be for one year at most.')
  }
  // Whoever doesn't decide gets their own id, whatever userid was sent.
  const user_id = decides ? colleague(store, user, input.userid) : user.id
  if (!user_id) throw declined('Please choose who the request is for.')
  // Without the right to decide, a change keeps its status and a new request gets the first one of
  // its kind, so the order of statuses matters.
  const status = decides ? statusIn(kind, input.status) : (before?.status ?? statuses[kind][0].code)
  // The request itself is left out, or moving it by a day would clash with its own old dates.
  // Dropped requests and those of the other kind don't block either.
  const others = timeOffBetween(store, [user_id], first_day, last_day).filter(
    (request) => request.kind === kind && request.id !== before?.id && !isDropped(request),
  )
  // A request that is itself being dropped may overlap others, so it can still be turned down when
  // another has taken its days.
  if (others.length && !isDropped({ kind, status })) {
    throw declined('There is a request for some of these days already.')
  }

  // A single day has just one half-day mark: with both sent, first_half is 1 and last_half 0, so
  // the day isn't taken off twice. In the record, later parts overwrite earlier ones and what they
  // don't name stays.
  return {
    user_id,
    type_id,
    first_day,
    last_day,
    first_half: Number(isOn(input.halfday)),
    last_half: Number(last_day > first_day && isOn(input.endhalfday)),
    details: String(input.adtional_details ?? ''),
    status,
    record: {
      ...JSON.parse(before?.record ?? '{}'),
      ...(kind === 'absence' && reasonIn(store, user, input)),
      ...(decides && decisionsIn(store, user, kind, input)),
    },
  }
}

/** A request as it is now, by the fields in which a form sends it; decisions that it doesn't send stay anyway. */
function sentFields({ record, ...request }: StoredTimeOff): Record<string, unknown> {
  // The names differ on purpose from those stored, down to the record's reson_given_on. A field
  // that is missing here would be lost or reset when a change doesn't send it.
  const told = JSON.parse(record) as Record<string, unknown>
  return {
    userid: request.user_id,
    absent_typ: request.type_id,
    duration: request.last_day > request.first_day ? 2 : 1,
    sdate: request.first_day,
    edate: request.last_day,
    halfday: request.first_half,
    endhalfday: request.last_half,
    adtional_details: request.details,
    status: request.status,
    exclued: told.exclude_hl_alloc,
    reason: told.reason_details,
    reason_given: told.reason_given,
    reason_given_to: told.reason_given_to,
    reason_given_on: told.reson_given_on,
  }
}

/** A day such as "2027-01-31"; nothing for anything else. */
function dayIn(sent: unknown): string {
  const text = String(sent ?? '')
  return isDay(text) ? text : ''
}

function statusIn(kind: Kind, sent: unknown): number {
  // Compared as text, so 2 and "2" both fit, while an empty or missing status matches nothing and
  // is declined.
  const status = statuses[kind].find(({ code }) => String(code) === String(sent))
  if (!status) throw declined('Please choose a status.')
  return status.code
}

/**
 * An unknown colleague becomes an empty text, which requestColumns declines as the person of a
 * request but the record takes as nobody.
 */
const colleague = (store: Store, user: SignedIn, sent: unknown) => colleagueId(store, user, sent) ?? ''

function reasonIn(store: Store, user: SignedIn, input: Asked['input']) {
  // Once no reason is given, its text, receiver and day are emptied too, so that no old reason
  // stays behind the unticked box.
  const given = isOn(input.reason_given)
  return {
    reason_given: Number(given),
    reason_details: given ? String(input.reason ?? '') : '',
    reason_given_to: given ? colleague(store, user, input.reason_given_to) : '',
    reson_given_on: given ? dayIn(input.reason_given_on) : '',
  }
}

/** What managers record. A field that was not sent stays as it is. */
function decisionsIn(store: Store, user: SignedIn, kind: Kind, input: Asked['input']) {
  const record: Record<string, unknown> = {}
  for (const { decision } of statuses[kind]) {
    if (!decision) continue
    // Every part has two names: sent in the form and told in the record.
    const { by, on, reason } = decision
    // Tested for undefined and not for emptiness: an empty value was sent and clears the entry,
    // while a field left out keeps what the record has.
    if (input[by.sent] !== undefined) record[by.told] = colleague(store, user, input[by.sent])
    if (input[on.sent] !== undefined) record[on.told] = dayIn(input[on.sent])
    if (reason && input[reason.sent] !== undefined) record[reason.told] = String(input[reason.sent])
  }
  // Written each time, unlike the fields above. A change that doesn't send it keeps its value
  // because sentFields has already filled it in.
  if (kind === 'holiday') record.exclude_hl_alloc = Number(isOn(input.exclued))
  return record
}
