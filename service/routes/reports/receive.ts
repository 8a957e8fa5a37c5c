import { same } from '../../../src/core/compare'
import { modules } from '../../../src/core/modules'
import type { DynamicAnswerList } from '../../../src/shared/questions/answers'
import { questionTypes } from '../../../src/shared/questions/questionTypes'
import { incidentStatus } from '../../data/fixed/choices'
import { saveIncident, type IncidentAnswer } from '../../data/incidents/save'
import { linkRecords } from '../../data/links'
import { tellOfReport } from '../../data/messages/report'
import { receiveOnce, type Received } from '../../receivedReports'
import { Refusal } from '../../refusal'
import {
  categoryOf,
  incidentOf,
  isOwnDraft,
  maySee,
  mayWrite,
  mustEdit,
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
import { placeOf, withoutPlace } from './place'
import { policeDetails } from './police'
import { questionsOf, wordsOf } from './questions'
import { chosenId, ownIdOf, ownView, type SentReport } from './record'
import { tellingOfEarlier } from './unheard'
import { changesTo, isOwnReport, mayWriteOn } from './withheld'

const NORMAL = 2
const MINOR = 1

/** Takes a report that a device sent. Answers what the device pairs it by. */
export function receiveReport(store: Store, user: SignedIn, sent: SentReport) {
  const { incidentTempId: temporaryId, timeOfIncidentCreatae: writtenAt } = sent
  if (!chosenId(temporaryId)) {
    // A page of a build until 2.0, still open beside a newer one, has half of it.
    throw new Refusal(422, 'The report has no id of its own. Please reload the page, then it is sent again.')
  }
  const writing = {
    module: modules.incidentReport,
    temporaryId: ownIdOf(sent),
    writtenAt,
    sent: ownView(sent),
  }
  let noteChange: (() => void) | undefined
  const id = receiveOnce(store, user, writing, (earlier) => {
    const filed = tellingOfEarlier(store, sent, earlier, () => fileReport(store, user, sent, earlier))
    noteChange = filed.noteChange
    // How people were hurt comes with the device's own id alone.
    if (sent.form_key) {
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
  const incident = chosenId(sent.incidentId)
    ? incidentOf(store, user, sent.incidentId)
    : earlier && store.one<StoredIncident>('SELECT * FROM incidents WHERE id = ?', [earlier.record_id])
  const submitted = incident?.status === incidentStatus.draft ? undefined : incident
  const isDraft = !submitted && sent.insertType === 'save'
  const isNew = !submitted && !isDraft
  const temporary_id = sent.incidentTempId ? String(sent.incidentTempId) : null
  const isOwn = incident && isOwnReport(user, incident, temporary_id)
  const isUntouched = isOwn && incident.updated === earlier?.filedAt && !isInUse(store, incident.id, user.id)
  const isCorrection = submitted && !isUntouched

  const before = incident ? withLinked(store, incident.id, JSON.parse(incident.sent ?? '{}')) : {}
  const {
    changes: { signature, ...changes },
    theirs,
  } = incident ? changesTo(store, user, incident, before, sent, earlier) : { changes: sent, theirs: [] }
  const details = JSON.parse(incident?.details ?? '{}') as Record<string, unknown>
  // Whoever sends back what somebody drew has not signed.
  const isSignedAnew = !!signature?.image && signature.image !== details.digital_signature
  // What was signed once stays so until somebody signs anew.
  if (signature && (isSignedAnew || !isCorrection)) {
    Object.assign(changes, { signature: { ...signature, seen: undefined } })
  }
  const merged: SentReport = { ...withoutPlace(before, changes), ...impliedAnswers(changes), ...changes }

  const classes = classificationOf(merged, isDraft, incident)
  const writesOn = incident && mayWriteOn(store, user, incident, temporary_id, earlier)
  checkRights(store, user, writesOn ? undefined : incident, classes.category_id)
  if (!isDraft) checkClassification(store, user, classes, submitted)
  const correction = isCorrection ? correctionOf(store, user, submitted.id) : undefined
  const report = isDraft ? merged : withRecords(store, user, merged, theirs)

  const now = sentTime(new Date())
  const products = goodsOf(store, user.organisation, changes)
  const id = saveIncident(
    store,
    {
      ...(incident ? { id: incident.id } : { created: now }),
      // Under this one its writer goes on who hasn't heard that it arrived.
      ...((!incident || isNew) && { temporary_id }),
      org_id: user.organisation,
      title: report.report_title ?? incident?.title ?? '',
      date: timeOf(report.date, incident?.date) ?? now,
      finish_date: report.finish_date === '' ? null : timeOf(report.finish_date, incident?.finish_date),
      updated: now,
      ...classes,
      // People may have rated it otherwise in its category.
      ...(classes.category_id !== submitted?.category_id &&
        ratingOf(store, user, classes.category_id, incident)),
      status: submitted?.status ?? (isDraft ? incidentStatus.draft : incidentStatus.open),
      score: report.dynamicQues && scoreOf(report.dynamicQues),
      reporter_id: incident?.reporter_id ?? user.id,
      ...placeOf(store, user, report, incident),
      details: {
        ...details,
        ...(incident && takenBack(changes)),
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
  if (!same(other, before.linked_incident_id)) linkIncident(store, user, id, chosenId(other))
  linkNamed(store, user, id, report, before)
  if (submitted && isOwn) correctRecords(store, user, report, before)
  joinInjuries(store, user, id, report, before, theirs)
  if (!isDraft) givePictures(store, user, id, report)
  // Whoever goes on with what they sent as a new report has seen no change of it, unless they say so.
  const seen = signature?.seen ?? (isOwn ? 0 : undefined)
  const noteChange = () => correction?.(isSignedAnew ? { ...signature, seen } : undefined)
  return { id, filedAt: now, isNew, noteChange }
}

/** Builds until 2.0 name vehicles without saying that there are any, where somebody had said no. */
const impliedAnswers = ({ vehicle, linked_vehicle_incident }: SentReport): SentReport => ({
  ...(vehicle?.length && { areVehicleInvolved: 'yes' }),
  ...(linked_vehicle_incident?.length && { vehicleIncident: 'yes' }),
})

/** Devices know times to the minute, so one that nobody changed keeps its seconds. */
function timeOf(sent: string | undefined, before: string | null | undefined) {
  const time = sentTime(sent)
  return time && time.slice(0, 16) !== before?.slice(0, 16) ? time : before
}

/** Joins a report to the incident that it was started from. One that its writer can't see holds nothing up. */
function linkIncident(store: Store, user: SignedIn, id: number, other: number | undefined): void {
  const sql = 'SELECT * FROM incidents WHERE id = ? AND org_id = ?'
  const incident = other && store.one<StoredIncident>(sql, [other, user.organisation])
  if (!incident || !maySee(store, user, incident)) return
  linkRecords(store, [modules.incidentReport, id], [modules.incidentReport, other])
}

function checkRights(
  store: Store,
  user: SignedIn,
  incident: StoredIncident | undefined,
  category: number | null,
): void {
  if (incident) mustEdit(store, user, incident)
  const action = incident && !isOwnDraft(user, incident) ? 'edit' : 'add'
  if (!mayWrite(store, user, action, category)) {
    throw new Refusal(403, 'You are not allowed to write reports of this category.')
  }
}

type Classification = Pick<StoredIncident, 'category_id' | 'outcome_id' | 'type_id'>

function classificationOf(report: SentReport, isDraft: boolean, incident?: StoredIncident): Classification {
  // A draft may have lost what it was, with another category.
  const idOf = (sent: unknown, known: number | null = null) =>
    chosenId(sent) ?? (isDraft && sent !== undefined ? null : known)
  return {
    category_id: chosenId(report.categoryID) ?? incident?.category_id ?? null,
    outcome_id: idOf(report.outcomeID, incident?.outcome_id),
    type_id: idOf(report.typeId, incident?.type_id),
  }
}

function checkClassification(
  store: Store,
  user: SignedIn,
  { category_id, outcome_id, type_id }: Classification,
  submitted?: StoredIncident,
): void {
  const isAsBefore =
    category_id === submitted?.category_id &&
    outcome_id === submitted.outcome_id &&
    type_id === submitted.type_id
  // What was reported once may be corrected, though nobody could report it so any more.
  if (isAsBefore) return
  const { category, outcome, type } = classification(store, user)
  const inCategory = category.find((one) => one.pk_incident_category === category_id)
  const inOutcome = outcome.find(
    (one) => one.id_otc === outcome_id && inCategory?.outcomeId.includes(one.id_otc),
  )
  if (!type.some((one) => one.id_it === type_id && inOutcome?.typeId.includes(one.id_it))) {
    throw new Refusal(422, 'The report needs a category with one of its outcomes and types.')
  }
}

/** How urgent and how severe it is, where its category says so. */
function ratingOf(store: Store, user: SignedIn, category_id: number | null, incident?: StoredIncident) {
  const category = categoryOf(store, user, category_id)
  return {
    priority: category?.priority ? (incident?.priority ?? NORMAL) : null,
    severity: category?.severity ? (incident?.severity ?? MINOR) : null,
  }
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
