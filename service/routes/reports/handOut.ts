/*
 * Builds what the form for changing an incident reads, out of the report as its device sent it,
 * the stored row and the tables around it. editRecord first adds linked records, then asks what
 * this user isn't told, and shapes only the report that toldTo gives back, so later steps must
 * read `report` and not `named`. Where that report is silent, columns of the row or stored answers
 * stand in. Files are found by the temporary ids that devices gave them, and one that is listed
 * but hasn't arrived still gets an entry.
 */
import { readMoment } from '../../../src/core/dates'
import { modules } from '../../../src/core/modules'
import type { DynamicAnswerGroup } from '../../../src/shared/questions/answers'
import { questionTypes } from '../../../src/shared/questions/questionTypes'
import { incidentStatus } from '../../data/fixed/choices'
import type { StoredIncident } from '../../rights'
import type { SignedIn } from '../../sessions'
import type { Store } from '../../store'
import { venueNamed } from '../configuration/places'
import { lastChange } from '../incidentChanges/signature'
import { eventsOf } from './events'
import { addressOf, filesOf, isPicture, ownFilesOf, registerOf, type IncidentFile } from './files'
import { storedGoods } from './goods'
import { withLinked } from './named'
import type { SentReport } from './record'
import { toldTo, withheldFrom } from './withheld'

/**
 * In SQL a null in either part makes the whole name null, so a half-filled name ends as an empty
 * string, just like an unknown user.
 */
export const nameOf = (store: Store, user: number) =>
  store.one<{ name: string }>("SELECT first_name || ' ' || last_name AS name FROM users WHERE id = ?", [user])
    ?.name ?? ''

/** An incident for the form that changes it, which expects another shape than it sends. */
export function editRecord(store: Store, user: SignedIn, incident: StoredIncident, origin: string) {
  // An incident without a sent report starts from an empty object, and its links then fill in each
  // kind. A list that was sent stays as it is, even an empty one.
  const named = withLinked(store, incident.id, JSON.parse(incident.sent ?? '{}'))
  const withheld = withheldFrom(store, user, incident, named)
  const report = toldTo(store, user, incident, named, withheld)
  // Filling in the stored goods regardless would put a product on the report again for somebody
  // from whom it is withheld.
  if (!withheld.members.includes('product')) {
    report.product = storedGoods(store, incident.id, report.product)
  }
  const files = ownFilesOf(store, incident.id)
  const photos = filesOf(store, incident.id).filter((file) => registerOf(file) === modules.vehicle)
  // An empty list in the report is still a list and shows no attachments; only a report without
  // one falls back on the files of module 1. With fileid [7, 8] and only 7 arrived, both are
  // listed, the second without a file.
  const attachments: ListedFile[] = report.fileid
    ? listedFiles(files, report.fileid)
    : files.filter(({ module }) => module === 1).map((file) => ({ id: file.temporary_id, file }))
  // If the report names no locationType, venues [12, 30] give type '4' and venue 30. An empty list
  // leaves the single venue_id to decide, with type '0'.
  const venues: number[] = JSON.parse(incident.venue_ids ?? '[]')
  // The description is used only where the report has no comment. The signer is named only beside
  // a signature image, and the reporter takes that place if signed_by is missing.
  const { description, signed_by, user_movement } = JSON.parse(incident.details) as StoredDetails
  const reported_by = nameOf(store, incident.reporter_id)
  // The spread has to come first: members below, mostly from the row, then win over what the
  // device sent under the same name. A category, outcome or type that isn't set goes out as -1.
  return {
    ...sentParts(report),
    incidentId: incident.id,
    // By the names that they have here.
    withheld: withheld.members.map((name) => (name === 'Witness' ? 'witness' : name)),
    received: store.all(
      'SELECT temporary_id AS tmp_id, written FROM received WHERE user_id = ? AND module = ? AND record_id = ?',
      [user.id, modules.incidentReport, incident.id],
    ),
    isDraft: Number(incident.status === incidentStatus.draft),
    date: readMoment(incident.date)!.format('DD-MM-YYYY HH:mm'),
    finish_date: readMoment(incident.finish_date)?.toISOString() ?? null,
    categoryID: incident.category_id ?? -1,
    outcomeID: incident.outcome_id ?? -1,
    typeId: incident.type_id ?? -1,
    report_title: incident.title,
    userID: incident.reporter_id,
    reported_by,
    signature: {
      ...report.signature,
      ...(report.signature?.image && { name: signed_by ?? reported_by }),
      seen: lastChange(store, incident.id),
    },
    comment: report.comment ?? (description ? { additionalComment: description } : null),
    location_details: user_movement?.map(({ lat, lng }) => ({ latitude: lat, longitude: lng })),
    locations: {
      // A draft may not say yet where it happened.
      locationType: report.locationType ?? (venues.length ? '4' : incident.venue_id ? '0' : undefined),
      // Of several the last one counts, as in the form.
      venueId: venues.at(-1) ?? incident.venue_id ?? '-1',
      swasArea: incident.area_id ?? 0,
    },
    venue: venueNamed(store, venues.at(-1) ?? incident.venue_id),
    multiple_location: venues.map((id) => ({ id })),
    linked_vehicle_incident: report.linked_vehicle_incident?.map((vehicle) => {
      // Only the first photo that a vehicle lists is shown. If it hasn't arrived or is no picture,
      // the vehicle goes out unchanged, even when a later photo is there.
      const photo = listedFiles(photos, vehicle.fileid)[0]?.file
      return isPicture(photo) ? { ...vehicle, img: addressOf(photo, origin) } : vehicle
    }),
    linkedEvents: eventsOf(store, incident.id),
    linked_organisation: report.userSelectedOrg ? [{ org_id: report.userSelectedOrg }] : [],
    attachment: attachments.map((listed) => ({
      id: listed.file?.id ?? listed.id,
      tempId: listed.id,
      title: titleOf(listed),
      uploded: true,
      ...(isPicture(listed.file) && { dSrc: addressOf(listed.file, origin) }),
    })),
    dynamicQues: (report.dynamicQues ?? storedAnswers(store, incident.id)).map((group) =>
      editedGroup(group, files, origin),
    ),
  }
}

interface StoredDetails {
  description?: string
  signed_by?: string
  /** The way that was recorded. */
  user_movement?: { lat: number; lng: number }[]
}

/** A file that a report lists, by the id that it has there: devices compare ids as they sent them. */
interface ListedFile {
  id: number | string
  /** Missing while the device that has it still sends it. */
  file?: IncidentFile
}

/**
 * Keeps the order and number of the ids, so a file that is still missing holds its place. Ids are
 * compared as text: 7 and '7' find the same file.
 */
const listedFiles = (files: IncidentFile[], ids: (number | string)[] = []): ListedFile[] =>
  ids.map((id) => ({ id, file: files.find(({ temporary_id }) => temporary_id === String(id)) }))

const titleOf = ({ file }: ListedFile) => file?.name ?? 'On its way'

/** Everything goes back as it came, except for what the form reads under another name or in another shape. */
function sentParts(report: SentReport) {
  const { vehicle, product, Witness: witness } = report
  // The plate members beside the list repeat those of the first vehicle. The two defaults let a
  // missing list and an empty one pass, with both plates undefined.
  const [{ licence_plate_vtk, licence_plate_type } = {}] = vehicle ?? []
  return {
    ...report,
    witness,
    keyholder: keyholdersOf(report),
    product: product && { ...product, load_stock_value: product.totalProductValue?.stockLoad },
    // Nobody has answered yet whose report has no list.
    vehicle: vehicle && {
      areVehicleInvolved: vehicle.length ? 'yes' : 'no',
      vehicleList: vehicle,
      licence_plate_vtk,
      licence_plate_type,
    },
  }
}

/**
 * From the member of a call to the member of the person that has the number. Only home_phone
 * differs, which finds its number under home_number.
 */
const phones = {
  work_mobile: 'work_mobile',
  personal_mobile: 'personal_mobile',
  home_phone: 'home_number',
  work_extension: 'work_extension',
} as const

/** The calls to each keyholder, with their names and numbers, which devices send in a list of their own. */
export function keyholdersOf({ keyholder: calls, KeyholderData: people }: SentReport) {
  // The two lists belong together by position alone, so neither may be sorted or filtered before
  // this. Without both there is nothing to pair.
  if (!Array.isArray(calls) || !Array.isArray(people)) return undefined
  return calls.map((log, position) => {
    // A call beyond the end of the people's list is kept, but without a name, a job profile or
    // numbers.
    const { staff_name, job_profile, ...numbers } = people[position] ?? {}
    // Each of the four phones gets an entry, even if the call has nothing logged for it; that
    // entry then holds just the number.
    const logged = Object.entries(phones).map(([phone, number]) => [
      phone,
      { ...log[phone], number: numbers[number] },
    ])
    return { user_id: log.user_id, user_name: staff_name, job_profile, ...Object.fromEntries(logged) }
  })
}

/** Copies and grids stand beside the answers, and files bring their addresses. */
function editedGroup(group: DynamicAnswerGroup, files: IncidentFile[], origin: string) {
  const answers = (group.answer ?? []).map((entry) => {
    const { answer, fileid } = entry
    // The checks before `in` are needed, since it throws on plain text and typeof null is 'object'
    // too.
    if (answer && typeof answer === 'object' && 'grid' in answer)
      return { ...entry, answer: '', grid: answer.grid }
    const own = listedFiles(files, fileid)
    if (!own.length) return entry
    // Titles take the place of the answer itself. A file on its way has a title and tempId but no
    // url, and only pictures get an icon.
    return {
      ...entry,
      answer: own.map(titleOf),
      files: own.map(({ id, file }) => ({
        tempId: id,
        ...(file && { url: addressOf(file, origin) }),
        ...(isPicture(file) && { icon: addressOf(file, origin) }),
      })),
    }
  })
  // Splitting comes after the mapping, so that copies have their grids and files too. A copy with
  // index 2 goes out with question_array_index 2 instead.
  const copies = answers.filter((entry) => entry.is_array_question)
  return {
    ...group,
    answer: answers.filter((entry) => !entry.is_array_question),
    ...(copies.length && {
      answer_array: copies.map(({ index, ...entry }) => ({ ...entry, question_array_index: index })),
    }),
  }
}

interface StoredAnswer {
  question_id: number
  answer: string
  type: number
  child: string
  /** Those that its options bring. */
  children: string
}

/** Answers of a report that no device sent: those that an answer brought stand behind it. */
export function storedAnswers(store: Store, incident: number): DynamicAnswerGroup[] {
  const answers = store.all<StoredAnswer>(
    `SELECT question_id, answer, record ->> 'question_type' AS type, record ->> 'is_child' AS child,
       record ->> 'childquestionsbyoption' AS children
     FROM incident_answers JOIN questions ON questions.id = question_id WHERE incident_id = ?`,
    [incident],
  )
  // Several choices are stored as one text: 'Red, Blue' becomes ['Red', 'Blue'].
  const entry = ({ question_id, answer, type }: StoredAnswer) => ({
    question_id,
    answer: type === questionTypes.several ? answer.split(', ') : answer,
    isOptionSelected: true,
    selectedValue: '-1',
  })
  // The quotes in the search keep ids apart: "12" is found in ["12"] but not in ["112"]. Only
  // questions with child '0' open a group, and only answers that such a question names itself
  // stand behind it.
  return answers
    .filter(({ child }) => child === '0')
    .map((own) => ({
      parentQuestioId: own.question_id,
      answer: [own, ...answers.filter((one) => own.children.includes(`"${one.question_id}"`))].map(entry),
    }))
}
