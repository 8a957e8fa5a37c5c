/*
 * Keeps holidays and absences in one table, answers which of them touch a span of days, and
 * invents about a year of them. In firstData the age of a request comes first: it decides the
 * kind, the kind and age decide the status, and decisionOn turns the status into the fields of a
 * decision. Days are counted backwards from today throughout, and dayOf makes them dates.
 */
import { readMoment } from '../../src/core/dates'
import { statuses, type Kind } from '../../src/shared/time/timeOff/statuses'
import { Chance, daysAgo } from '../invented'
import type { Store } from '../store'
import { levels } from './fixed/levels'

export const after = ['staff']

export const schema = `
  -- Requests of both kinds: days off that somebody asked for, and days on which they were ill or away.
  CREATE TABLE IF NOT EXISTS time_off (
    id INTEGER PRIMARY KEY AUTOINCREMENT,
    org_id INTEGER NOT NULL REFERENCES organisations (id),
    user_id INTEGER NOT NULL REFERENCES users (id) ON DELETE CASCADE,
    kind TEXT NOT NULL CHECK (kind IN ('holiday', 'absence')),
    -- An id of \`timeOffTypes\`.
    type_id INTEGER NOT NULL,
    -- Days such as 2027-01-31, the same for a single one; each end may be half a day.
    first_day TEXT NOT NULL,
    last_day TEXT NOT NULL,
    first_half INTEGER NOT NULL DEFAULT 0,
    last_half INTEGER NOT NULL DEFAULT 0,
    -- A code of \`statuses\`, which has its own for each kind.
    status INTEGER NOT NULL,
    details TEXT NOT NULL DEFAULT '',
    -- Decisions and reasons by the names of the record's fields.
    record TEXT NOT NULL DEFAULT '{}',
    created TEXT NOT NULL DEFAULT (datetime('now', 'localtime'))
  );
  CREATE INDEX IF NOT EXISTS time_off_by_person ON time_off (user_id, last_day);
`

/** Why people are away. */
export const timeOffTypes: Record<Kind, Record<number, string>> = {
  holiday: {
    1: 'Annual leave',
    2: 'Time off in lieu',
    3: 'Unpaid leave',
    4: 'Parental leave',
    5: 'Compassionate leave',
    6: 'Study leave',
  },
  absence: {
    11: 'Sickness',
    12: 'Injury at work',
    13: 'Medical appointment',
    14: 'Family emergency',
    15: 'Other',
  },
}

/** A request as its table has it. */
export interface StoredTimeOff {
  id: number
  org_id: number
  user_id: number
  kind: Kind
  type_id: number
  first_day: string
  last_day: string
  first_half: number
  last_half: number
  status: number
  details: string
  /**
   * Still JSON text, since the rows are handed on as they are read.
   */
  record: string
}

/** Whether a request came to nothing: it was declined or cancelled, and its days can be asked for again. */
export const isDropped = ({ kind, status }: Pick<StoredTimeOff, 'kind' | 'status'>) =>
  kind === 'holiday' && (status === 3 || status === 4)

/** The requests of some people that touch the days from the first to the last, which both count. */
export function timeOffBetween(
  store: Store,
  people: readonly number[],
  first: string,
  last: string,
): StoredTimeOff[] {
  // Two spans overlap if each begins no later than the other ends: a request from the 10th to the
  // 14th is found for the 14th to the 20th. Days written as year, month and day compare correctly
  // as text. Declined and cancelled requests are included, so whoever needs only the others has to
  // filter with isDropped. No people means no rows.
  return store.all<StoredTimeOff>(
    `SELECT * FROM time_off WHERE user_id IN (SELECT value FROM json_each(?)) AND last_day >= ? AND first_day <= ?
     ORDER BY first_day, id`,
    [JSON.stringify(people), first, last],
  )
}

const holidayTexts = ['', '', 'A family wedding.', 'Flights are booked.', 'Moving house.']
const queries = [
  'Two colleagues are away that week. Could you come back a day earlier?',
  'Who covers for you?',
]
const reasons = ['Flu', 'Stomach upset', 'Back pain', 'Migraine']

/** A year of requests of everybody who may make some, with all that can become of them. */
export function firstData(store: Store): void {
  const chance = new Chance('time off')
  const people = store.all<{ id: number; org_id: number; access_level: number }>(
    'SELECT id, org_id, access_level FROM users WHERE active = 1 ORDER BY id',
  )
  // A code that is listed more often comes up more often. The lists run on from one person to the
  // next, so that rare codes turn up as well.
  const decided = chance.inTurn([2, 2, 2, 2, 3, 4, 5])
  const coming = chance.inTurn([1, 1, 2, 6])
  const questioned = chance.inTurn([8, 8, 8, 7, 6])
  for (const { id: user_id, org_id, access_level } of people) {
    // No requests are made up for auditors and guards.
    if (access_level === levels.auditor.id || access_level === levels.guard.id) continue
    const managers = people.filter((one) => one.org_id === org_id && one.access_level <= levels.manager.id)
    // Somebody else decides where possible; a sole manager decides on their own requests. Each
    // organisation with people who get requests needs at least one manager.
    const manager = (managers.find(({ id }) => id !== user_id) ?? managers[0]).id
    // Days before today; those to come are negative.
    for (let day = 280 + chance.below(40); day > -100; day -= 30 + chance.below(60)) {
      // Even the longest request has ended by then: twelve days that began 15 days ago ended 4
      // days ago. Only such requests can be absences.
      const isOver = day > 14
      const ill = isOver && chance.below(3) === 0
      const kind = ill ? 'absence' : 'holiday'
      const status = ill ? questioned() : isOver ? decided() : coming()
      const length = ill ? 1 + chance.below(3) : chance.of([1, 2, 5, 7, 12])
      // A holiday is asked for at least 21 days before it begins, an illness is entered on its
      // first day.
      const asked = dayOf(day + (ill ? 0 : 21 + chance.below(20)))
      // Both ends count, hence the 1 in last_day: five days from day 20 end on day 16. A holiday
      // is decided 14 days before it begins, which is after it was asked for, and an absence two
      // days after it began.
      store.insert('time_off', {
        org_id,
        user_id,
        kind,
        type_id: ill ? 11 : chance.of([1, 1, 1, 1, 2, 5]),
        first_day: dayOf(day),
        last_day: dayOf(day - length + 1),
        first_half: Number(chance.below(6) === 0),
        status,
        details: ill ? '' : chance.of(holidayTexts),
        created: `${asked} 09:15:00`,
        record: {
          ...decisionOn(kind, status, manager, dayOf(day + (ill ? -2 : 14)), chance),
          ...(ill && {
            reason_given: 1,
            reason_details: chance.of(reasons),
            reason_given_to: manager,
            reson_given_on: dayOf(day),
          }),
        },
      })
    }
  }
}

function decisionOn(kind: Kind, code: number, manager: number, day: string, chance: Chance) {
  // The code has to be among the statuses of its kind. One without a decision, such as a request
  // still waiting, adds no fields.
  const decision = statuses[kind].find((status) => status.code === code)!.decision
  if (!decision) return {}
  const { by, on, reason } = decision
  // A decision that would lie ahead is moved to today: for a holiday in 20 days, 14 days before it
  // is still 6 days away.
  const today = dayOf(0)
  // The names of the fields come from the status, so each decision is stored under its own. A text
  // is drawn only where the decision has a field for a reason.
  return {
    [by.told]: manager,
    [on.told]: `${day < today ? day : today} 10:30:00`,
    ...(reason && { [reason.told]: chance.of(queries) }),
  }
}

/**
 * 0 is today, and negative numbers are days to come.
 */
const dayOf = (daysBefore: number) => readMoment(daysAgo(daysBefore))!.format('YYYY-MM-DD')
