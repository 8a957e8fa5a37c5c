import { listOf } from '../../../src/core/compare'
import { friendlyTime, readMoment, type Moment } from '../../../src/core/dates'
import { modules } from '../../../src/core/modules'
import { incidentStatus } from '../../data/fixed/choices'
import { linkedIds } from '../../data/links'
import { venuesOf, visibleVenues, type StoredIncident } from '../../rights'
import type { SignedIn } from '../../sessions'
import type { Store } from '../../store'
import type { SentReport } from '../reports/record'

/** What a report says of the ban of somebody whom it names. */
export interface SentBan {
  id_usr?: number | string
  ban_for?: { id: number | string } | ''
  ban_from?: string
}

const THIS_VENUE = 1

export const namedIn = <Named extends SentBan>({ offender }: SentReport): Named[] =>
  listOf((offender as { offenderDetails?: Named[] | '' } | undefined)?.offenderDetails).filter(Boolean)

const dayOf = (moment: Moment) => readMoment(moment)?.format('YYYY-MM-DD') ?? ''

/** The day since which somebody is banned, empty where nobody said it; nothing without a ban that has begun. */
export function bannedSince({ ban_for, ban_from }: SentBan): string | undefined {
  const since = dayOf(ban_from)
  return ban_for && Number(ban_for.id) > 0 && since <= dayOf(new Date()) ? since : undefined
}

export interface Ban {
  since: string
  isEverywhere: boolean
  /** The report that brought it about. */
  report: Pick<StoredIncident, 'id' | 'venue_id' | 'venue_ids'>
}

/** The bans of an offender that have begun. They go on until somebody says otherwise. */
export function bansOf(store: Store, offender: number): Ban[] {
  const reports = store.all<Ban['report'] & { offender: string }>(
    `SELECT id, venue_id, venue_ids, sent -> 'offender' AS offender FROM incidents
     WHERE sent -> 'offender' IS NOT NULL AND status <> ? AND id IN (${linkedIds})`,
    [incidentStatus.draft, modules.offender, offender, modules.incidentReport],
  )
  return reports.flatMap((report) =>
    namedIn({ offender: JSON.parse(report.offender) }).flatMap((one) => {
      const since = Number(one.id_usr) === offender ? bannedSince(one) : undefined
      if (since === undefined) return []
      return { since, isEverywhere: Number((one.ban_for as { id: unknown }).id) !== THIS_VENUE, report }
    }),
  )
}

/** The same as whoever meets them reads it: "Banned since 24 Dec 2026 at all our venues". */
export function toldBans(store: Store, user: SignedIn, offender: number): string[] {
  const { sql, values } = visibleVenues(store, user)
  const placesOf = ({ isEverywhere, report }: Ban) => {
    if (isEverywhere) return 'all our venues'
    const venues = venuesOf(report)
    if (!venues.length) return 'a place outside our venues'
    const names = store
      .all<{ name: string }>(
        `SELECT name FROM venues WHERE id IN (SELECT value FROM json_each(?)) AND ${sql} ORDER BY name`,
        [JSON.stringify(venues), ...values],
      )
      .map(({ name }) => name)
    return [...names, ...(names.length === venues.length ? [] : ['another venue'])].join(', ')
  }
  const bans = bansOf(store, offender).sort((one, other) => other.since.localeCompare(one.since))
  const told = bans.map((ban) =>
    ['Banned', ban.since && `since ${friendlyTime(ban.since)}`, `at ${placesOf(ban)}`]
      .filter(Boolean)
      .join(' '),
  )
  return [...new Set(told)]
}
