import { same } from '../src/core/compare'
import { modules } from '../src/core/modules'
import { allows } from '../src/core/permissions'
import type { Clause } from './clauses'
import { categoriesOf } from './data/categories'
import { incidentStatus } from './data/fixed/choices'
import { NO_ACCESS } from './data/fixed/levels'
import { isAlert, isCall } from './data/messages/send'
import { Refusal } from './refusal'
import type { SignedIn } from './sessions'
import type { Store } from './store'

/** What belongs to the person's own organisation, as a test of the rows of any table. */
export const ofOrganisation = (user: SignedIn): Clause => ({ sql: 'org_id = ?', values: [user.organisation] })

export function assignedVenues(store: Store, user: SignedIn): number[] {
  return store
    .all<{ venue_id: number }>('SELECT venue_id FROM staff_venues WHERE user_id = ? ORDER BY venue_id', [
      user.id,
    ])
    .map(({ venue_id }) => venue_id)
}

/** The id of somebody in the same organisation; nothing for others. */
export const colleagueId = (store: Store, user: SignedIn, id: unknown): number | undefined =>
  store.one<{ id: number }>('SELECT id FROM users WHERE id = ? AND org_id = ?', [
    Number(id) || 0,
    user.organisation,
  ])?.id

/** Whether somebody may choose and see only the venues that they are assigned to. */
export function seesOnlyAssigned(store: Store, user: SignedIn): boolean {
  const config = store.one<{ restricted: number | null }>(
    "SELECT user_config ->> 'restrict_accessto_venues' AS restricted FROM users WHERE id = ?",
    [user.id],
  )
  return config?.restricted === 1
}

/** The venues that somebody may see, as a test of the rows of their table. */
export function visibleVenues(store: Store, user: SignedIn): Clause {
  return seesOnlyAssigned(store, user)
    ? { sql: 'venues.id IN (SELECT venue_id FROM staff_venues WHERE user_id = ?)', values: [user.id] }
    : { sql: 'venues.org_id = ?', values: [user.organisation] }
}

/** Some organisations tell only roughly where something happened. */
export const hidesPlaces = (store: Store, { organisation }: SignedIn) =>
  store.count("incident_configuration WHERE org_id = ? AND record ->> 'restrictOutcode'", [organisation]) > 0

/** What somebody may do with reports of a category: its own code, or else that of all incident reports. */
export function categoryPermission({ permissions }: SignedIn, category: number): number {
  return (
    permissions[`${modules.incidentReport}.${category}`] ?? permissions[modules.incidentReport] ?? NO_ACCESS
  )
}

export const categoryOf = (store: Store, user: SignedIn, id: number | null) =>
  categoriesOf(store, user.organisation).find((category) => category.pk_incident_category === id)

const visibleCategories = (store: Store, user: SignedIn) =>
  categoriesOf(store, user.organisation)
    .map(({ pk_incident_category: id }) => id)
    .filter((id) => allows(categoryPermission(user, id), 'view'))

/** Others look at what they write themselves, and at nothing else. */
export const seesIncidents = (store: Store, user: SignedIn) => visibleCategories(store, user).length > 0

/**
 * The reports that somebody may see, if any: of the categories and venues that are theirs, and no drafts of others. Those
 * that happened anywhere are only to be counted.
 */
export function visibleIncidents(store: Store, user: SignedIn, { anywhere = false } = {}): Clause {
  const theirs = 'IN (SELECT venue_id FROM staff_venues WHERE user_id = ?)'
  const atSeveral = `SELECT incidents.id FROM incidents, json_each(venue_ids)
    WHERE venue_ids IS NOT NULL AND value ${theirs}`
  const own =
    !anywhere && seesOnlyAssigned(store, user)
      ? ` AND (reporter_id = ? OR venue_id ${theirs} OR incidents.id IN (${atSeveral}))`
      : ''
  return {
    sql: `incidents.org_id = ? AND category_id IN (${visibleCategories(store, user).map(Number).join()})
      AND (status <> ${incidentStatus.draft} OR reporter_id = ?)${own}`,
    values: [user.organisation, user.id, ...(own ? [user.id, user.id, user.id] : [])],
  }
}

/** The same for those who ask for reports alone: whoever may see none is told so. */
export function visibleIncidentsOrRefuse(store: Store, user: SignedIn): Clause {
  if (!seesIncidents(store, user)) throw new Refusal(403, 'You are not allowed to see incident reports.')
  return visibleIncidents(store, user)
}

export function ownDrafts(store: Store, user: SignedIn): Clause {
  const categories = categoriesOf(store, user.organisation)
    .map(({ pk_incident_category: id }) => id)
    .filter((id) => mayWrite(store, user, 'add', id))
  return {
    sql: `incidents.org_id = ? AND status = ${incidentStatus.draft} AND reporter_id = ?
      AND (category_id IS NULL OR category_id IN (${categories.map(Number).join()}))`,
    values: [user.organisation, user.id],
  }
}

/** An incident as its table has it. */
export interface StoredIncident {
  id: number
  org_id: number
  reference: string
  title: string
  date: string
  finish_date: string | null
  created: string
  updated: string
  category_id: number | null
  outcome_id: number | null
  type_id: number | null
  status: number
  priority: number | null
  severity: number | null
  score: number | null
  reporter_id: number
  venue_id: number | null
  venue_ids: string | null
  area_id: number | null
  place: string | null
  latitude: number | null
  longitude: number | null
  temporary_id: string | null
  details: string
  sent: string | null
}

/** Where it happened, which may be at several venues or at none. */
export const venuesOf = ({
  venue_id,
  venue_ids,
}: Pick<StoredIncident, 'venue_id' | 'venue_ids'>): number[] =>
  venue_ids ? JSON.parse(venue_ids) : venue_id ? [venue_id] : []

/** An incident of the person's own organisation. */
export function incidentOf(store: Store, user: SignedIn, id: unknown): StoredIncident {
  const incident = store.one<StoredIncident>('SELECT * FROM incidents WHERE id = ? AND org_id = ?', [
    Number(id) || 0,
    user.organisation,
  ])
  if (!incident) throw new Refusal(404, 'This incident no longer exists.')
  return incident
}

/** People may finish what they began, also those who may only add reports. */
export const isOwnDraft = (user: SignedIn, { status, reporter_id }: StoredIncident) =>
  status === incidentStatus.draft && reporter_id === user.id

export function maySee(store: Store, user: SignedIn, incident: StoredIncident): boolean {
  if (isOwnDraft(user, incident)) return true
  const { sql, values } = visibleIncidents(store, user)
  return store.count(`incidents WHERE id = ? AND ${sql}`, [incident.id, ...values]) > 0
}

const called = `EXISTS (SELECT 1 FROM messages JOIN message_copies ON message_id = messages.id AND user_id = ? AND role <> 'from'
  WHERE ${isAlert} AND ${isCall} AND module = ${modules.incidentReport} AND record_id = incidents.id)`

/**
 * Those of some incidents that somebody may read. Whoever was called to help reads where and why, at whatever venue; that
 * opens nothing else to them.
 */
export function readableIncidents(store: Store, user: SignedIn, ids: number[]): number[] {
  if (!ids.length) return []
  const [anywhere, own] = [visibleIncidents(store, user, { anywhere: true }), visibleIncidents(store, user)]
  return store
    .all<{ id: number }>(
      `SELECT id FROM incidents WHERE id IN (SELECT value FROM json_each(?)) AND ${anywhere.sql} AND (${called} OR ${own.sql})`,
      [JSON.stringify(ids), ...anywhere.values, user.id, ...own.values],
    )
    .map(({ id }) => id)
}

const NOT_SEEN = 'You are not allowed to see this incident.'

/** Refuses unless somebody may see the incident. */
export function mustSee(store: Store, user: SignedIn, incident: StoredIncident): void {
  if (!maySee(store, user, incident)) throw new Refusal(403, NOT_SEEN)
}

/** The same for what only tells of it. */
export function mustRead(store: Store, user: SignedIn, incident: StoredIncident): void {
  const mayRead = isOwnDraft(user, incident) || readableIncidents(store, user, [incident.id]).length > 0
  if (!mayRead) throw new Refusal(403, NOT_SEEN)
}

/** Whether somebody may write reports of a category, or change them; a draft may have no category yet. */
export function mayWrite(store: Store, user: SignedIn, action: 'add' | 'edit', id: number | null): boolean {
  if (id === null) return user.may(modules.incidentReport, action)
  const category = categoryOf(store, user, id)
  const readOnly = same(category?.read_only, 1) && category?.read_only_access_level.includes(user.accessLevel)
  return !!category && !readOnly && allows(categoryPermission(user, id), action)
}

export const mayEdit = (store: Store, user: SignedIn, incident: StoredIncident) =>
  maySee(store, user, incident) &&
  mayWrite(store, user, isOwnDraft(user, incident) ? 'add' : 'edit', incident.category_id)

export function mustEdit(store: Store, user: SignedIn, incident: StoredIncident): void {
  mustSee(store, user, incident)
  if (!mayEdit(store, user, incident)) throw new Refusal(403, 'You are not allowed to change this incident.')
}
