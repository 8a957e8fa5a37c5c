import type { Id } from '@/core/ids'
import type { IncidentDetailRecord } from '@/shared/incidents/details'

/** The incident that the page shows, for each of its panels. */
export interface OpenIncident {
  id: Id
  record: IncidentDetailRecord
  /** Brings the page up to date after a change; nobody loses their place on it. */
  reload(): Promise<void>
}
