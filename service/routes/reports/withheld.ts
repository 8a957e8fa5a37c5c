import { same } from '../../../src/core/compare'
import { incidentStatus } from '../../data/fixed/choices'
import type { Received } from '../../receivedReports'
import type { StoredIncident } from '../../rights'
import type { SignedIn } from '../../sessions'
import type { Store } from '../../store'
import { isRewritten } from '../incidentChanges/signature'
import { changesIn } from './changes'
import {
  entriesOf,
  isSame,
  kinds,
  recordOf,
  seenRecords,
  withKnown,
  type NamedEntry,
  type NamedKind,
} from './named'
import { ownView, type SentReport } from './record'

/**
 * What somebody isn't told of those whom a submitted incident names, since they may not look at such records. It stays
 * as it is, whatever their device sends.
 */
export interface Withheld {
  /** Members of the report. */
  members: string[]
  /** Those whom others wrote down. */
  people: ReadonlyMap<NamedKind, readonly NamedEntry[]>
}

const nothing: Withheld = { members: [], people: new Map() }

/** Goods and claims: the one follows from the other, and from who took part. */
const claims = ['product', 'civilRecovery']

const isClaimed = ({ civilRecovery }: SentReport) =>
  (civilRecovery as { hasCivilRec?: string } | undefined)?.hasCivilRec === 'yes'

/** People who may only add records are told of their own. */
export function withheldFrom(
  store: Store,
  user: SignedIn,
  { status }: StoredIncident,
  report: SentReport,
): Withheld {
  if (status === incidentStatus.draft) return nothing
  const members: string[] = []
  const people = new Map<NamedKind, NamedEntry[]>()
  for (const kind of kinds.filter(({ module }) => !user.may(module, 'view'))) {
    const mayAdd = user.may(kind.module, 'add')
    const own = seenRecords(store, user, kind, entriesOf(kind, report))
    const others = entriesOf(kind, report).filter((entry) => !mayAdd || !own.has(recordOf(kind, entry)))
    people.set(kind, others)
    if (!mayAdd) members.push(kind.member)
    const isPart = others.length > 0 && isClaimed(report)
    if (kind.member === 'offender' && (!mayAdd || isPart)) members.push(...claims)
  }
  return { members, people }
}

function without(report: SentReport, { members, people }: Withheld): SentReport {
  const others = Object.entries(report).filter(([name]) => !members.includes(name))
  const told: SentReport = Object.fromEntries(others)
  for (const [kind, hidden] of people) {
    if (!hidden.length || told[kind.member] === undefined) continue
    const own = entriesOf(kind, told).filter((entry) => !hidden.some((one) => isSame(kind, one, entry)))
    // Nobody takes out people of whom they aren't told, whatever they say in place of the list.
    Object.assign(told, kind.put(told, own, new Map()))
  }
  return told
}

/** An incident's report as somebody is told of it. */
export function toldTo(
  store: Store,
  user: SignedIn,
  { id }: StoredIncident,
  report: SentReport,
  withheld: Withheld,
): SentReport {
  const told = without(report, withheld)
  // An empty list would say that there was nobody.
  for (const [kind, hidden] of withheld.people) {
    if (hidden.length && !entriesOf(kind, told).length) delete told[kind.member]
  }
  return withKnown(store, user, id, told)
}

/** Whether somebody goes on with what they sent as a new report: their device has all that it said. */
export const isOwnReport = (user: SignedIn, incident: StoredIncident, temporaryId: unknown) =>
  incident.reporter_id === user.id && same(incident.temporary_id, temporaryId)

/** Whoever hasn't heard that their report arrived may write on, until a colleague changes what it says. */
export const mayWriteOn = (
  store: Store,
  user: SignedIn,
  incident: StoredIncident,
  temporaryId: unknown,
  earlier?: Received,
) => !!earlier && isOwnReport(user, incident, temporaryId) && !isRewritten(store, incident.id, user.id)

/** Whoever wrote people down in their own report goes on with them there, whatever has become of them since. */
const besidesWritten = ({ people }: Withheld, sent: SentReport): Withheld => ({
  members: [],
  people: new Map(
    [...people].map(([kind, hidden]) => {
      const written = entriesOf(kind, sent).filter((entry) => !recordOf(kind, entry))
      return [kind, hidden.filter((entry) => !written.some((one) => isSame(kind, one, entry)))]
    }),
  ),
})

/** What a device's report changes about an incident as it is now, and those of whom its writer isn't told. */
export function changesTo(
  store: Store,
  user: SignedIn,
  incident: StoredIncident,
  now: SentReport,
  sent: SentReport,
  earlier?: Received,
): { changes: SentReport; theirs: NamedEntry[] } {
  const hidden = withheldFrom(store, user, incident, now)
  const isOwn = hidden.people.size > 0 && !!earlier?.sent && isOwnReport(user, incident, sent.incidentTempId)
  const withheld = isOwn ? besidesWritten(hidden, JSON.parse(earlier.sent!)) : hidden
  // Such a device has laid its changes over no more than it is told of by now.
  const isWhole = !earlier?.sent || (sent.laid_over && !isOwn)
  const all = isWhole ? sent : changesIn(ownView(sent), JSON.parse(earlier.sent!), now)
  const record = without(all, withheld)
  const names = kinds.map(({ member }) => member).filter((name) => record[name] !== undefined)
  const partOf = (report: SentReport) => Object.fromEntries(names.map((name) => [name, report[name]]))
  const others = Object.entries(record).filter(([name]) => !names.includes(name))
  // What the device has from the registers is no change.
  const people = changesIn(partOf(record), partOf(toldTo(store, user, incident, now, withheld)), now)
  return {
    changes: { ...people, ...Object.fromEntries(others) },
    theirs: [...withheld.people.values()].flat(),
  }
}
