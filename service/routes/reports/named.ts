import { listOf, same } from '../../../src/core/compare'
import { modules } from '../../../src/core/modules'
import { linkedIds, linkRecords, unlinkRecords } from '../../data/links'
import { addPicture, picturesOf, type PicturedKind } from '../../data/recordPictures'
import { cutKey } from '../../formKeys'
import { partsOf } from '../../parts'
import { fileFor, fileWithin, madeByForm, type Making } from '../../receivedForms'
import { receivedAs, receiveOnce } from '../../receivedReports'
import { Refusal } from '../../refusal'
import { chosenVenue, idsOf } from '../../registers'
import { dropReplaced, isReplaced, notePicture } from '../../replaced'
import type { SignedIn } from '../../sessions'
import type { Store } from '../../store'
import { filesOf, isPicture } from './files'
import { chosenId, idWithin, type SentReport } from './record'

type Id = number | string

export interface NamedEntry {
  /** The device's ids of the photos that come for it. */
  fileid?: Id[]
  /** Under which keys the photos were sent, or would have been, that the report chose for them, one in place of the other. */
  photo_keys?: string[]
  [member: string]: unknown
}

/** Records of a register that reports name; each kind has a file in named/. */
export interface NamedKind {
  module: number
  /** The member of a report that has them. */
  member: string
  table: 'offenders' | 'people' | 'vehicles'
  /** Which of the table's rows belong to the kind. */
  rows?: string
  /** What a report tells of a record at least: columns of the table by the names of an entry's members. */
  shown: string
  /** The member with the record's id. */
  idName: string
  pictures: PicturedKind
  /** What the files of their photos have as their module. */
  fileModule: string
  of: (report: SentReport) => unknown
  /** The part of the report with these entries in it; `ids` tells what became of temporary ids. */
  put: (report: SentReport, entries: NamedEntry[], ids: ReadonlyMap<string, number>) => Partial<SentReport>
  /** What the form that changes an incident wants to know besides, where a report doesn't say it. */
  known?: (store: Store, entry: NamedEntry, incident: number) => Partial<NamedEntry>
  /** Makes a record of somebody or something that was written down in the report. */
  insert: (making: Making, store: Store, user: SignedIn, entry: NamedEntry) => number
  /** Corrects one that was made so, by what was changed since. */
  correct: (store: Store, user: SignedIn, id: number, changes: NamedEntry) => void
}

const parts = await partsOf<{ default: NamedKind }>(new URL('./named/', import.meta.url))
export const kinds = [...parts.values()].map((part) => part.default)

export const entriesOf = ({ of }: NamedKind, report: SentReport) =>
  listOf(of(report) as NamedEntry[]).filter((entry) => entry && typeof entry === 'object')

export const recordOf = ({ idName }: NamedKind, entry: NamedEntry) => Math.max(0, Number(entry[idName]) || 0)

/** What a device calls an entry that it wrote down itself. */
export const temporaryIdOf = ({ idName }: NamedKind, entry: NamedEntry) =>
  String(entry.key ?? entry[idName] ?? '')

/** An entry is known by its record and by what a device calls it. */
export const namesOf = (kind: NamedKind, entry: NamedEntry) => [
  recordOf(kind, entry) || undefined,
  temporaryIdOf(kind, entry),
]

export const isSame = (kind: NamedKind, one: NamedEntry, other: NamedEntry) =>
  namesOf(kind, one).some((name) => namesOf(kind, other).some((theirs) => same(name, theirs)))

/** Each is received once; nothing about them is written again under the same id. */
const ONCE = 'once'

/** Where a report happened: of several venues the last one counts. */
export const lastVenue = ({ locationType, venues, venueID }: SentReport) =>
  chosenId(same(locationType, 4) ? venues?.at(-1) : venueID)

/**
 * Whoever was written down without a venue of their own belongs to that of the report. It may have gone, or no longer be
 * the writer's, since then; that holds up no report.
 */
export function placed(store: Store, user: SignedIn, entry: NamedEntry, report: SentReport): NamedEntry {
  const [own] = [entry.venues_usr, entry.venues_usr2].flatMap(idsOf)
  const at = (venue: unknown) => ({ ...entry, venues_usr: venue, venues_usr2: venue })
  try {
    const venue = own ?? lastVenue(report) ?? 0
    chosenVenue(store, user, venue)
    return at(venue)
  } catch (failure) {
    if (!(failure instanceof Refusal)) throw failure
    return at(undefined)
  }
}

/**
 * Makes records of those who were written down without a network. However often the report comes, each becomes one.
 * Whoever may not add such records has them in the report alone; nor does anybody for `theirs`, of whom they aren't told.
 */
export function withRecords(
  store: Store,
  user: SignedIn,
  report: SentReport,
  theirs: readonly NamedEntry[],
): SentReport {
  return kinds.reduce((filed, kind) => {
    const ids = new Map<string, number>()
    const entries = entriesOf(kind, filed).map((entry) => {
      const own = temporaryIdOf(kind, entry)
      if (recordOf(kind, entry) || !own || !user.may(kind.module, 'add') || theirs.includes(entry))
        return entry
      const writing = {
        module: kind.module,
        temporaryId: idWithin(filed, own),
        writtenAt: ONCE,
      }
      const id = receiveOnce(store, user, writing, () => ({
        id:
          madeByForm(store, user, kind.table, entry) ??
          fileWithin(store, user, kind.table, entry, (making) =>
            kind.insert(making, store, user, placed(store, user, entry, filed)),
          ),
      }))
      ids.set(own, id)
      // Its device goes on calling it so.
      return { ...entry, key: own, [kind.idName]: id }
    })
    return ids.size ? { ...filed, ...kind.put(filed, entries, ids) } : filed
  }, report)
}

/** An incident that no device reported names the records that it is joined to. */
export const withLinked = (store: Store, incident: number, report: SentReport): SentReport =>
  kinds.reduce((named, kind) => {
    if (kind.of(named) !== undefined) return named
    const entries = store.all<NamedEntry>(
      `SELECT ${kind.shown} FROM ${kind.table} WHERE ${kind.rows ?? '1'} AND id IN (${linkedIds}) ORDER BY id`,
      [modules.incidentReport, incident, kind.module],
    )
    return entries.length ? { ...named, ...kind.put(named, entries, new Map()) } : named
  }, report)

/** The records of some entries by their ids, as the register has them now. People who may only add some see their own. */
export function seenRecords(
  store: Store,
  user: SignedIn,
  kind: NamedKind,
  entries: readonly NamedEntry[],
): Map<number, NamedEntry> {
  const seen = user.may(kind.module, 'view') ? '1' : 'created_by = ?'
  const ids = JSON.stringify(entries.map((entry) => recordOf(kind, entry)))
  const rows = store.all<NamedEntry>(
    `SELECT ${kind.shown} FROM ${kind.table} WHERE org_id = ? AND id IN (SELECT value FROM json_each(?)) AND ${seen}`,
    [user.organisation, ids, ...(seen === '1' ? [] : [user.id])],
  )
  return new Map(rows.map((row) => [recordOf(kind, row), row]))
}

/** The report with what is known by now of those whom it names; the register itself only tells whoever may look at it. */
export const withKnown = (store: Store, user: SignedIn, incident: number, report: SentReport): SentReport =>
  kinds.reduce((named, kind) => {
    const records = seenRecords(store, user, kind, entriesOf(kind, named))
    const entries = entriesOf(kind, named).map((entry) => {
      const id = recordOf(kind, entry)
      const isSeen = !id || records.has(id)
      const known = Object.entries((isSeen && kind.known?.(store, entry, incident)) || {})
      return {
        ...entry,
        ...Object.fromEntries(known.filter(([name]) => entry[name] == null)),
        ...(user.may(kind.module, 'view') && records.get(id)),
        // Only this person can send the form again that made the record.
        ...(!!entry.form_key &&
          id > 0 && { is_own: Number(madeByForm(store, user, kind.table, entry) === id) }),
      }
    })
    return entries.length ? { ...named, ...kind.put(named, entries, new Map()) } : named
  }, report)

/**
 * Joins an incident to the records that its report names and its writer may see, and no longer to those that were taken
 * out of it.
 */
export function linkNamed(
  store: Store,
  user: SignedIn,
  incident: number,
  report: SentReport,
  before: SentReport,
): void {
  for (const kind of kinds) {
    const idsOf = (one: SentReport) => entriesOf(kind, one).map((entry) => recordOf(kind, entry))
    const named = idsOf(report)
    for (const gone of idsOf(before).filter((id) => !named.includes(id))) {
      unlinkRecords(store, [modules.incidentReport, incident], [kind.module, gone])
    }
    for (const id of seenRecords(store, user, kind, entriesOf(kind, report)).keys()) {
      linkRecords(store, [modules.incidentReport, incident], [kind.module, id])
    }
  }
}

const photoOf = (incident: number, temporaryId: string) => ({
  module: modules.incidentReport,
  temporaryId: `photo ${incident} ${temporaryId}`,
  writtenAt: ONCE,
})

/** Whether a file has become the picture of a record already. */
export function isGiven(store: Store, user: SignedIn, incident: number, photo: string): boolean {
  const { module, temporaryId } = photoOf(incident, photo)
  return !!receivedAs(store, user, module, temporaryId)
}

/** Whoever may only add records completes what they added. */
export function mayChange(store: Store, user: SignedIn, { module, table }: NamedKind, id: number): boolean {
  if (user.may(module, 'edit')) return true
  const own = `${table} WHERE id = ? AND created_by = ?`
  return user.may(module, 'add') && store.count(own, [id, user.id]) > 0
}

/** Gives photos that came with a report to the records that it names, as soon as both are there. */
export function givePictures(store: Store, user: SignedIn, incident: number, report: SentReport): void {
  const files = filesOf(store, incident).filter(isPicture)
  if (!files.length) return
  for (const kind of kinds) {
    for (const entry of entriesOf(kind, report)) {
      const record_id = recordOf(kind, entry)
      const photos = listOf(entry.fileid).map(String)
      if (!record_id || !mayChange(store, user, kind, record_id)) continue
      const replaced = listOf(entry.photo_keys).map(String)
      const chosen = replaced.pop()
      for (const file of files) {
        const place = photos.indexOf(file.temporary_id)
        if (place < 0 || String(file.module) !== kind.fileModule) continue
        receiveOnce(store, user, photoOf(incident, file.temporary_id), () => {
          // It was sent for the record at once, and the answer got lost.
          const sent = fileFor(store, user, 'record_pictures', record_id, file.temporary_id)
          if (sent) return { id: sent }
          const key = chosen && cutKey(chosen).part === file.temporary_id && chosen
          if (key && isReplaced(store, user, key, record_id)) return { id: 0 }
          if (key) dropReplaced(store, user, [kind.pictures, record_id], replaced)
          const known = picturesOf(store, kind.pictures, record_id)
          const isFirst = !place && !known.some((one) => one.is_profile)
          const id = addPicture(store, kind.pictures, record_id, file, !!key || isFirst)
          if (key) notePicture(store, user, id, key, record_id)
          return { id }
        })
        store.run('DELETE FROM incident_files WHERE id = ?', [file.id])
      }
    }
  }
}
