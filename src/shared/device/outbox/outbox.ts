import { reactive, shallowRef, watch } from 'vue'
import { same } from '@/core/compare'
import { serverTime } from '@/core/dates'
import { failureText } from '@/core/failure'
import { getUniqueId, randomKey, type Id } from '@/core/ids'
import { keys } from '@/core/keys'
import { log } from '@/core/log'
import { hostReachable, isCutOff, network } from '@/core/network'
import { inTime, UNANSWERED } from '@/core/patience'
import { FileUploadModuleId } from '@/core/requestTypes'
import { spinner } from '@/core/spinner'
import { tell } from '@/ui/notices'
import { dropFiles, dropLoose, fileTables, hasReport, heldFiles, rowOf, wasTakenOut } from './files'
import { change, dropRow, readQueue, type Queue, type Tables } from './queue'
import { sendAtOnce } from './sendAtOnce'
import { sendFilesToServer } from './sendFiles'
import { recordOf, sendReports } from './sendReports'
import { isDue, mayGo, sender } from './sender'
import { Standing } from './standing'
import { markStrays } from './strays'
import { Turns } from './turns'
import type {
  FileRow,
  Held,
  InsertType,
  KeptReceipt,
  NewFile,
  Outbox,
  QueuedReport,
  Receipt,
  ReportRow,
  SendReason,
  Sent,
} from './types'
import { nothingWaits, waitingOf } from './waiting'

const AGAIN = 60_000

/** In milliseconds. A page that closes sooner has told nobody that their report arrived. */
const READING = 2000

/** The outbox of this device. All its pages share the rows; everything else is only remembered by this page. */
export class DeviceOutbox implements Outbox {
  readonly state = reactive(nothingWaits())
  /** Makes of changes that are about to go what the server is to get; see src/report/layOver.ts. */
  layOver?: (row: ReportRow) => Promise<QueuedReport>
  /** What waits and what the server answered, by the reports' own ids, as this page last read it. */
  private readonly read = shallowRef({
    rows: new Map<string, ReportRow>(),
    receipts: new Map<string, KeptReceipt>(),
  })
  /** Of what the device had no room for; only this page knows of it, and of these files. */
  private readonly arrived = new Map<string, KeptReceipt>()
  private readonly unkept = new Map<string, NewFile>()
  /** Of the next sending. */
  private reason: SendReason = 'resend'
  private everything = false
  private allFiles = false
  /** The report that was written last on this page. */
  private last = ''
  /** Reports whose writers see here themselves how their sending ends. */
  private readonly followed = new Set<string>()
  private atWork = 0
  /** A page belongs to whoever opened it, even when somebody else has just signed in in another window. */
  private writer = () => keys.get('userId')
  private readonly reportTurns = new Turns('send reports', () => this.send())
  private readonly fileTurns = new Turns('send files', (awaited) => this.upload(awaited))

  async addFile(file: NewFile): Promise<void> {
    await change((queue) => this.keep(queue, 'createReportFiles', file)).catch((failure) => {
      if (isCutOff()) throw failure
      this.unkept.set(String(file.id), file)
      tell('This device has no room for this file. Please submit your report before you close it.', 'failure')
    })
  }

  /** Keeps a file that the server doesn't take and that no form holds: it is shown to its owner, who decides. */
  async keepStray(id: Id, content: Blob, refusal: string): Promise<void> {
    const file = { id, content, reportId: 0, moduleId: FileUploadModuleId.FILE_UPLOAD }
    await change((queue) => this.keep(queue, 'createReportFiles', file, { refusal }))
    await this.refresh()
  }

  private keep(queue: Queue, table: (typeof fileTables)[number], file: NewFile, held: Held = {}): void {
    const row = { ...rowOf(file, this.writer()), ...held }
    queue.keep(row.filePath, file.content)
    queue[table] = [...queue[table].filter((other) => other.filePath !== row.filePath), row]
  }

  removeFile(id: Id): Promise<void> {
    this.unkept.delete(String(id))
    return change((queue) => {
      // What an earlier writing holds goes with the next one.
      const held = heldFiles(queue)
      dropFiles(queue, (file) => same(file.timeStamp, id) && !hasReport(file) && !held.has(file.timeStamp))
    })
  }

  async enqueue(
    report: QueuedReport,
    files: (Id | NewFile)[],
    kind: Pick<ReportRow, 'changes' | 'state' | 'quickAdd'> = {},
    aside: Id[] = [],
  ): Promise<string> {
    // Browsers that run out of space clear what nobody asked them to keep.
    void globalThis.navigator?.storage?.persist()
    const temp_id = String(report.incidentTempId)
    const ids = files.map((file) => (typeof file === 'object' ? file.id : file))
    const all = files.map((file) => this.unkept.get(String(file)) ?? file)
    let row: ReportRow
    try {
      row = await change((queue) => {
        const table = kind.quickAdd ? 'createQuickReportFiles' : 'createReportFiles'
        for (const file of all) if (typeof file === 'object') this.keep(queue, table, file)
        dropFiles(queue, (file) => file.incidentTempId === temp_id && wasTakenOut(file, [...ids, ...aside]))
        const isAside = ({ timeStamp }: FileRow) => aside.some((id) => same(id, timeStamp))
        queue.createReportFiles = queue.createReportFiles.map((file) =>
          isAside(file) ? { ...file, orignalIncidentId: '-1' } : file,
        )
        const row = this.rowFor(queue, report, kind, aside)
        const isEarlier = (other: ReportRow) => other.temp_id === temp_id
        queue.createIncidentRequest = queue.createIncidentRequest.some(isEarlier)
          ? queue.createIncidentRequest.map((other) => (isEarlier(other) ? row : other))
          : [...queue.createIncidentRequest, row]
        return row
      })
    } catch (failure) {
      log.error(`The report could not be written: ${failure}`)
      if (!mayGo(this.writer())) throw failure
      row = this.rowFor(await readQueue(), report, kind, aside)
      const send = async () => sendAtOnce(row, await recordOf(row, this.layOver), all)
      const { insertType } = row.json_data
      this.arrived.set(temp_id, { ...(await spinner.during(send)), insertType })
    }
    for (const id of ids) this.unkept.delete(String(id))
    this.last = temp_id
    await this.refresh()
    return row.json_data.timeOfIncidentCreatae!
  }

  /** This writing of a report, which goes on under the key and the number of the one before. */
  private rowFor(
    queue: Tables,
    report: QueuedReport,
    kind: Pick<ReportRow, 'changes' | 'state' | 'quickAdd'>,
    aside: Id[],
  ): ReportRow {
    const temp_id = String(report.incidentTempId)
    const earlier = queue.createIncidentRequest.find((row) => row.temp_id === temp_id)
    const known = queue.reportReceipts.find((receipt) => same(receipt.tmp_id, temp_id))
    const before = earlier?.json_data ?? known
    const own = {
      timeOfIncidentCreatae: timeAfter(before?.timeOfIncidentCreatae),
      // Reports begun until 2.0 go on without one, or with one that their form doesn't know.
      form_key: before ? before.form_key : (report.form_key ?? randomKey()),
    }
    return {
      json_data: { ...report, ...own, ...(known && { incidentId: known.inc_id }) },
      temp_id,
      insertType: earlier?.insertType ?? report.insertType,
      userId: this.writer(),
      written: getUniqueId(),
      arrived: known?.timeOfIncidentCreatae,
      ...kind,
      files: fileTables
        .flatMap((table) => queue[table])
        .filter((file) => file.incidentTempId === temp_id)
        .map((file) => file.timeStamp)
        .filter((id) => !aside.some((one) => same(one, id))),
      aside: aside.map(String),
    }
  }

  flush(reason: SendReason): Promise<Sent> {
    if (reason === 'resend') this.everything = true
    else this.reason = reason
    const sending = this.reportTurns.run().catch((failure) => failed(failureText(failure)))
    const sent = inTime(sending).then((sent) => {
      if (sent) return sent
      const uploads = sending.then(({ uploads }) => uploads)
      return { ...failed(UNANSWERED), uploads, later: sending }
    })
    if (reason !== 'resend') void this.follow(this.last, sent)
    return sent
  }

  /** Whoever submits a report reads in its form that it has arrived, if it does so while they wait. */
  private async follow(report: string, sending: Promise<Sent>): Promise<void> {
    this.followed.add(report)
    const { receipts } = await sending
    if (receipts.some(({ tmp_id }) => same(tmp_id, report))) {
      await new Promise((read) => setTimeout(read, READING))
      await this.told(report)
    }
    this.followed.delete(report)
  }

  /** Notes that the writer of a report knows that it has arrived, or of all that `state.delivered` counts. */
  async told(report?: string): Promise<void> {
    const user = sender()
    const isMeant = ({ tmp_id }: Receipt) =>
      report ? same(tmp_id, report) : !this.followed.has(String(tmp_id))
    await change((queue) => {
      queue.reportReceipts = queue.reportReceipts.map((receipt) =>
        same(receipt.userId, user) && isMeant(receipt) ? { ...receipt, untold: false } : receipt,
      )
    }).catch((failure) => log.error(`The receipts could not be marked: ${failure}`))
    await this.refresh()
  }

  async waiting(tempId: number) {
    return (await readQueue()).createIncidentRequest.find((row) => same(row.temp_id, tempId))
  }

  receipt(tempId: number): KeptReceipt | undefined {
    return this.read.value.receipts.get(String(tempId)) ?? this.arrived.get(String(tempId))
  }

  standing(tempId: number, known?: InsertType): Standing {
    const id = String(tempId)
    const row = this.read.value.rows.get(id)
    const { inc_id, insertType = known } = this.receipt(tempId) ?? {}
    // A draft that is gone never arrived.
    const arrived = inc_id === -1 || row?.gone ? undefined : insertType
    return new Standing(row, arrived, this.state.underway.includes(id))
  }

  async discard(tempId: number): Promise<void> {
    await change((queue) => dropLoose(queue, tempId))
    await this.refresh()
  }

  async withdraw(tempId: number): Promise<void> {
    await change((queue) => {
      dropRow(queue, tempId)
      dropLoose(queue, tempId)
    })
    await this.refresh()
  }

  /** Gives up a file that the server doesn't take. */
  async deleteFile(path: string): Promise<void> {
    await change((queue) => dropFiles(queue, (file) => file.filePath === path))
    await this.refresh()
  }

  /**
   * Sends whatever waits for as long as this page is open: now, when the server can be reached again, and every minute
   * what a passing fault held up. Each page calls it once.
   */
  async start(): Promise<void> {
    const user = keys.get('userId')
    this.writer = () => user
    await markStrays(user).catch((failure) => log.error(`Files without a report were not found: ${failure}`))
    await this.refresh()
    watch(
      () => network.online,
      (online) => online && void this.flush('resend'),
      { immediate: true },
    )
    setInterval(() => void this.sendDue(), AGAIN)
    // Another page may have sent or written something.
    addEventListener('visibilitychange', () => document.hidden || void this.refresh())
  }

  private async sendDue(): Promise<void> {
    try {
      const { createIncidentRequest: reports, ...queue } = await readQueue()
      const files = fileTables.flatMap((table) => queue[table]).filter(hasReport)
      const isWaiting = [...reports, ...files].some((row) => same(row.userId, sender()) && isDue(row))
      if (isWaiting && (await hostReachable())) await this.reportTurns.run()
    } catch (failure) {
      log.error(`What waits could not be sent: ${failure}`)
    }
  }

  private async send(): Promise<Sent> {
    const { reason, everything } = this
    this.reason = 'resend'
    this.everything = false
    const sent = await this.work(() =>
      sendReports(reason, {
        everything,
        isAwaited: () => this.reportTurns.isAwaited,
        onPost: (ids) => (this.state.underway = ids),
        layOver: this.layOver,
      }),
    ).finally(() => (this.state.underway = []))
    this.state.failure = sent.failure ?? ''
    this.allFiles ||= everything
    return { ...sent, uploads: this.fileTurns.run() }
  }

  private async upload(awaited: Promise<void>): Promise<void> {
    const everything = this.allFiles
    this.allFiles = false
    const onEnd = () => this.refresh()
    await this.work(() => sendFilesToServer({ everything, awaited, onEnd })).catch((failure) =>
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

  /** Reads what waits, also what other pages wrote. What is shown stays as it is when the device can't be read. */
  async refresh(): Promise<void> {
    const queue = await readQueue().catch((failure) => log.error(`What waits could not be read: ${failure}`))
    if (!queue) return
    this.read.value = {
      rows: new Map(queue.createIncidentRequest.map((row) => [row.temp_id, row])),
      receipts: new Map(
        queue.reportReceipts.map((receipt) => [String(receipt.tmp_id), receipt] as const).reverse(),
      ),
    }
    Object.assign(this.state, waitingOf(queue, sender(), this.followed))
  }
}

const failed = (failure: string): Sent => ({
  receipts: [],
  refusals: [],
  failure,
  uploads: Promise.resolve(),
})

/** Now, or a second after the last writing: the clock may have been put back, or two follow at once. */
function timeAfter(before = ''): string {
  const now = serverTime()
  if (now > before) return now
  // As if in Greenwich: where summer time ends, an hour comes twice.
  const next = new Date(Date.parse(`${before.replace(' ', 'T')}Z`) + 1000)
  return next.toISOString().slice(0, 19).replace('T', ' ')
}

export const outbox = new DeviceOutbox()
