import { constanObject } from '@/core/addresses'
import { listOf, same } from '@/core/compare'
import { offlineText } from '@/core/labels'
import { failureText } from '@/core/failure'
import { pageKey } from '@/core/ids'
import { isCutOff } from '@/core/network'
import { UNANSWERED } from '@/core/patience'
import { FailedRequest, isGone, webRequestObject } from '@/core/requests'
import { WebRequestType } from '@/core/requestTypes'
import { wholeRows } from './apart'
import { dropFiles, fileTables, heldFiles } from './files'
import { change, readQueue, type Queue } from './queue'
import { Ended, FAULTS, heldBy, inTurn, isDue, isFresh, mayGo, sender, verdictOn } from './sender'
import type { QueuedReport, Receipt, ReportRow, SendReason, Sent } from './types'

const requestTypes: Record<SendReason, number> = {
  submit: WebRequestType.INCIDENT_REPORT_SUBMIT,
  save: WebRequestType.INCIDENT_REPORT_SAVE,
  resend: WebRequestType.INCIDENT_REPORT_LOGIN,
}

/** Receipts are kept for the reports that are still open in some page. */
const KEPT_RECEIPTS = 500

const SIGNED_OUT = 'You are no longer signed in.'
export const UNCONFIRMED = 'The server has not confirmed that it has the report.'

/** What a sending is to know of those that asked for it. */
interface Wanted {
  /** Also what was refused or rests a while. */
  everything: boolean
  /** Somebody has written something since, and waits for the next sending. */
  isAwaited: () => boolean
  /** Hears the own ids of the reports that go out next. */
  onPost: (ids: string[]) => void
  layOver?: LayOver
}

type LayOver = (row: ReportRow) => Promise<QueuedReport>

const isAtServer = ({ json_data }: ReportRow) => Number(json_data.incidentId) > 0

/** Others may have worked on what the server has: only what was changed here goes out, laid over the rest. */
export const recordOf = async (row: ReportRow, layOver?: LayOver): Promise<QueuedReport> =>
  row.state && !row.quickAdd && isAtServer(row) && layOver ? layOver(row) : row.json_data

/**
 * Sends the new reports of the person who is signed in, in one request. When that fails though the server is there, each
 * goes by itself, so that only those stay behind that don't get through. What stayed behind before comes last.
 */
export async function sendReports(
  reason: SendReason,
  { everything, isAwaited, onPost, layOver }: Wanted,
): Promise<Omit<Sent, 'uploads'>> {
  const user = sender()
  const sent: Omit<Sent, 'uploads'> = { receipts: [], refusals: [] }

  const send = async (waiting: ReportRow[]) => {
    const rows = await wholeRows(waiting)
    if (!rows.length) return
    if (!mayGo(user)) throw new Ended(isCutOff() ? offlineText() : SIGNED_OUT)
    onPost(rows.map(({ temp_id }) => temp_id))
    const reports = rows.map((row) => recordOf(row, layOver))
    const receipts = await post(await Promise.all(reports), reason, isAwaited)
    await change((queue) => accept(queue, rows, receipts, user))
    sent.receipts.push(...receipts)
    const isConfirmed = ({ temp_id }: ReportRow) => receipts.some(({ tmp_id }) => same(tmp_id, temp_id))
    if (!rows.every(isConfirmed)) sent.failure = UNCONFIRMED
  }
  const sendTogether = async (rows: ReportRow[]) => {
    try {
      await send(rows)
      return true
    } catch (failure) {
      if ((await verdictOn(failure)) === 'ended') throw failure
      return false
    }
  }
  const sendEach = async (rows: ReportRow[]) => {
    let faults = 0
    for (const row of rows) {
      if (!isFresh(row) && isAwaited()) return
      try {
        await send([row])
        faults = 0
      } catch (failure) {
        const verdict = await verdictOn(failure)
        if (verdict === 'ended') throw failure
        const message = failureText(failure)
        const gone = isGone(failure) && Number(row.json_data.incidentId) > 0
        await change((queue) => {
          const arrived = arrivedBefore(failure)
          if (arrived) acceptEarlier(queue, row, arrived, user)
          mark(queue, row, { ...heldBy(verdict, failure, row), gone })
        })
        if (verdict === 'refused') {
          sent.refusals.push({ tempId: Number(row.temp_id), message })
          continue
        }
        sent.failure = message
        if (++faults === FAULTS) return
      }
    }
  }

  try {
    if (!user) throw new Error(SIGNED_OUT)
    // The sign-in page has no form to lay anything over; that waits for the main page.
    const waiting = (await readQueue()).createIncidentRequest.filter(
      (row) => same(row.userId, user) && (layOver || !isAtServer(row)),
    )
    const fresh = waiting.filter(isFresh)
    const held = inTurn(waiting.filter((row) => !isFresh(row) && (everything || isDue(row))))
    const taken = fresh.length > 1 && (await sendTogether(fresh))
    await sendEach(taken ? held : [...fresh, ...held])
  } catch (failure) {
    sent.failure = failureText(failure)
  }
  return sent
}

/** In milliseconds, without anything going out or coming in. */
const SILENCE = 20_000

/** Newer reports don't wait for an answer that stays away: the server will know these when they come again. */
export async function post(
  data: QueuedReport[],
  reason: SendReason,
  isAwaited = () => false,
): Promise<Receipt[]> {
  const ended = new AbortController()
  const giveWay = () => isAwaited() && ended.abort(new Error(UNANSWERED))
  let timer = setInterval(giveWay, SILENCE)
  const onProgress = () => {
    clearInterval(timer)
    timer = setInterval(giveWay, SILENCE)
  }
  try {
    const answer = await webRequestObject.postRequestJSON<{ data?: Receipt[] }>(
      'POST',
      constanObject.INSERT_INCIDENT_REPORT,
      { data, page: pageKey },
      requestTypes[reason],
      { upload: true, signal: ended.signal, onProgress },
    )
    return listOf(answer?.data)
  } finally {
    clearInterval(timer)
  }
}

/** Takes out what the server has. Its id goes to the report's files, and to a report that was written anew meanwhile. */
export function accept(queue: Queue, sent: ReportRow[], receipts: Receipt[], userId: string): void {
  const ids = new Map(receipts.map((receipt) => [String(receipt.tmp_id), receipt.inc_id]))
  const accepted = new Map(sent.filter((row) => ids.has(row.temp_id)).map((row) => [row.temp_id, row]))
  for (const table of fileTables) {
    queue[table] = queue[table].map((file) =>
      accepted.get(file.incidentTempId)?.files.includes(file.timeStamp)
        ? { ...file, orignalIncidentId: String(ids.get(file.incidentTempId)), refusal: undefined }
        : file,
    )
  }
  queue.createIncidentRequest = queue.createIncidentRequest.flatMap((row) => {
    const earlier = accepted.get(row.temp_id)
    if (!earlier) return [row]
    if (earlier.written === row.written) return []
    const json_data = { ...row.json_data, incidentId: ids.get(row.temp_id)! }
    return [{ ...row, json_data, arrived: earlier.json_data.timeOfIncidentCreatae }]
  })
  // A draft may still want what it set aside.
  const submitted = [...accepted.values()].filter(({ json_data }) => json_data.insertType === 'submit')
  const left = new Set(submitted.flatMap(({ aside = [] }) => aside))
  const held = heldFiles(queue)
  dropFiles(queue, ({ timeStamp: id }) => left.has(id) && !held.has(id))
  const kept = receipts.map((receipt) => {
    const { written, json_data } = accepted.get(String(receipt.tmp_id)) ?? {}
    const { timeOfIncidentCreatae, form_key, insertType } = json_data ?? {}
    return { ...receipt, userId, written, timeOfIncidentCreatae, form_key, insertType, untold: true }
  })
  queue.reportReceipts = [...kept, ...queue.reportReceipts].slice(0, KEPT_RECEIPTS)
}

/** The writing before a refused one, whose answer got lost: the server has it, and waits for its files. */
interface Arrived extends Pick<QueuedReport, 'timeOfIncidentCreatae' | 'insertType'> {
  inc_id: number
  files: string[]
}

const arrivedBefore = (failure: unknown) =>
  failure instanceof FailedRequest ? (failure.responseJSON.arrived as Arrived | undefined) : undefined

function acceptEarlier(queue: Queue, row: ReportRow, arrived: Arrived, userId: string): void {
  const { inc_id, files, ...writing } = arrived
  const earlier = { ...row, written: 0, files, aside: [], json_data: { ...row.json_data, ...writing } }
  accept(queue, [earlier], [{ inc_id, tmp_id: row.temp_id }], userId)
}

/** Notes how the last sending of a row ended, unless it was written anew meanwhile. */
function mark(queue: Queue, sent: ReportRow, end: Partial<ReportRow>): void {
  queue.createIncidentRequest = queue.createIncidentRequest.map((row) =>
    row.written === sent.written ? { ...row, ...end } : row,
  )
}
