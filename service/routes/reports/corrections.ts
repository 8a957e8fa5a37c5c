import type { AnsweredQuestion, IncidentDetailRecord } from '../../../src/shared/registers/incidents/details'
import { incidentOf } from '../../rights'
import type { SignedIn } from '../../sessions'
import type { Store } from '../../store'
import { sentTime } from '../../times'
import { keepClaims } from '../incidentChanges/recovery'
import { lastChange } from '../incidentChanges/signature'
import { keepTrail } from '../incidentChanges/trail'
import { incidentDetails } from '../incidents/details'
import { filesOf } from './files'
import type { SentReport } from './record'
import { signedAfter, signedAnswersOf } from './signedAnswers'

/** No new signature came with a change. */
export const UNSIGNED = -1

/** Writes down what somebody has changed about an incident, if anything, and with which new signature. */
export type Correction = (signature?: SentReport['signature']) => void

/** Knows what a submitted incident says before somebody changes it. */
export function correctionOf(store: Store, user: SignedIn, id: number): Correction {
  const before = incidentOf(store, user, id)
  const told = toldOf(store, user, id)
  return (signature) => {
    const incident = incidentOf(store, user, id)
    keepClaims(store, user, before, incident)
    const now = toldOf(store, user, id)
    if (now.words === told.words) return
    const change = { name: user.name, time: sentTime(new Date()) }
    const signed = signedAfter(signedAnswersOf(incident), [told.answers, now.answers], change)
    store.run("UPDATE incidents SET details = json_set(details, '$.signed_answers', json(?)) WHERE id = ?", [
      JSON.stringify(signed),
      id,
    ])
    const last = lastChange(store, id)
    // Builds until 2.0 don't say what they had.
    const seen = Math.min(Math.max(0, Number(signature?.seen ?? last) || 0), last)
    keepTrail(store, user, id, 'report', signature ? seen : UNSIGNED)
  }
}

/** What follows from the rest or has a trail of its own. The contents of files may come later. */
const apart = [
  ...['last_updated', 'score', 'incident_files'],
  ...['civil_recovery_status', 'civil_recovery_status_id', 'civil_recovery_status_updated'],
]

/** What a report says and no page tells, or only in part. */
const untold = ['fileid', 'ban_for', 'ban_from', 'subTypes', 'userSelectedOrg']

const untoldIn = (part: unknown): unknown[] =>
  part && typeof part === 'object'
    ? Object.entries(part).flatMap(([name, value]) => (untold.includes(name) ? [value] : untoldIn(value)))
    : []

/** All that an incident says, also what the person who changes it may not see. */
function toldOf(store: Store, user: SignedIn, id: number): { words: string; answers: AnsweredQuestion[] } {
  const reader: SignedIn = Object.assign(Object.create(user), { may: () => true })
  const incident = incidentOf(store, user, id)
  const own = filesOf(store, id).filter(({ module }) => module === 1)
  // An incident that no device reported lists no files.
  const report = { fileid: own.map((file) => file.temporary_id), ...JSON.parse(incident.sent ?? '{}') }
  const record = incidentDetails(store, reader, incident, '') as unknown as IncidentDetailRecord
  return { words: wordsOf([record, untoldIn(report)]), answers: record.dyn_question_answer ?? [] }
}

/** The same text for the same content, however it is ordered and whichever empty values stand in it. */
function wordsOf(value: unknown): string {
  if (value == null || value === '') return ''
  if (typeof value !== 'object') return JSON.stringify(String(value))
  const isList = Array.isArray(value)
  const parts = Object.entries(value).flatMap(([name, part]) => {
    const words = apart.includes(name) ? '' : wordsOf(part)
    return words ? [isList ? words : `${name}: ${words}`] : []
  })
  return parts.length ? `{${parts.sort().join()}}` : ''
}
