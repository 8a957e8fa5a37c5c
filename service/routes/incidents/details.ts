import { withLinked } from '../reports/named'
import { partsOf } from '../../parts'
import type { StoredIncident } from '../../rights'
import type { SignedIn } from '../../sessions'
import type { Store } from '../../store'
import type { SentReport } from '../reports/record'

/** An incident that somebody opens, as the parts of its record need it. */
export interface OpenedIncident {
  store: Store
  user: SignedIn
  incident: StoredIncident
  /** What its devices sent, with the records that it is joined to. */
  report: SentReport
  /** Where whoever asks reaches this service. */
  origin: string
}

/** Some members of the record, and some of the incident's own fields within it. */
export type DetailPart = (
  opened: OpenedIncident,
) => Record<string, unknown> & { incident_details?: Record<string, unknown> }

const parts = [...(await partsOf<{ default: DetailPart }>(new URL('./details/', import.meta.url))).values()]

/** An incident for its own page. Every file in details/ adds what it knows. */
export function incidentDetails(store: Store, user: SignedIn, incident: StoredIncident, origin: string) {
  const report = withLinked(store, incident.id, JSON.parse(incident.sent ?? '{}'))
  const told = parts.map((part) => part.default({ store, user, incident, report, origin }))
  const all = (members: object[]) => Object.assign({}, ...members) as Record<string, unknown>
  return { ...all(told), incident_details: all(told.map(({ incident_details = {} }) => incident_details)) }
}
