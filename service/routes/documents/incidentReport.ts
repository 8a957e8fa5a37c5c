/*
 * Makes the PDF of one incident and reports, next to the file, which modules and other incidents
 * it tells of. The record is read once; then one function for each section writes on the same
 * Paper, so the order of calls is the order on the page. Sections that draw on other registers add
 * to one shared object of the type Told while they print. Notes, keyholders, tasks and changes
 * follow only for internal templates. The list of letters that couldn't be printed must come last,
 * just before the file is finished.
 */
import { join } from 'node:path'
import { isOn, listOf } from '../../../src/core/compare'
import { shownDate, shownTime } from '../../../src/core/dates'
import { pointOf } from '../../../src/core/geometry'
import { modules } from '../../../src/core/modules'
import type { IncidentDetailRecord, IncidentDetails } from '../../../src/shared/registers/incidents/details'
import { keyholdersOf } from '../../../src/shared/registers/incidents/told/keyholders'
import {
  reporterFacts,
  reporterLines,
  stateFacts,
  timeFacts,
} from '../../../src/shared/registers/incidents/told/overview'
import {
  addressOf,
  degrees,
  isPointOfInterest,
  isUnknown,
  placeFacts,
} from '../../../src/shared/registers/incidents/told/place'
import type { Wording } from '../../../src/shared/registers/incidents/told/wording'
import { drawnScene } from '../../data/pictures/scenes'
import { picturesOf } from '../../data/recordPictures'
import { GAP } from '../../pdf/fonts'
import { Paper } from '../../pdf/paper'
import { hidesPlaces, type StoredIncident } from '../../rights'
import type { SignedIn } from '../../sessions'
import type { Store } from '../../store'
import { notesFor, ofRecord, type StoredNote } from '../comms/handOut'
import { referencesIn, trailOf } from '../incidentChanges/trail'
import { incidentDetails } from '../incidents/details'
import { isPicture, maySeeFile, registerOf, type IncidentFile } from '../reports/files'
import { heldFiles } from '../reports/heldFiles'
import { changedSince, drawingIn, whatHappened } from './happened'
import { people, whatWasDone } from './involved'
import type { Told } from './made'
import { noteFact } from './notes'
import { line, printed, text, wordingOf } from './words'

/** What can be made of an incident. Notes and changes are for colleagues only. */
export const templates = [
  { id_it: 1, name_it: 'full report', kind: 'Incident report', isInternal: true },
  { id_it: 2, name_it: 'report for the police', kind: 'Incident report for the police', isInternal: false },
]

type Template = (typeof templates)[number]

/** An incident as a document to hand over, with all that whoever asks may see of it. */
export async function incidentReport(
  store: Store,
  folder: string,
  user: SignedIn,
  incident: StoredIncident,
  template: Template,
  origin: string,
): Promise<{ file: Buffer; tells: Told }> {
  // The cast through unknown switches the compiler's check off, so a change in what
  // incidentDetails returns won't show up here as a type error.
  const record = incidentDetails(store, user, incident, origin) as unknown as IncidentDetailRecord
  // Needs the row of the user's organisation to exist; without it, taking the name apart would
  // throw.
  const { name: organisation } = store.one<{ name: string }>('SELECT name FROM organisations WHERE id = ?', [
    user.organisation,
  ])!
  const details = record.incident_details
  const words = wordingOf(store, user)
  const title = line(': ', details.incident_category, details.reference_no)
  const made = `Made by ${user.name} on ${shownTime(new Date())}`
  const paper = new Paper(
    title,
    organisation,
    line(' · ', organisation, details.reference_no, made, 'Confidential'),
  )

  paper.head(organisation, template.kind)
  paper.title(title, line(' · ', details.incident_title, line(': ', details.Outcome, details.Type)))
  // Passed to the sections below, which push into its lists; it is complete only after the last of
  // them has run.
  const told: Told = { modules: [], incidents: [] }
  overview(paper, details, words, told)
  where(paper, record, words, hidesPlaces(store, user))
  whatHappened(paper, record, words)
  // The portraits come as a function of the offender's id, so people needs neither the store nor
  // the folder.
  people(paper, record, words, told, (offender) => portraits(store, folder, offender))
  whatWasDone(paper, record, words, told)
  events(paper, record, words)
  // Files that the person may not see are taken out before the section starts, so that not even
  // their names are printed.
  files(
    paper,
    folder,
    heldFiles(store, incident).filter((file) => maySeeFile(user, file)),
    told,
  )
  signature(paper, record)
  linked(paper, record, told)
  if (template.isInternal) internal(paper, store, user, incident, record, words, origin, told)
  // Reads what the paper has gathered up to now, so a section added after this call could lose
  // letters without a word about it.
  unprinted(paper)
  return { file: await paper.finish(), tells: told }
}

function overview(paper: Paper, one: IncidentDetails, words: Wording, tells: Told): void {
  const { label } = words
  // The reporter's facts decide both what is printed and whether the document counts as telling of
  // staff.
  const reporter = reporterFacts(one, words)
  // How to reach colleagues is for those who may look them up.
  if (reporter.length) tells.modules.push(modules.staff)
  // The value full: false comes after the spread and so replaces whatever the reporter's facts say
  // themselves.
  paper.facts([
    ...printed(Object.values(stateFacts(one, words))),
    ...printed(timeFacts(one, words)),
    { label: label('incident', 2749, 'Score'), value: text(one.score) },
    { label: 'Reported by', value: line('\n', one.reported_by, ...reporterLines(one, words)) },
    ...printed(reporter).map((fact) => ({ ...fact, full: false })),
  ])
}

function where(paper: Paper, record: IncidentDetailRecord, words: Wording, isRough: boolean): void {
  const { incident_details: one } = record
  const venues = listOf(record.multiple_location)
  // Coordinates are printed only if exact places aren't hidden from the reader, the incident has
  // neither a venue nor a point of interest, and pointOf makes something of latitude and
  // longitude. The name sounds like a boolean, but it may hold the point itself, so use it only as
  // a condition.
  const isPosition = !isRough && !one.venue && !isPointOfInterest(one) && pointOf(one.latitude, one.longitude)
  paper.heading(words.label('incident', 5, 'Location'))
  // An unknown place goes first and so wins over venues that may be stored as well. A list of
  // venues in turn wins over the single place.
  if (isUnknown(one)) {
    // A note that merely repeats the name becomes false here, so the same words aren't printed
    // twice.
    const note = one.unknown_location_note !== one.name && one.unknown_location_note
    paper.facts([{ label: 'Place', value: line('\n', one.name || 'Unknown location', note) }])
  } else if (venues.length) {
    // A venue with postcode AB1, code HG and site number 12 reads 'name, AB1 · HG/12'.
    const told = venues.map(({ name, postcode, venue_code, site_number }) =>
      line(' · ', line(', ', name, postcode), line('/', venue_code, site_number)),
    )
    paper.facts([{ label: 'Venues', value: told.join('\n'), full: true }])
  } else {
    // The place always has some value, 'Not supplied' at the least. The flag isRough goes on to
    // placeFacts, so that those facts can respect hidden places too.
    paper.facts([
      {
        label: isPointOfInterest(one) ? words.label('app_common', 3665, 'Point of interest') : 'Place',
        value: text(one.name || one.venue) ?? 'Not supplied',
      },
      { label: 'Address', value: line('\n', ...addressOf(one)) },
      ...printed(placeFacts(one, words, isRough)),
      {
        label: 'Position',
        value: isPosition ? `${degrees(one.latitude)}, ${degrees(one.longitude)}` : undefined,
      },
    ])
  }
}

/** Photos of somebody; drawings stand in for them where nobody has one. */
const portraits = (store: Store, folder: string, offender: number) =>
  picturesOf(store, 'Offender', offender)
    .filter(({ media_type }) => /jpeg|png/.test(media_type))
    .slice(0, 2)
    .map(({ content }) => join(folder, content))

/** Pictures as they are, and the names of everything else that belongs to the report. */
function files(paper: Paper, folder: string, all: IncidentFile[], tells: Told): void {
  // Without files there is neither a heading nor an entry in tells.
  if (!all.length) return
  // Where registerOf finds no register, the empty list makes flatMap leave the file out. A module
  // may be pushed several times, once for each of its files.
  tells.modules.push(...all.flatMap((file) => registerOf(file) ?? []))
  const pictures = all.filter(isPicture)
  paper.heading(pictures.length ? 'Pictures' : 'Files')
  // Gives back the captions of pictures that it couldn't show. As captions are the files' names,
  // they can join the list of other files below and none goes unmentioned.
  const unshown = paper.pictures(
    pictures.map(({ content, name }) => {
      // If drawnScene knows the content, its SVG is used directly; otherwise the content is taken
      // as a path within the folder.
      const svg = drawnScene(content)
      return { source: svg ? { svg } : join(folder, content), caption: name }
    }),
  )
  const others = [...unshown, ...all.filter((file) => !isPicture(file)).map(({ name }) => name)]
  if (others.length) paper.paragraph(`Kept with the report: ${others.join(', ')}`)
}

function events(paper: Paper, { linked_events }: IncidentDetailRecord, { label }: Wording): void {
  const titles = listOf(linked_events).map(({ title_cal }) => title_cal)
  if (titles.length) paper.heading(label('incident', 2781, 'Calendar'))
  for (const title of titles) paper.paragraph(title)
}

function signature(paper: Paper, { incident_details: one }: IncidentDetailRecord): void {
  // Both are needed: the mark that the report was signed and the drawing itself. Otherwise not
  // even the heading is printed.
  if (!isOn(one.is_digital_signature) || !one.digital_signature) return
  paper.heading('Signature')
  paper.drawing(drawingIn(one.digital_signature))
  // Without signed_by the reporter counts as the one who signed. The result reads 'name,
  // 05-07-2026 12:01'.
  paper.paragraph(line(', ', one.signed_by ?? one.reported_by, shownTime(one.signature_time)), { size: 9 })
  changedSince(paper, one.changed_since)
}

function linked(paper: Paper, { linked_incident: incidents = [] }: IncidentDetailRecord, tells: Told): void {
  if (!incidents.length) return
  // Takes linked_inc where there is one and inc_id otherwise, as a number, so that tells.incidents
  // holds ids of one type.
  tells.incidents.push(...incidents.map(({ linked_inc, inc_id }) => Number(linked_inc ?? inc_id)))
  paper.heading('Linked incidents')
  paper.table(
    [
      { label: 'Reference', share: 1.3, value: ({ reference_no }) => reference_no },
      { label: 'What', share: 4, value: ({ type, outcome }) => line(' · ', type, outcome) },
      { label: 'Date', share: 1.8, value: ({ date }) => shownTime(date) },
      { label: 'Status', share: 1.2, value: ({ status }) => status },
    ],
    incidents,
  )
}

/** Whoever reads this on paper knows that the report itself says more. */
function unprinted(paper: Paper): void {
  if (!paper.unprinted.size) return
  // Spreading goes by code points, not by halves of UTF-16 pairs, so a sign beyond the first
  // 65,536 gives one code instead of two. An entry made of several code points gives a code for
  // each.
  const codes = [...paper.unprinted].flatMap((letter) => [...letter].map(codeOf))
  paper.heading('Letters that are missing here')
  paper.paragraph(
    `${GAP} stands for letters that can't be printed: ${codes.join(', ')}. The report has them.`,
  )
}

/**
 * Pads to at least four digits and cuts nothing: é gives U+00E9 and 😀 gives U+1F600.
 */
const codeOf = (sign: string) => `U+${sign.codePointAt(0)!.toString(16).toUpperCase().padStart(4, '0')}`

function internal(
  paper: Paper,
  store: Store,
  user: SignedIn,
  { id }: StoredIncident,
  record: IncidentDetailRecord,
  words: Wording,
  origin: string,
  tells: Told,
): void {
  const written = ofRecord(modules.incidentReport, id)
  // Without the right to view comms the list is empty, so the document shows neither notes nor a
  // heading that would hint at them. Notes added at the same moment keep the order of their ids.
  const notes = user.may(modules.comms, 'view')
    ? store.all<StoredNote>(
        `${notesFor(user)} AND ${written.sql} ORDER BY added, comms_notes.id`,
        written.values,
      )
    : []
  // The module is added only when notes are really printed, so a document without them isn't tied
  // to comms.
  if (notes.length) {
    tells.modules.push(modules.comms)
    paper.heading('Notes')
    paper.facts(notes.map((note) => noteFact(store, note, origin)))
  }
  keyholders(paper, record, words)
  tasks(paper, record, words, tells)
  // The keys are the ids of the incidents that this one refers to; they are recorded even if the
  // linked incidents above didn't include them.
  tells.incidents.push(...referencesIn(store, user, id).keys())
  // These name whom money is claimed from.
  const claims = "incident_trail WHERE incident_id = ? AND kind = 'recovery'"
  // The module counts as told only if the user may view offenders and the trail has at least one
  // recovery.
  if (user.may(modules.offender, 'view') && store.count(claims, [id])) {
    tells.modules.push(modules.offender)
  }
  // Turns the list round in place, so the table runs opposite to the order that trailOf gives.
  const changes = trailOf(store, user, id).reverse()
  // Leaving here is fine only while changes are the last section; anything added below would be
  // skipped for an incident without them.
  if (!changes.length) return
  paper.heading('Changes')
  paper.table(
    [
      { label: 'What', share: 3, value: ({ status }) => status },
      { label: 'Who', share: 2, value: (change) => change.user },
      { label: 'When', share: 1.5, value: ({ date_changed, time }) => `${date_changed} ${time}` },
    ],
    changes,
  )
}

function keyholders(paper: Paper, record: IncidentDetailRecord, words: Wording): void {
  // The phones and the calls of each keyholder belong together by position, so neither list may be
  // sorted or filtered by itself.
  const { phones, keyholders: all } = keyholdersOf(record, words)
  if (!all.length) return
  paper.heading('Keyholders')
  paper.table(
    [
      {
        label: words.label('staff', 2121, 'Keyholder'),
        share: 1,
        value: ({ name, job }) => line('\n', name, job),
      },
      ...phones.map((label, index) => ({
        label,
        share: 1,
        // If calls[index] is empty, this keyholder has no call for that phone, and a dash marks
        // the cell. Otherwise number, outcome with time, and note stand on lines of their own.
        value: ({ calls }: (typeof all)[number]) => {
          const call = calls[index]
          return call ? line('\n', call.number, line(' ', call.outcome, call.time), call.note) : '-'
        },
      })),
    ],
    all,
  )
}

function tasks(paper: Paper, { linked_tasks }: IncidentDetailRecord, { label }: Wording, tells: Told): void {
  const all = listOf(linked_tasks)
  if (!all.length) return
  // Comes after the early return, so an incident without tasks doesn't tie the document to their
  // module.
  tells.modules.push(modules.taskCheckLists)
  paper.heading(label('incident', 3610, 'Tasks'))
  paper.table(
    [
      {
        label: 'Task',
        share: 4,
        value: ({ content, description }) => line('\n', content, text(description)),
      },
      { label: 'For', share: 2, value: ({ assigned_to }) => assigned_to },
      { label: 'Due', share: 1.3, value: ({ date }) => shownDate(date) },
      { label: 'Status', share: 1.3, value: ({ status }) => status },
    ],
    all,
  )
}
