import { constanObject } from '@/core/addresses'
import { listOf, same } from '@/core/compare'
import { offlineText } from '@/core/labels'
import { hostReachable, network } from '@/core/network'
import { FailedRequest, webRequestObject } from '@/core/requests'
import { WebRequestType } from '@/core/requestTypes'
import { fileTables } from './files'
import { change, readQueue, type Queue } from './queue'
import { isAnswered, mayGo, reasonOf, sender } from './sender'
import type { Receipt, ReportRow, SendReason, Sent } from './types'

const requestTypes: Record<SendReason, number> = {
  submit: WebRequestType.INCIDENT_REPORT_SUBMIT,
  save: WebRequestType.INCIDENT_REPORT_SAVE,
  resend: WebRequestType.INCIDENT_REPORT_LOGIN,
}

/** Receipts are kept for the reports that are still open in some page. */
const KEPT_RECEIPTS = 500

/** After so many faults of the server in a row the rest waits for another time. */
const PATIENCE = 3

const SIGNED_OUT = 'You are no longer signed in.'

/**
 * Sends all reports of the person who is signed in, in one request. When that fails though the server is there, each
 * goes by itself, so that only those that it doesn't take stay behind.
 */
export async function sendReports(reason: SendReason): Promise<Omit<Sent, 'uploads'>> {
  const user = sender()
  const sent: Omit<Sent, 'uploads'> = { receipts: [], refusals: [] }

  const send = async (rows: ReportRow[]) => {
    if (!mayGo(user)) throw new Error(network.online ? SIGNED_OUT : offlineText())
    const receipts = await post(rows, requestTypes[reason])
    await change((queue) => accept(queue, rows, receipts))
    sent.receipts.push(...receipts)
    const isConfirmed = ({ temp_id }: ReportRow) => receipts.some(({ tmp_id }) => same(tmp_id, temp_id))
    if (!rows.every(isConfirmed)) sent.failure = 'The server has not confirmed that it has the report.'
  }
  const sendTogether = async (rows: ReportRow[]) => {
    try {
      await send(rows)
      return true
    } catch (failure) {
      // What was too much for a bad connection gets through one by one.
      const isLost = failure instanceof FailedRequest && !failure.status
      if (isAnswered(failure) || (isLost && (await hostReachable()))) return false
      throw failure
    }
  }
  const sendEach = async (rows: ReportRow[]) => {
    let faults = 0
    for (const row of rows) {
      try {
        await send([row])
        faults = 0
      } catch (failure) {
        if (!isAnswered(failure)) throw failure
        const { message, status } = failure
        const isFault = status >= 500
        await change((queue) => mark(queue, row, isFault ? { failed: Date.now() } : { refusal: message }))
        if (isFault) sent.failure = message
        else sent.refusals.push({ tempId: Number(row.temp_id), message })
        if (isFault && ++faults === PATIENCE) return
      }
    }
  }

  try {
    if (!user) throw new Error(SIGNED_OUT)
    const waiting = (await readQueue()).createIncidentRequest.filter((row) => same(row.userId, user))
    const isFresh = ({ refusal, failed }: ReportRow) => !refusal && !failed
    const fresh = waiting.filter(isFresh)
    const tried = waiting.filter((row) => !isFresh(row)).sort((a, b) => (a.failed ?? 0) - (b.failed ?? 0))
    const taken = fresh.length > 1 && (await sendTogether(fresh))
    await sendEach(taken ? tried : [...fresh, ...tried])
  } catch (failure) {
    sent.failure = await reasonOf(failure)
  }
  return sent
}

async function post(rows: ReportRow[], requestType: number): Promise<Receipt[]> {
  const answer = await webRequestObject.postRequestJSON<{ data?: Receipt[] }>(
    'POST',
    constanObject.INSERT_INCIDENT_REPORT,
    { data: rows.map((row) => row.json_data) },
    requestType,
  )
  return listOf(answer?.data)
}

/** Takes out what the server has. Its id goes to the report's files, and to a report that was written anew meanwhile. */
function accept(queue: Queue, sent: ReportRow[], receipts: Receipt[]): void {
  const ids = new Map(receipts.map((receipt) => [String(receipt.tmp_id), receipt.inc_id]))
  const accepted = new Map(sent.filter((row) => ids.has(row.temp_id)).map((row) => [row.temp_id, row]))
  for (const table of fileTables) {
    queue[table] = queue[table].map((file) =>
      accepted.get(file.incidentTempId)?.files.includes(file.timeStamp)
        ? { ...file, orignalIncidentId: String(ids.get(file.incidentTempId)) }
        : file,
    )
  }
  queue.createIncidentRequest = queue.createIncidentRequest.flatMap((row) => {
    const earlier = accepted.get(row.temp_id)
    if (!earlier) return [row]
    if (earlier.written === row.written) return []
    return [{ ...row, json_data: { ...row.json_data, incidentId: ids.get(row.temp_id)! } }]
  })
  queue.reportReceipts = [...receipts, ...queue.reportReceipts].slice(0, KEPT_RECEIPTS)
}

/** Notes how the last sending of a row ended, unless it was written anew meanwhile. */
function mark(queue: Queue, sent: ReportRow, end: Pick<ReportRow, 'refusal' | 'failed'>): void {
  queue.createIncidentRequest = queue.createIncidentRequest.map((row) =>
    row.written === sent.written ? { ...row, refusal: undefined, failed: undefined, ...end } : row,
  )
}
