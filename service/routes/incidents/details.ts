import { withLinked } from '../reports/named'
import { partsOf } from '../../parts'
import { maySee, type StoredIncident } from '../../rights'
import type { SignedIn } from '../../sessions'
import type { Store } from '../../store'
import type { SentReport } from '../reports/record'

/** An incident that somebody opens, as the parts of its record need it. */
export interface OpenedIncident {
  store: Store
  user: SignedIn
  incident: StoredIncident
  /** The person was only called to it, and reads no more than it takes to help. */
  isCalled: boolean
  /** What its devices sent, with the records that it is joined to. */
  report: SentReport
  /** Where whoever asks reaches this service. */
  origin: string
}

/** Some members of the record, and some of the incident's own fields within it. */
export type DetailPart = (
  opened: OpenedIncident,
) => Record<string, unknown> & { incident_details?: Record<string, unknown> }

const parts = [...(await partsOf<{ default: DetailPart }>(new URL('./details/', import.meta.url)))]
/** What it is, where, and who reported it. */
const forCalled = ['own', 'place', 'reporter']

/** An incident for its own page. Every file in details/ adds what it knows. */
export function incidentDetails(store: Store, user: SignedIn, incident: StoredIncident, origin: string) {
  const report = withLinked(store, incident.id, JSON.parse(incident.sent ?? '{}'))
  const isCalled = !maySee(store, user, incident)
  const told = parts
    .filter(([name]) => !isCalled || forCalled.includes(name))
    .map(([, part]) => part.default({ store, user, incident, isCalled, report, origin }))
  const all = (members: object[]) => Object.assign({}, ...members) as Record<string, unknown>
  return { ...all(told), incident_details: all(told.map(({ incident_details = {} }) => incident_details)) }
}
