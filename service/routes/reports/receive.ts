import { same } from '../../../src/core/compare'
import { readMoment } from '../../../src/core/dates'
import { modules } from '../../../src/core/modules'
import type { DynamicAnswerList } from '../../../src/shared/questions/answers'
import { questionTypes } from '../../../src/shared/questions/questionTypes'
import { incidentStatus } from '../../data/fixed/choices'
import { saveIncident, type IncidentAnswer } from '../../data/incidents/save'
import { linkRecords } from '../../data/links'
import { tellOfReport } from '../../data/messages/report'
import { callOf } from '../../data/messages/send'
import { receiveOnce, type Received } from '../../received'
import { Refusal } from '../../refusal'
import {
  assignedVenues,
  categoryOf,
  incidentOf,
  isOwnDraft,
  maySee,
  mayWrite,
  mustEdit,
  seesOnlyAssigned,
  venuesOf,
  type StoredIncident,
} from '../../rights'
import type { SignedIn } from '../../sessions'
import type { Store } from '../../store'
import { plain } from '../../texts'
import { sentTime } from '../../times'
import { classification } from '../configuration/classification'
import { isInUse } from '../incidentChanges/signature'
import { correctionOf } from './corrections'
import { correctRecords } from './correctRecords'
import { joinEvents } from './events'
import { goodsOf } from './goods'
import { nameOf } from './handOut'
import { joinInjuries } from './injuries'
import { givePictures, linkNamed, withLinked, withRecords } from './named'
import { policeDetails } from './police'
import { questionsOf, wordsOf } from './questions'
import { ownIdOf, ownView, type SentReport } from './record'
import { tellingOfEarlier } from './unheard'
import { changesTo, isOwnReport, mayWriteOn } from './withheld'

const NORMAL = 2
const MINOR = 1

/** Takes a report that a device sent. Answers what the device pairs it by. */
export function receiveReport(store: Store, user: SignedIn, record: SentReport) {
  const { incidentTempId: temporaryId, timeOfIncidentCreatae: written } = record
  if (!chosen(temporaryId)) {
    // A page of a build until 2.0, still open beside a newer one, has half of it.
    throw new Refusal(422, 'The report has no id of its own. Please reload the page, then it is sent again.')
  }
  const writing = {
    module: modules.incidentReport,
    temporaryId: ownIdOf(record),
    written,
    sent: ownView(record),
  }
  let noteChange: (() => void) | undefined
  const id = receiveOnce(store, user, writing, (earlier) => {
    const filed = tellingOfEarlier(store, record, earlier, () => fileReport(store, user, record, earlier))
    noteChange = filed.noteChange
    // How people were hurt comes with the device's own id alone.
    if (record.form_key) {
      receiveOnce(store, user, { ...writing, temporaryId: temporaryId!, sent: undefined }, () => filed)
    }
    if (filed.isNew) tellOfReport(store, filed.id)
    return filed
  })
  // A draft that its writer deleted has arrived all the same.
  const incident = store.one<StoredIncident>('SELECT * FROM incidents WHERE id = ?', [id])
  if (incident) joinEvents(store, user, temporaryId, id)
  noteChange?.()
  return {
    inc_id: id,
    tmp_id: temporaryId,
    reference_no: incident?.reference,
    lat: incident?.latitude,
    long: incident?.longitude,
    priority_id: incident?.priority,
    severity_id: incident?.severity,
  }
}

/** Files a report, or changes the one that it already is: by its number, or as what its device sent earlier. */
export function fileReport(store: Store, user: SignedIn, sent: SentReport, earlier?: Received) {
  const known = chosen(sent.incidentId)
    ? incidentOf(store, user, sent.incidentId)
    : earlier && store.one<StoredIncident>('SELECT * FROM incidents WHERE id = ?', [earlier.record_id])
  const isSubmitted = known && known.status !== incidentStatus.draft
  const before = known ? withLinked(store, known.id, JSON.parse(known.sent ?? '{}')) : {}
  const isUntouched = known?.reporter_id === user.id && known.updated === earlier?.filed
  const temporary_id = sent.incidentTempId ? String(sent.incidentTempId) : null
  const isOwn = known && isOwnReport(user, known, temporary_id)
  const isCorrection = isSubmitted && !(isUntouched && isOwn && !isInUse(store, known.id, user.id))
  const { record: said, theirs } = known
    ? changesTo(store, user, known, before, sent, earlier)
    : { record: sent, theirs: [] }
  const { signature, ...record } = said
  const details = JSON.parse(known?.details ?? '{}') as Record<string, unknown>
  // Whoever sends back what somebody drew has not signed.
  const isSignedAnew = !!signature?.image && signature.image !== details.digital_signature
  // What was signed once stays so until somebody signs anew.
  if (signature && (isSignedAnew || !isCorrection)) {
    const { seen: _, ...drawn } = signature
    Object.assign(record, { signature: drawn })
  }
  const written: SentReport = { ...withoutPlace(before, record), ...impliedAnswers(record), ...record }
  const category_id = chosen(written.categoryID) ?? known?.category_id ?? null
  const draft = sent.insertType === 'save' && !isSubmitted
  const isNew = !draft && !isSubmitted
  const writesOn = known && mayWriteOn(store, user, known, temporary_id, earlier)
  checkRights(store, user, writesOn ? undefined : known, category_id)
  if (!draft) checkClassification(store, user, written, known)
  const correction = isCorrection ? correctionOf(store, user, known.id) : undefined
  const report = draft ? written : withRecords(store, user, written, theirs)

  const category = categoryOf(store, user, category_id)
  // A draft may have lost what it was, with another category.
  const classified = (id: unknown, before: number | null | undefined) =>
    chosen(id) ?? (draft && id !== undefined ? null : (before ?? null))
  const isAsRated = isSubmitted && category_id === known.category_id
  const rated = (isRated: unknown, before: number | null | undefined, usual: number) =>
    isAsRated ? before : isRated ? (before ?? usual) : null
  const place = placeOf(store, user, report, known)
  const now = sentTime(new Date())
  const products = goodsOf(store, user.organisation, record)
  const id = saveIncident(
    store,
    {
      ...(known ? { id: known.id } : { created: now }),
      // Under this one its writer goes on who hasn't heard that it arrived.
      ...((!known || isNew) && { temporary_id }),
      org_id: user.organisation,
      title: report.report_title ?? known?.title ?? '',
      date: timeOf(report.date, known?.date) ?? now,
      finish_date: report.finish_date === '' ? null : timeOf(report.finish_date, known?.finish_date),
      updated: now,
      category_id,
      outcome_id: classified(report.outcomeID, known?.outcome_id),
      type_id: classified(report.typeId, known?.type_id),
      status: isSubmitted ? known.status : draft ? incidentStatus.draft : incidentStatus.open,
      priority: rated(category?.priority, known?.priority, NORMAL),
      severity: rated(category?.severity, known?.severity, MINOR),
      score: report.dynamicQues && scoreOf(report.dynamicQues),
      reporter_id: known?.reporter_id ?? user.id,
      ...place,
      details: {
        ...details,
        ...(known && takenBack(record)),
        ...detailsOf(report),
        ...(isSignedAnew && { signed_by: nameOf(store, user.id) }),
      },
      sent: { ...report, form_key: undefined, laid_over: undefined },
    },
    {
      ...(report.dynamicQues && { answers: answersOf(store, user, report.dynamicQues) }),
      ...(products && { products }),
    },
  )
  const { linked_incident_id: other } = report
  // Somebody may have separated them since.
  if (!same(other, before.linked_incident_id)) linkIncident(store, user, id, chosen(other))
  linkNamed(store, user, id, report, before)
  if (isSubmitted && isOwn) correctRecords(store, user, report, before)
  joinInjuries(store, user, id, report, before, theirs)
  if (!draft) givePictures(store, user, id, report)
  // Whoever goes on with what they sent as a new report has seen no change of it, unless they say so.
  const seen = signature?.seen ?? (isOwn ? 0 : undefined)
  const noteChange = () => correction?.(isSignedAnew ? { ...signature, seen } : undefined)
  return { id, filed: now, isNew, noteChange }
}

/** What an incident said of a place of another kind goes with it. */
export function withoutPlace(earlier: SentReport, { locationType }: SentReport): SentReport {
  if (locationType === undefined || same(locationType, earlier.locationType)) return earlier
  const { venueID, swasAreaID, venues, notes, addLocationFields, regions, polygon_points, ...others } =
    earlier
  const { all_locations, distanceType, postcode, radius, ...report } = others
  return report
}

/** Builds until 2.0 name vehicles without saying that there are any, where somebody had said no. */
const impliedAnswers = ({ vehicle, linked_vehicle_incident }: SentReport): SentReport => ({
  ...(vehicle?.length && { areVehicleInvolved: 'yes' }),
  ...(linked_vehicle_incident?.length && { vehicleIncident: 'yes' }),
})

/** Devices know times to the minute, so one that nobody changed keeps its seconds. */
function timeOf(sent: string | undefined, known: string | null | undefined) {
  const time = sentTime(sent)
  return time && time.slice(0, 16) !== known?.slice(0, 16) ? time : known
}

/** Joins a report to the incident that it was started from. One that its writer can't see holds nothing up. */
function linkIncident(store: Store, user: SignedIn, id: number, other: number | undefined): void {
  const sql = 'SELECT * FROM incidents WHERE id = ? AND org_id = ?'
  const known = other && store.one<StoredIncident>(sql, [other, user.organisation])
  if (!known || !maySee(store, user, known)) return
  linkRecords(store, [modules.incidentReport, id], [modules.incidentReport, other])
}

function checkRights(
  store: Store,
  user: SignedIn,
  known: StoredIncident | undefined,
  category: number | null,
): void {
  if (known) mustEdit(store, user, known)
  const action = known && !isOwnDraft(user, known) ? 'edit' : 'add'
  if (!mayWrite(store, user, action, category)) {
    throw new Refusal(403, 'You are not allowed to write reports of this category.')
  }
}

function checkClassification(store: Store, user: SignedIn, report: SentReport, known?: StoredIncident): void {
  const { category, outcome, type } = classification(store, user)
  const ids = [
    chosen(report.categoryID) ?? known?.category_id,
    chosen(report.outcomeID) ?? known?.outcome_id,
    chosen(report.typeId) ?? known?.type_id,
  ]
  // What was reported once may be corrected, though nobody could report it so any more.
  const isAsBefore = ids.every(
    (id, place) => id === [known?.category_id, known?.outcome_id, known?.type_id][place],
  )
  if (isAsBefore && known && known.status !== incidentStatus.draft) return
  const inCategory = category.find((one) => one.pk_incident_category === ids[0])
  const inOutcome = outcome.find((one) => one.id_otc === ids[1] && inCategory?.outcomeId.includes(one.id_otc))
  if (!type.some((one) => one.id_it === ids[2] && inOutcome?.typeId.includes(one.id_it))) {
    throw new Refusal(422, 'The report needs a category with one of its outcomes and types.')
  }
}

/** Ids of what nobody chose are missing, 0, -1 or an empty text. */
function chosen(id: unknown): number | undefined {
  const number = Number(id)
  return Number.isSafeInteger(number) && number > 0 ? number : undefined
}

type Place = Pick<StoredIncident, 'latitude' | 'longitude'>

/** Where it happened, for each kind of location; nothing for a report that doesn't say. */
function placeOf(store: Store, user: SignedIn, report: SentReport, known?: StoredIncident) {
  const { locationType, venues, addLocationFields: added, currentLatLong: here } = report
  if (locationType === undefined && !chosen(report.venueID)) return {}
  const nowhere = {
    ...{ venue_id: null, venue_ids: null, place: null, area_id: null },
    ...{ latitude: null, longitude: null },
  }
  // Whoever works elsewhere by now may still change what they reported.
  const named = known ? venuesOf(known) : []
  const begun = known?.reporter_id === user.id ? known.temporary_id : undefined
  const isEarlier = precedesMove(store, user, begun ?? report.incidentTempId, report)
  const placed = (id: number) => {
    const venue = venueOf(store, user, id, isEarlier || named.includes(id))
    // Whoever called for help may have been some way off.
    return id === known?.venue_id && callOf(store, known.id) ? known : venue
  }
  switch (Number(locationType)) {
    case 3:
      return {
        ...nowhere,
        place: added?.location_name || added?.address_1 || '',
        ...position(added?.lat, added?.lng),
      }
    case 4: {
      const ids = (venues ?? []).map(Number)
      const found = ids.map(placed)
      return { ...nowhere, venue_id: ids.at(-1) ?? null, venue_ids: ids, ...pointOf(found.at(-1)) }
    }
    case 5:
      return { ...nowhere, place: report.notes ?? '' }
    default: {
      const id = chosen(report.venueID)
      const venue = id && placed(id)
      const point = venue ? pointOf(venue) : position(here?.store_latitude, here?.store_longitude)
      return { ...nowhere, venue_id: id ?? null, area_id: chosen(report.swasAreaID) ?? null, ...point }
    }
  }
}

/**
 * Whether somebody began this before their venues changed, or had written it by then: their device offered others. A report
 * is called by when it was begun.
 */
function precedesMove(
  store: Store,
  user: SignedIn,
  begun: unknown,
  { timeOfIncidentCreatae: written }: SentReport,
): boolean {
  const { own_changed } = store.one<{ own_changed: number }>('SELECT own_changed FROM users WHERE id = ?', [
    user.id,
  ])!
  return Math.min(chosen(begun) ?? Infinity, readMoment(written)?.valueOf() ?? Infinity) < own_changed
}

function venueOf(store: Store, user: SignedIn, id: number, isKnown: boolean): Place {
  const venue = store.one<Place>('SELECT latitude, longitude FROM venues WHERE id = ? AND org_id = ?', [
    id,
    user.organisation,
  ])
  if (!venue) throw new Refusal(422, 'This venue no longer exists.')
  if (!isKnown && seesOnlyAssigned(store, user) && !assignedVenues(store, user).includes(id)) {
    throw new Refusal(403, 'You are not assigned to this venue.')
  }
  return venue
}

const pointOf = (venue: Place | undefined) => venue && position(venue.latitude, venue.longitude)

function position(latitude: unknown, longitude: unknown) {
  const given = [latitude, longitude].every((value) => value != null && value !== '' && !isNaN(Number(value)))
  return given ? { latitude: Number(latitude), longitude: Number(longitude) } : {}
}

/** What an incident no longer says once its device sends these parts empty. */
const takenBack = ({ securityIncident, comment, signature }: SentReport) => ({
  ...(securityIncident === null && policeDetails({})),
  ...(comment === null && { description: '' }),
  ...(signature &&
    !signature.image && {
      digital_signature: undefined,
      is_digital_signature: 0,
      signature_time: undefined,
      signed_by: undefined,
    }),
})

function detailsOf({
  comment,
  signature,
  securityIncident: police,
  location_details: way,
  locationType,
  notes,
}: SentReport) {
  return {
    ...(comment && { description: comment.additionalComment ?? '' }),
    ...(signature?.image && {
      digital_signature: signature.image,
      is_digital_signature: 1,
      signature_time: signature.date,
    }),
    ...(police && policeDetails(police)),
    ...(way && {
      user_movement: way.length
        ? way.map(({ latitude, longitude }) => ({ lat: latitude, lng: longitude }))
        : undefined,
    }),
    ...(locationType !== undefined && { unknown_location_note: notes || undefined }),
  }
}

/** The answers that lists can show and search: texts and choices. */
function answersOf(store: Store, user: SignedIn, groups: DynamicAnswerList): IncidentAnswer[] {
  const questions = questionsOf(store, user.organisation)
  return groups
    .flatMap((group) => group.answer ?? [])
    .flatMap((entry) => {
      const question = questions.get(Number(entry.question_id))
      const words = question && wordsOf(question, entry)
      if (!words || question.type === questionTypes.signature) return []
      const isFormatted = question.type === questionTypes.formattedText
      return { question_id: entry.question_id, answer: isFormatted ? plain(words) : words }
    })
}

function scoreOf(groups: DynamicAnswerList): number | null {
  const scores = groups.flatMap((group) => group.answer ?? []).map(({ score }) => Number(score) || 0)
  return scores.some(Boolean) ? scores.reduce((sum, score) => sum + score, 0) : null
}
