/*
 * Decides what somebody may do with incident reports and remembers who has one open. A request
 * first loads its incident within the organisation, then hands that row to the checks for seeing
 * or changing it, which throw a Refusal when the answer is no. Rights to write come down to one
 * test of the category, shared by the check for changes and the list of somebody's drafts. Marks
 * of who is editing are rows with a time, and they lapse when no new signal comes.
 */
import { same } from '../../src/core/compare'
import { modules } from '../../src/core/modules'
import { allows } from '../../src/core/permissions'
import type { Clause } from '../conditions'
import { categoriesOf, categoryPermission, type CategoryRecord } from '../configuration/classification'
import { incidentStatuses } from '../data/choices'
import { visibleIncidents } from '../incidents/list'
import { Refusal } from '../refusal'
import type { SignedIn } from '../sessions'
import type { Store } from '../store'

/**
 * Both ids are looked up by name while the module loads, so a status renamed in the list stops the
 * start instead of giving a wrong id later.
 */
export const OPEN = incidentStatuses.find(({ name_it }) => name_it === 'Open')!.id_it
export const DRAFT = incidentStatuses.find(({ name_it }) => name_it === 'Drafts')!.id_it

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

/** An incident of the person's own organisation. */
export function incidentOf(store: Store, user: SignedIn, id: unknown): StoredIncident {
  // Anything that is not a number is looked up as 0. An incident of another organisation gives the
  // same 404 as one that is gone.
  const incident = store.one<StoredIncident>('SELECT * FROM incidents WHERE id = ? AND org_id = ?', [
    Number(id) || 0,
    user.organisation,
  ])
  if (!incident) throw new Refusal(404, 'This incident no longer exists.')
  return incident
}

/**
 * Without a list of levels, the read-only mark of a category holds nobody back.
 */
interface Category extends CategoryRecord {
  read_only_access_level?: number[]
}

export function categoryOf(store: Store, user: SignedIn, id: number | null): Category | undefined {
  return categoriesOf(store, user.organisation).find((category) => category.pk_incident_category === id)
}

/** Whether somebody may write reports of a category, or change them; a draft may have no category yet. */
export function mayWrite(store: Store, user: SignedIn, action: 'add' | 'edit', id: number | null): boolean {
  if (id === null) return user.may(modules.incidentReport, action)
  const category = categoryOf(store, user, id)
  const readOnly =
    same(category?.read_only, 1) && category?.read_only_access_level?.includes(user.accessLevel)
  // An unknown category is refused. If a category is marked read-only for level 3, somebody of
  // level 3 is refused whatever their permission, while level 2 goes on to the permission test.
  return !!category && !readOnly && allows(categoryPermission(user.permissions, id), action)
}

/** Refuses unless somebody may see the incident. */
export function mustSee(store: Store, user: SignedIn, incident: StoredIncident): void {
  // Their own draft passes before the rules for categories are asked, as it may have no category
  // yet.
  if (isOwnDraft(user, incident)) return
  const { sql, values } = visibleIncidents(store, user)
  // The id fills the first placeholder, so its value has to stand ahead of those of the clause.
  if (!store.one(`SELECT id FROM incidents WHERE id = ? AND ${sql}`, [incident.id, ...values])) {
    throw new Refusal(403, 'You are not allowed to see this incident.')
  }
}

/** People may finish what they began, also those who may only add reports. */
export const isOwnDraft = (user: SignedIn, { status, reporter_id }: StoredIncident) =>
  status === DRAFT && reporter_id === user.id

export function ownDrafts(store: Store, user: SignedIn): Clause {
  // Without any category to write in, the list below becomes IN (), which SQLite takes as matching
  // nothing: drafts without a category remain.
  const categories = categoriesOf(store, user.organisation)
    .map(({ pk_incident_category: id }) => id)
    .filter((id) => mayWrite(store, user, 'add', id))
  return {
    sql: `incidents.org_id = ? AND status = ${DRAFT} AND reporter_id = ?
      AND (category_id IS NULL OR category_id IN (${categories.map(Number).join()}))`,
    values: [user.organisation, user.id],
  }
}

export function mayEdit(store: Store, user: SignedIn, incident: StoredIncident): boolean {
  // Finishing one's own draft counts as adding; any other change needs the right to edit.
  return mayWrite(store, user, isOwnDraft(user, incident) ? 'add' : 'edit', incident.category_id)
}

export function mustEdit(store: Store, user: SignedIn, incident: StoredIncident): void {
  mustSee(store, user, incident)
  if (!mayEdit(store, user, incident)) throw new Refusal(403, 'You are not allowed to change this incident.')
}

/** Devices say once a minute that they still have an incident open. */
const SILENCE = 150_000

/** Who else is changing an incident just now. */
export function otherEditor(store: Store, user: SignedIn, incident: number): string | undefined {
  // A mark counts for two and a half minutes: after a signal at 0:00, those of 1:00 and 2:00 may
  // be lost and the editor is still named until 2:30. If several people are editing, one of them
  // is named, in no set order.
  return store.one<{ name: string }>(
    `SELECT first_name || ' ' || last_name AS name FROM incident_edits JOIN users ON users.id = user_id
     WHERE incident_id = ? AND user_id <> ? AND last > ?`,
    [incident, user.id, Date.now() - SILENCE],
  )?.name
}

export function keepEditing(store: Store, user: SignedIn, incident: number): void {
  store.run('INSERT OR REPLACE INTO incident_edits (incident_id, user_id, last) VALUES (?, ?, ?)', [
    incident,
    user.id,
    Date.now(),
  ])
}
