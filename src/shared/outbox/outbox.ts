import { reactive, watch } from 'vue'
import { same } from '@/core/compare'
import { getUniqueId, type Id } from '@/core/ids'
import { keys } from '@/core/keys'
import { log } from '@/core/log'
import { hostReachable, network } from '@/core/network'
import { dropFiles, fileTables, hasReport, heldFiles, rowOf, wasTakenOut } from './files'
import { change, readQueue } from './queue'
import { sendFilesToServer } from './sendFiles'
import { sendReports } from './sendReports'
import { sender } from './sender'
import { Turns } from './turns'
import type { NewFile, Outbox, QueuedReport, Receipt, ReportRow, SendReason, Sent } from './types'
import { nothingWaits, waitingOf } from './waiting'

const AGAIN = 60_000

/** The outbox of this device. All its pages share the rows; everything else is only remembered by this page. */
export class DeviceOutbox implements Outbox {
  readonly state = reactive(nothingWaits())
  private receipts = new Map<string, Receipt>()
  /** Of the next sending. */
  private reason: SendReason = 'resend'
  private atWork = 0
  /** A page belongs to whoever opened it, even when somebody else has just signed in in another window. */
  private writer = () => keys.get('userId')
  private readonly reportTurns = new Turns('send reports', () => this.send())
  private readonly fileTurns = new Turns('send files', () => this.upload())

  addFile(file: NewFile): Promise<void> {
    const table = file.quickAdd ? 'createQuickReportFiles' : 'createReportFiles'
    const row = rowOf(file, this.writer())
    return change((queue) => {
      queue.keep(row.filePath, file.content)
      queue[table] = [...queue[table].filter((other) => other.filePath !== row.filePath), row]
    })
  }

  removeFile(id: Id): Promise<void> {
    return change((queue) => {
      const held = heldFiles(queue)
      dropFiles(queue, (file) => same(file.timeStamp, id) && !hasReport(file) && !held.has(file.timeStamp))
      // What an earlier writing holds goes with the next one.
      queue.createReportFiles = queue.createReportFiles.map((file) =>
        same(file.timeStamp, id) ? { ...file, removed: true } : file,
      )
    })
  }

  async enqueue(report: QueuedReport, files: Id[], changes = false): Promise<void> {
    // Browsers that run out of space clear what nobody asked them to keep.
    void globalThis.navigator?.storage?.persist()
    const temp_id = String(report.incidentTempId)
    await change((queue) => {
      dropFiles(queue, (file) => file.incidentTempId === temp_id && wasTakenOut(file, files))
      const earlier = queue.createIncidentRequest.find((row) => row.temp_id === temp_id)
      const known = queue.reportReceipts.find((receipt) => same(receipt.tmp_id, temp_id))
      const row = {
        json_data: known ? { ...report, incidentId: known.inc_id } : report,
        temp_id,
        insertType: earlier?.insertType ?? report.insertType,
        userId: this.writer(),
        written: getUniqueId(),
        changes,
        files: fileTables
          .flatMap((table) => queue[table])
          .filter((file) => file.incidentTempId === temp_id)
          .map((file) => file.timeStamp),
      }
      queue.createIncidentRequest = earlier
        ? queue.createIncidentRequest.map((other) => (other === earlier ? row : other))
        : [...queue.createIncidentRequest, row]
    })
    await this.refresh()
  }

  flush(reason: SendReason): Promise<Sent> {
    if (reason !== 'resend') this.reason = reason
    return this.reportTurns.run()
  }

  async waiting(tempId: number) {
    return (await readQueue()).createIncidentRequest.find((row) => same(row.temp_id, tempId))
  }

  receipt(tempId: number): Receipt | undefined {
    return this.receipts.get(String(tempId))
  }

  discard(tempId: number): Promise<void> {
    return this.drop(tempId, ({ refusal }) => refusal === undefined)
  }

  withdraw(tempId: number): Promise<void> {
    return this.drop(tempId, () => false)
  }

  /** Gives up a file that the server doesn't take. */
  async deleteFile(path: string): Promise<void> {
    await change((queue) => dropFiles(queue, (file) => file.filePath === path))
    await this.refresh()
  }

  private async drop(tempId: number, stays: (row: ReportRow) => boolean): Promise<void> {
    await change((queue) => {
      queue.createIncidentRequest = queue.createIncidentRequest.filter(
        (row) => !same(row.temp_id, tempId) || stays(row),
      )
      const held = heldFiles(queue)
      dropFiles(
        queue,
        (file) => same(file.incidentTempId, tempId) && !hasReport(file) && !held.has(file.timeStamp),
      )
    })
    await this.refresh()
  }

  /**
   * Sends whatever waits for as long as this page is open: now, when the server can be reached again, and every minute
   * what a passing fault held up. Each page calls it once.
   */
  async start(): Promise<void> {
    const user = keys.get('userId')
    this.writer = () => user
    await this.refresh()
    const send = (online: boolean) => {
      if (online) void this.flush('resend')
    }
    watch(() => network.online, send, { immediate: true })
    setInterval(() => {
      if (this.isHeldUp) void hostReachable().then(send)
    }, AGAIN)
    // Another page may have sent or written something.
    addEventListener('visibilitychange', () => void this.refresh())
  }

  /** Something waits that the server has not refused. */
  private get isHeldUp(): boolean {
    const { reports, refusals, files, refusedFiles } = this.state
    return reports > refusals.length || files > refusedFiles.length
  }

  private async send(): Promise<Sent> {
    const { reason } = this
    this.reason = 'resend'
    const sent = await this.work(() => sendReports(reason))
    this.state.failure = sent.failure ?? ''
    const uploads = this.fileTurns.run().then(() => {
      if (reason === 'resend') this.state.delivered += sent.receipts.length
    })
    return { ...sent, uploads }
  }

  private async upload(): Promise<void> {
    await this.work(sendFilesToServer).catch((failure) =>
      log.error(`The files could not be sent: ${failure}`),
    )
  }

  private async work<T>(send: () => Promise<T>): Promise<T> {
    this.state.sending = ++this.atWork > 0
    try {
      return await send()
    } finally {
      await this.refresh()
      this.state.sending = --this.atWork > 0
    }
  }

  /** Reads what waits, also what other pages wrote. */
  private async refresh(): Promise<void> {
    const queue = await readQueue()
    this.receipts = new Map(
      queue.reportReceipts.map((receipt) => [String(receipt.tmp_id), receipt] as const).reverse(),
    )
    Object.assign(this.state, waitingOf(queue, sender()))
  }
}

export const outbox = new DeviceOutbox()
