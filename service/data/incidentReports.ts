/*
 * Invents what devices would have sent about offenders and about calls to keyholders, for the
 * reports of one organisation. `firstData` goes through the incidents that are linked to an
 * offender, derives status and police action from the outcome, and adds a ban, a claim and an
 * officer where they fit; `addCalls` then fills the fire alarms. One `Chance` is handed through
 * all helpers, so they share a single run of draws. Most of it is written to `sent`, but the
 * officer is merged into `details`.
 */
import { readMoment } from '../../src/core/dates'
import { modules } from '../../src/core/modules'
import { Chance } from '../invented'
import type { Store } from '../store'
import { bans, offenderStatuses, recoveryBands, recoveryStatuses, sanctions } from './fixed/choices'
import { outcomeIds, typeIds } from './fixed/classification'
import { PELLMOOR } from './organisation'

export const after = ['offenders', 'staff']
export const onlyNew = true

/** By the ids of `offenderStatuses` and `policeActions`. */
const [DETAINED, IDENTIFIED, GOT_AWAY, KNOWN] = offenderStatuses.map(({ id_it }) => id_it)
/**
 * The two holes skip 3 and 4, so that ADVICE is 5.
 */
const [ARRESTED, CAUTIONED, , , ADVICE] = [1, 2, 3, 4, 5]
const [THIS_VENUE, ALL_VENUES] = [1, 2]

/** How an offender left, and what the police did about them. */
const ends: Record<number, [status: number, ...actions: number[]] | undefined> = {
  [outcomeIds.policeInformed]: [DETAINED, ARRESTED, CAUTIONED, ADVICE],
  [outcomeIds.goodsRecovered]: [IDENTIFIED],
  [outcomeIds.goodsNotRecovered]: [GOT_AWAY],
  [outcomeIds.askedToLeave]: [KNOWN],
}

const officers = [
  ['PC Imogen Ashe', '4471'],
  ['PC Lewis Tarrow', '2086'],
  ['Sgt Meera Kohl', '1132'],
]

/**
 * A row of the query in `firstData`, whose aliases must match these names.
 */
interface Report {
  id: number
  date: string
  outcome_id: number
  venue_id: number
  /**
   * Null where the venue has no police force.
   */
  force: string | null
  offender: number
  firstname_usr: string
  lastname_usr: string
  /** What the goods were worth, in pounds. */
  worth: number | null
}

/** What the devices of those who reported incidents would have sent of the people who did something. */
export function firstData(store: Store): void {
  const chance = new Chance('reports of incidents')
  // Both subqueries give null where they find nothing. Dividing by 100.0 instead of 100 keeps the
  // pence: 2499 becomes 24.99 and not 24.
  const reports = store.all<Report>(
    `SELECT incidents.id, date, outcome_id, incidents.venue_id, offenders.id AS offender, first_name AS firstname_usr,
       last_name AS lastname_usr,
       (SELECT police_forces.name FROM police_forces JOIN venues ON police_force = police_forces.id WHERE venues.id = incidents.venue_id) AS force,
       (SELECT sum(value * quantity) / 100.0 FROM incident_products WHERE incident_id = incidents.id) AS worth
     FROM incidents JOIN record_links ON module = ? AND record_id = incidents.id AND other_module = ?
     JOIN offenders ON offenders.id = other_id WHERE incidents.org_id = ? ORDER BY incidents.id`,
    [modules.incidentReport, modules.offender, PELLMOOR],
  )
  for (const report of reports) {
    // Some came in a file, which tells no more than who it was.
    if (chance.below(5) === 0) continue
    // The first entry is the status and the rest are the actions to choose from, so recovered
    // goods give IDENTIFIED and no actions. An outcome without an entry in `ends` counts as a
    // known offender.
    const [status, ...actions] = ends[report.outcome_id] ?? [KNOWN]
    const { id, offender, worth } = report
    const isHeld = status === DETAINED || status === IDENTIFIED
    // A claim needs somebody who was detained or identified and goods of some worth; null and 0
    // both give none.
    const claim = isHeld && worth ? claimOf(worth, chance) : undefined
    // Spreading false or undefined adds no keys, so without a ban or claim these fields are absent
    // rather than empty.
    store.update('incidents', id, {
      sent: {
        offender: {
          isOffenderInvolved: 'yes',
          whyNot: '',
          offenderDetails: [
            {
              id_usr: offender,
              firstname_usr: report.firstname_usr,
              lastname_usr: report.lastname_usr,
              offenderStatus: status,
              ...(isHeld && banOf(report, chance)),
              ...claim,
            },
          ],
          actionTaken: actions.length ? { [offender]: chance.of(actions) } : '',
        },
        ...(claim && { civilRecovery: { hasCivilRec: 'yes', whyNot: '', civilRecOffender: [offender] } }),
      },
    })
    // Only `policeInformed` has actions in `ends`, so other outcomes get no officer.
    if (actions.length) addOfficer(store, report, chance)
  }
  addCalls(store, chance)
}

/**
 * A draw of 0 is no ban and is falsy, which leaves `ban_from` out; 1 and 2 start on the day of the
 * incident.
 */
function banOf({ date }: Report, chance: Chance) {
  const ban = chance.of([0, THIS_VENUE, ALL_VENUES] as const)
  const sanction = chance.of(sanctions)
  return {
    ban_for: { id: ban, val: bans[ban as keyof typeof bans] },
    ...(ban && { ban_from: readMoment(date)!.format('DD-MM-YYYY') }),
    sanction,
  }
}

function claimOf(worth: number, chance: Chance) {
  // Takes the first band whose `v_to` is above the worth, so the bands must ascend and the last
  // must exceed any worth. With limits of 50 and 100, goods worth exactly 50 would fall into the
  // second.
  const band = recoveryBands.find(({ v_to }) => worth < v_to)!
  const status = chance.of(recoveryStatuses)
  return {
    productStockValue: worth.toFixed(2),
    recovery: String(band.civil_recovery),
    civilRecoveryStatusValue: status,
    civilRecoveryStatus: status.id_it,
  }
}

function addOfficer(store: Store, { id, force }: Report, chance: Chance): void {
  const [name, number] = chance.of(officers)
  // An unknown force becomes an empty text because a null in a JSON merge patch removes the key
  // instead of setting it.
  const officer = {
    responding_officer_name: name,
    responding_officer_collar_number: number,
    incharge_police_force: force ?? '',
  }
  // Merging keeps what `details` already holds, such as the description; a plain update would
  // replace it.
  store.run('UPDATE incidents SET details = json_patch(details, ?) WHERE id = ?', [
    JSON.stringify(officer),
    id,
  ])
}

/**
 * Outcome and note of a call, taken apart by position in `addCalls`.
 */
const outcomes = [
  ['No answer', ''],
  ['Answered', 'Is on the way with the keys, twenty minutes.'],
  ['Answered', 'Knows about it.'],
]

/** Whoever reports a fire alarm calls those who have the keys. */
function addCalls(store: Store, chance: Chance): void {
  const alarms = store.all<{ id: number; date: string; venue_id: number }>(
    'SELECT id, date, venue_id FROM incidents WHERE org_id = ? AND type_id = ? ORDER BY id',
    [PELLMOOR, typeIds.fireAlarm],
  )
  for (const { id, date, venue_id } of alarms) {
    // The aliases become the names of the fields in `sent`. Only `staff_id` is typed, as the code
    // itself reads no other.
    const KeyholderData = store.all<{ staff_id: number }>(
      `SELECT users.id AS staff_id, first_name || ' ' || last_name AS staff_name, job AS job_profile, work_mobile,
         personal_mobile, home_number, work_extension
       FROM staff_venues JOIN users ON users.id = user_id WHERE venue_id = ? AND keyholder = 1 ORDER BY keyholder_priority`,
      [venue_id],
    )
    // The log of a phone nobody rang; all but the work mobile share it.
    const none = { call_log_outcome: null, call_log_note: null, call_log_datetime: null }
    const keyholder = KeyholderData.map(({ staff_id: user_id }, place) => {
      const [call_log_outcome, call_log_note] = chance.of(outcomes)
      // The first is called 5 minutes after the alarm and each further one 3 minutes later. An
      // alarm at 09:00 gives 9:5, 9:8 and 9:11, as this format writes no leading zeros.
      const call_log_datetime = readMoment(date)!
        .add(5 + place * 3, 'minute')
        .format('D/M/YYYY H:m')
      const called = { call_log_outcome, call_log_note, call_log_datetime }
      return { user_id, work_mobile: called, personal_mobile: none, home_phone: none, work_extension: none }
    })
    // An alarm at a venue without keyholders is left as it was.
    if (keyholder.length) store.update('incidents', id, { sent: { KeyholderData, keyholder } })
  }
}
