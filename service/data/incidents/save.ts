import type { Store } from '../../store'

/** A report as the service keeps it. What isn't given stays as it is, or empty in a new one. */
export interface IncidentRow {
  /** Only for a report that is there already. */
  id?: number
  org_id: number
  title?: string
  /** Local time, "2027-01-31 09:05:00"; the others too. */
  date: string
  finish_date?: string | null
  created?: string
  updated?: string
  category_id: number | null
  outcome_id: number | null
  type_id: number | null
  /** An id of `incidentStatuses`. */
  status: number
  priority?: number | null
  severity?: number | null
  score?: number | null
  reporter_id: number
  venue_id?: number | null
  /** All its venues where there are several. */
  venue_ids?: number[] | null
  area_id?: number | null
  /** The name of a place that is no venue. */
  place?: string | null
  latitude?: number | null
  longitude?: number | null
  /** The device's own id of the report, by which a repeated one is known. */
  temporary_id?: string | null
  /** What only the report's own page shows, by the names of its fields there. */
  details?: Record<string, unknown>
  /** The whole record as the device sent it. */
  sent?: unknown
}

export interface IncidentProduct {
  kind_id: number
  name: string
  brand?: string
  code?: string
  size?: string
  /** Where in the venue it was. */
  area_id?: number | null
  /** Of one piece, in pence. */
  value: number
  quantity: number
  recovered?: number
  damaged?: number
}

export interface IncidentAnswer {
  question_id: number
  answer: string
}

interface Lists {
  products?: IncidentProduct[]
  answers?: IncidentAnswer[]
}

/** References count on from here. */
export const REFERENCES = 20_000

/**
 * Stores a report with its goods and answers and returns its id. A new one gets the next reference; lists that are
 * given replace those of the report. Belongs into a transaction.
 */
export function saveIncident(store: Store, incident: IncidentRow, lists: Lists = {}): number {
  const { id = addIncident(store, incident), ...fields } = incident
  if (incident.id) store.update('incidents', id, fields)
  for (const [name, rows] of Object.entries(lists)) {
    store.run(`DELETE FROM incident_${name} WHERE incident_id = ?`, [id])
    for (const row of rows) store.insert(`incident_${name}`, { incident_id: id, ...row })
  }
  return id
}

function addIncident(store: Store, incident: IncidentRow): number {
  const id = store.insert('incidents', { reference: '', ...incident })
  store.update('incidents', id, { reference: `IR-${REFERENCES + id}` })
  return id
}
