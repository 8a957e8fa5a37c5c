import { del, get, getMany } from 'idb-keyval'
import { isOn, same } from '@/core/compare'
import { atOnce, device } from '@/core/device/store'
import type { Id } from '@/core/ids'
import { wholeRows } from '@/shared/device/outbox/apart'
import { hasReport } from '@/shared/device/outbox/files'
import {
  changesOf,
  forgetCopies,
  formOf,
  keptForms,
  newReports,
  type KeptForm,
} from '@/shared/device/outbox/keptForms'
import { outbox } from '@/shared/device/outbox/outbox'
import { beginAnew, change, readQueue } from '@/shared/device/outbox/queue'
import type { ReportRow } from '@/shared/device/outbox/types'
import { claim, release } from '@/shared/forms/entries/claims'
import { withEachChange, writeAtOnce } from '@/shared/forms/entries/keeping'
import { tell } from '@/ui/notices'
import { filesIn, photoIdsIn } from './model/filesIn'
import type { FormState, ReportForm } from './model/reportForm'
import type { Report } from './model/report'
import type { StoredReport } from './model/reportPart'
import { arrivedBy, underwayIn } from './model/writings'
import { forgetSeen } from './steps/find/seenPhotos'
import { bringFiles } from './unfinishedFiles'

/** In milliseconds: for how long a device keeps the copy of a draft. */
const DAY = 86_400_000

/** In milliseconds. A page that is opened anew may be there before the old one has let go of its report. */
const CLOSING = 1000

const nameOf = ({ editing, incidentId, incidentTempId }: Report) =>
  editing ? changesOf(incidentId) : newReports() + incidentTempId

/**
 * Keeps a report on the device with every change, until the returned function is called; one that was left here before
 * at once, since the server may have another state of it now.
 */
export function keepOnDevice(form: ReportForm, wasLeft: boolean): () => void {
  const name = nameOf(form.report)
  if (!form.report.editing) sessionStorage.setItem(newReports(), name)
  void claim(name)
  let last = wasLeft ? '' : undefined
  const end = withEachChange(() => {
    const state = form.packed
    // An empty form is nothing to come back to.
    const isOther = last !== undefined && state !== last
    last = state
    return isOther ? writeAtOnce([name, { changed: Date.now(), state } satisfies KeptForm]) : undefined
  }, 'Please submit your report before you close it.')
  return () => {
    end()
    release(name)
  }
}

export async function forget(report: Report): Promise<void> {
  await dropAside(report.incidentTempId, report.aside)
  await forgetSeen()
  await del(nameOf(report), atOnce)
  letOthersOpen(report)
}

/** Whoever gives up what they wrote since a save or submission finds the report as the outbox has it. */
export async function putBack(form: ReportForm, waiting: ReportRow): Promise<void> {
  const [row] = await wholeRows([waiting])
  const state = JSON.stringify(form.asWritten(row?.state))
  await writeAtOnce([nameOf(form.report), { changed: Date.now(), state } satisfies KeptForm])
  letOthersOpen(form.report)
}

/** The server has a draft as it stands in the form, or as it was last saved. */
export async function leaveCopy(form: ReportForm, state: FormState): Promise<void> {
  await keepCopy(nameOf(form.report), Date.now(), state)
  letOthersOpen(form.report)
}

async function keepCopy(name: string, changed: number, state: FormState): Promise<void> {
  await dropAside(state.report.incidentTempId!, state.aside)
  const copy = JSON.stringify({ ...state, aside: {} } satisfies FormState)
  await writeAtOnce([name, { changed, state: copy, isCopy: true } satisfies KeptForm])
}

/** Under which name the device has a draft of the server, for whoever can't ask that; nothing where it isn't here. */
export async function draftHere(draft: Id): Promise<string | undefined> {
  const { reportReceipts } = await readQueue()
  const sent = reportReceipts.filter(({ inc_id, insertType }) => same(inc_id, draft) && insertType === 'save')
  const names = [changesOf(draft), ...sent.map(({ tmp_id }) => newReports() + tmp_id)]
  const rows = await getMany<KeptForm | undefined>(names, device)
  const isDraft = (row?: KeptForm) => !!row && isOn((JSON.parse(row.state) as FormState).report.isDraft)
  return names.find((_name, place) => isDraft(rows[place]))
}

/** What the device keeps under a name, only to look at it. */
export async function keptState(name: string): Promise<FormState | undefined> {
  const row = await get<KeptForm>(name, device)
  return row && (JSON.parse(row.state) as FormState)
}

/** Nobody comes back to the photos that were set aside in a report. */
async function dropAside(report: number, aside: FormState['aside']): Promise<void> {
  if (photoIdsIn(aside).length) await outbox.discard(report)
}

/** For a report that was found and then not opened here. */
export function letOthersOpen(report: Report): void {
  release(nameOf(report))
}

export interface Unfinished {
  state: FormState
  /** When it was last written, in milliseconds. */
  changed: number
  /** Why the server didn't take it. */
  refusal?: string
}

/**
 * The new report that this person wrote last, if it is neither at the server nor on its way there, nor open in another
 * page. A page that was only opened anew goes on with a saved draft, too. With a name only that report will do, be it
 * saved or not, and also a submission that is on its way.
 */
export async function findReport(reopened = false, wanted?: string): Promise<Unfinished | undefined> {
  if (wanted) await bringBack(wanted)
  const rows = wanted
    ? [{ name: wanted, changed: 0 }]
    : (await begunReports()).filter(({ isCopy }) => !isCopy)
  // Of several windows that open anew, each goes on with its own.
  const own = reopened ? sessionStorage.getItem(newReports()) : null
  const isOwn = (row: { name: string }) => Number(row.name === own)
  let isElsewhere = false
  for (const { name } of rows.sort((a, b) => isOwn(b) - isOwn(a) || b.changed - a.changed)) {
    if (wanted) await claimAlone(name)
    else if (!(await claim(name, isElsewhere ? 0 : CLOSING))) {
      isElsewhere = true
      continue
    }
    const { createIncidentRequest: waiting } = await readQueue()
    // Another page may have written on until now.
    const row = await get<KeptForm>(name, device)
    const goesOn = (state: FormState, isWaiting: boolean) =>
      state.submitted ? !!wanted && isWaiting : reopened || !!wanted
    const found = row && (await unfinishedIn({ ...row, name }, waiting, goesOn))
    if (found) return found
    release(name)
  }
  if (isElsewhere) tell('The report that you began is open in another window. This is a new one.')
  return undefined
}

/** Until 2.0 the form of a report was forgotten when somebody gave up only what they had written last. */
async function bringBack(name: string): Promise<void> {
  if (await get(name, device)) return
  const { createIncidentRequest: waiting } = await readQueue()
  const [row] = await wholeRows(waiting.filter((row) => !row.quickAdd && formOf(row) === name))
  if (!row?.state) return
  const state = JSON.stringify({ ...(JSON.parse(row.state) as FormState), written: true })
  await writeAtOnce([name, { changed: row.written, state } satisfies KeptForm])
}

async function begunReports(): Promise<(KeptForm & { name: string })[]> {
  await forgetCopies(Date.now() - DAY)
  return (await keptForms()).filter(({ name }) => name.startsWith(newReports()))
}

/** What this person changed about an incident, if the server doesn't have it; `waiting` is from before its download. */
export async function findChanges(
  { incidentId, received = [] }: Pick<StoredReport, 'incidentId' | 'received'>,
  waiting: ReportRow[],
): Promise<Unfinished | undefined> {
  const name = changesOf(incidentId)
  await claimAlone(name)
  try {
    await takeOver(incidentId, name, received)
    const row = await get<KeptForm>(name, device)
    // Changes on their way are still missing from what the server hands out, unless only its answer got lost.
    const isThere = ({ temp_id, json_data: { timeOfIncidentCreatae: at = '' } }: ReportRow) =>
      received.some(({ tmp_id, written }) => same(tmp_id, temp_id) && at && at <= written)
    const missing = waiting.filter((row) => !isThere(row))
    const found = row && (await unfinishedIn({ ...row, name }, missing, (_state, isWaiting) => isWaiting))
    const last = received.find(({ tmp_id }) => same(tmp_id, found?.state.report.incidentTempId))
    return found && last ? { ...found, state: arrivedBy(found.state, last.written) } : found
  } catch (failure) {
    release(name)
    throw failure
  }
}

/** Makes a new report of changes to a draft that is gone. Answers its own id, or nothing where there are none. */
export async function renewChanges(incident: Id): Promise<number | undefined> {
  const name = changesOf(incident)
  await claimAlone(name)
  const row = await get<KeptForm>(name, device)
  if (row && isOn((JSON.parse(row.state) as FormState).report.isDraft)) return renew(name, row.state)
  release(name)
  return undefined
}

/** Makes a new report of one whose draft is gone, as its form packed it. */
export const renewReport = (report: Report, packed: string) => renew(nameOf(report), packed)

async function renew(name: string, packed: string): Promise<number> {
  const { before, underway, ...state } = JSON.parse(packed) as FormState
  const id = state.report.incidentTempId!
  const draft = state.report.incidentId
  Object.assign(state.report, { incidentId: -1, editing: false })
  Object.assign(state, { written: false, submitted: false })
  // Files that only the server had went with the draft; whoever goes on is told which.
  const { report, answers, halfDone } = state
  for (const file of filesIn([report, answers, halfDone]))
    Object.assign(file, { src: undefined, dSrc: undefined })
  await change((queue) => {
    queue.drop(name)
    queue.keep(newReports() + id, { changed: Date.now(), state: JSON.stringify(state) } satisfies KeptForm)
    // What the draft never got goes out with the new report.
    const own = { incidentTempId: String(id), orignalIncidentId: '-1', refusal: undefined }
    queue.createReportFiles = queue.createReportFiles.map((file) =>
      hasReport(file) && same(file.orignalIncidentId, draft) ? { ...file, ...own } : file,
    )
    beginAnew(queue, id)
  })
  await outbox.refresh()
  release(name)
  return id
}

async function claimAlone(name: string): Promise<void> {
  if (!(await claim(name, CLOSING))) throw new Error('This report is open in another window.')
}

/** Whoever saves a new report and writes on changes an incident that the server has by then. */
async function takeOver(
  incident: Id,
  name: string,
  received: NonNullable<StoredReport['received']>,
): Promise<void> {
  const { reportReceipts } = await readQueue()
  for (const begun of await begunReports()) {
    const { incidentTempId, incidentId } = (JSON.parse(begun.state) as FormState).report
    const receipt = reportReceipts.find(({ tmp_id }) => same(tmp_id, incidentTempId))
    const isReceived = received.some(({ tmp_id }) => same(tmp_id, incidentTempId))
    if (!isReceived && !same(receipt?.inc_id ?? incidentId, incident)) continue
    await claimAlone(begun.name)
    try {
      const row = await get<KeptForm>(begun.name, device)
      if (row)
        await change((queue) => {
          queue.keep(name, row)
          queue.drop(begun.name)
          queue.createIncidentRequest = queue.createIncidentRequest.map((row) =>
            same(row.temp_id, incidentTempId)
              ? { ...row, changes: true, json_data: { ...row.json_data, incidentId: incident } }
              : row,
          )
        })
    } finally {
      release(begun.name)
    }
  }
}

/** Nothing when the outbox has got all of it, unless there is another reason to go on. */
async function unfinishedIn(
  { name, changed, state: packed }: KeptForm & { name: string },
  waiting: ReportRow[],
  goesOn: (state: FormState, isWaiting: boolean) => boolean,
): Promise<Unfinished | undefined> {
  const state = JSON.parse(packed) as FormState
  const row = waiting.find(({ temp_id }) => same(temp_id, state.report.incidentTempId))
  const receipt = (await readQueue()).reportReceipts.find(({ tmp_id }) =>
    same(tmp_id, state.report.incidentTempId),
  )
  const last = row ? { ...row.json_data, written: row.written } : receipt
  // The page closed right behind a save or submission, before it could note that.
  if (last?.written && last.written >= changed) {
    const { insertType, timeOfIncidentCreatae: unnoted } = last
    Object.assign(state, { written: true, submitted: insertType === 'submit', unnoted })
  }
  if (!row) Object.assign(state, { before: underwayIn(state).at(-1) ?? state.before, underway: [] })
  if (!state.written || row?.refusal || goesOn(state, !!row)) {
    await bringFiles(state)
    return { state, changed, refusal: row?.refusal }
  }
  if (row) return undefined
  if (receipt?.insertType === 'save' && name.startsWith(newReports())) await keepCopy(name, changed, state)
  else {
    await dropAside(state.report.incidentTempId!, state.aside)
    await del(name, atOnce)
  }
  return undefined
}
