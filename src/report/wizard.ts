import { watch } from 'vue'
import { isOn, same } from '@/core/compare'
import { stopLocationTracking } from '@/core/device/location'
import type { Id } from '@/core/ids'
import { Loaded } from '@/core/loaded'
import { answersSoon, network } from '@/core/network'
import { inTime } from '@/core/patience'
import { isForbidden, isGone } from '@/core/requests'
import { can } from '@/core/rights'
import { Screen } from '@/core/screen'
import { nameForm } from '@/core/writing'
import { changesOf, newReports } from '@/shared/device/outbox/keptForms'
import { outbox } from '@/shared/device/outbox/outbox'
import { readQueue } from '@/shared/device/outbox/queue'
import { newReportId } from '@/shared/device/outbox/reportId'
import type { ReportRow } from '@/shared/device/outbox/types'
import { confirm } from '@/ui/dialogs'
import { tell } from '@/ui/notices'
import { bringAttached } from './attachedRecords'
import type { FormConfiguration } from './model/configuration'
import type { StoredReport } from './model/reportPart'
import { civilRecoveryRules, loadFormConfiguration } from './model/load'
import { recordWay } from './model/recordWay'
import type { Report } from './model/report'
import { ReportForm, type FormState, type Preset, type Start } from './model/reportForm'
import { noticeOf } from './deliveryNotice'
import { categoryOf } from './rules/classification'
import { steps } from './steps'
import { downloadReport, endEditing, HEARTBEAT, keepEditing } from './storedReport'
import {
  draftHere,
  findChanges,
  findReport,
  forget,
  keepOnDevice,
  leaveCopy,
  letOthersOpen,
  putBack,
  renewChanges,
  renewReport,
  type Unfinished,
} from './unfinished'
import { writtenHere, type WrittenHere } from './writtenHere'

export interface Wanted extends Preset {
  linkedIncident?: Id
  /** An incident of the server that is to be changed. */
  incident?: Id
  /** A report's own id, to correct what the server refused or to go on with a draft that it hasn't got yet. */
  correct?: Id
  /** The page has just been opened anew, maybe in the middle of a report. */
  reopened?: boolean
}

/** What becomes of a report that is neither sent nor saved. */
type Fate = 'continue' | 'save' | 'discard'

export interface FateQuestion {
  form: ReportForm
  /** How it was found on the device, if it isn't being left now. */
  found?: Unfinished
  answer: (fate: Fate) => void
}

/** Everything around the form of a report: how it opens, how it survives its page, and how it is left. */
export class ReportWizard extends Screen {
  form?: ReportForm
  /** This person may not change the incident, or write reports any more. */
  restricted = false
  /** What they had written here until then, which nobody else has. */
  written?: WrittenHere
  /** The own id of the new report that takes this one's place: what was written here belonged to a draft that is gone. */
  renewed?: number
  question?: FateQuestion
  readonly opening = new Loaded(() => this.open(), true)
  /** While the report is kept on the device as it is written. */
  private keeping?: () => void
  /** The report as its writer decided to leave it: the way out may ask more than once. */
  private decided = ''
  /** Under this name the device keeps the report that is wanted, and no other will do. */
  private name?: string

  constructor(private readonly wanted: Wanted) {
    super()
    if (wanted.correct) this.name = newReports() + wanted.correct
    this.until(nameForm(() => !!this.form && !this.form.receipt))
  }

  private async open(): Promise<ReportForm | undefined> {
    const [configuration] = await Promise.all([loadFormConfiguration(), outbox.refresh()])
    await this.lookHere()
    const { incident, correct } = this.wanted
    // The download may still miss what arrives at the server meanwhile.
    const { createIncidentRequest: waiting } = await readQueue()
    const stored = incident && (await this.download(incident))
    if (this.name && !can('incidentReport', 'add')) this.restricted = true
    if (this.restricted) {
      this.written = await writtenHere(this.name ?? changesOf(incident!), configuration)
      return undefined
    }
    if (this.renewed) return undefined
    const reportId = await newReportId()
    const start = stored ? { reportId, stored } : { ...this.wanted, reportId }
    const left = await this.goOn(configuration, start, waiting)
    if (!left && correct && outbox.standing(Number(correct)).last)
      tell('That report has arrived. This is a new one.')
    const form = left?.form ?? formOf(configuration, start)
    if (this.signal.aborted) {
      letOthersOpen(form.report)
      return undefined
    }
    this.form = form
    if (left && !left.found.state.submitted) recordWay(form.report, configuration.classification)
    const { state } = outbox
    this.until(
      watch(
        [() => state.reports, () => state.refusals, () => state.delivered],
        () => void this.catchUp(form),
      ),
    )
    await form.open()
    if (left?.found.refusal) form.warn(left.found.refusal)
    // What somebody chose for their next report is not meant for an incident that they only correct.
    const hasMore = !form.report.wasSubmitted && bringAttached(form.report)
    this.keep(form, !!left || hasMore)
    // Without a network the form goes by what the device has.
    civilRecoveryRules.refresh().then(
      (civilRecovery) => form.configure({ civilRecovery }),
      () => {},
    )
    return form
  }

  /** Whoever reads that their report waits hears of its end; one that is refused then is open again. */
  private async catchUp(form: ReportForm): Promise<void> {
    await form.catchUp()
    if (!this.signal.aborted && form.delivery && noticeOf(form.delivery).open) this.stay()
  }

  /** Where the server can't be asked for a draft, its writer goes on from what the device has of it. */
  private async lookHere(): Promise<void> {
    const { incident } = this.wanted
    const here = incident && (await draftHere(incident))
    if (!here || (await answersSoon())) return
    this.wanted.incident = undefined
    this.name = here
  }

  private async download(incident: Id): Promise<StoredReport | undefined> {
    try {
      const stored = await downloadReport(incident)
      this.holdOn(incident)
      return stored
    } catch (failure) {
      this.restricted = isForbidden(failure)
      this.renewed = isGone(failure) ? await renewChanges(incident) : undefined
      if (this.restricted || this.renewed) return undefined
      throw failure
    }
  }

  private holdOn(incident: Id): void {
    // Once it is submitted, others may change it.
    this.every(HEARTBEAT, () => this.form?.receipt || void keepEditing(incident))
    const end = () => void endEditing(incident)
    this.until(end)
    this.listen(globalThis, 'pagehide', end)
  }

  /** A draft that was submitted on another device since it was written here; nothing while that can't be known. */
  private async submittedSince({ incidentId }: Report): Promise<StoredReport | undefined> {
    if (!(Number(incidentId) > 0) || !network.online) return undefined
    const stored = await inTime(downloadReport(incidentId, false).catch(() => undefined))
    return stored && !isOn(stored.isDraft) ? stored : undefined
  }

  /** What was left unfinished, if its writer wants to go on with it. */
  private async goOn(
    configuration: FormConfiguration,
    start: Start,
    waiting: ReportRow[],
  ): Promise<{ form: ReportForm; found: Unfinished } | undefined> {
    const { name } = this
    const { incident, reopened } = this.wanted
    const found = await (start.stored ? findChanges(start.stored, waiting) : findReport(reopened, name))
    if (!found) return undefined
    const { state, refusal } = found
    const form = formOf(configuration, { ...state.preset, stored: start.stored, left: state })
    const names = ['category', 'outcome', 'type'] as const
    const isWanted = incident || names.every((name) => state.preset[name] === this.wanted[name])
    const waits = state.written && !refusal
    const isClear = name || (isWanted && (reopened || waits))
    const fate = isClear ? 'continue' : await this.ask(form, found)
    // What a draft can't hold, such as somebody half written down, stays on the device.
    if (fate === 'save') this.keep(form, true)
    if (fate === 'continue' || !(await this.settle(form, fate, true))) {
      const stored = incident ? undefined : await this.submittedSince(form.report)
      if (!stored) {
        form.join(start)
        return { form, found }
      }
      form.leave()
      letOthersOpen(form.report)
      this.holdOn(stored.incidentId)
      tell('This report was submitted on another device. You are changing the incident now.')
      Object.assign(this.wanted, { incident: stored.incidentId, reopened: true })
      start.stored = stored
      return this.goOn(configuration, start, waiting)
    }
    form.leave()
    if (!incident) return undefined
    // What was saved before the changes that were given up may still be on its way.
    await outbox.flush('resend')
    const { createIncidentRequest } = await readQueue()
    start.stored = await downloadReport(incident)
    return this.goOn(configuration, start, createIncidentRequest)
  }

  private keep(form: ReportForm, wasLeft: boolean): void {
    this.endKeeping()
    this.keeping = keepOnDevice(form, wasLeft)
  }

  private endKeeping(): void {
    this.keeping?.()
    this.keeping = undefined
  }

  /** Its writer has decided to leave, and is still here. */
  stay(): void {
    if (this.form && !this.form.receipt && !this.keeping) this.keep(this.form, false)
  }

  /** Whether the category's reports may wait as drafts. */
  get savesDrafts(): boolean {
    const { form } = this
    if (!form?.maySave || form.receipt) return false
    return same(categoryOf(form.report, form.configuration.classification)?.draft_option, 1)
  }

  /** Changes of a submitted report don't make it a draft again. */
  get saveLabel(): string {
    return this.form!.report.wasSubmitted ? 'Save changes' : 'Save draft'
  }

  async save(): Promise<void> {
    const sure = await confirm({
      title: `${this.saveLabel}?`,
      text: 'You can continue it at any time.',
      yes: 'Save',
      no: 'Cancel',
    })
    if (!sure || !this.form) return
    await this.form.save()
    if (this.signal.aborted) return tellEnd(this.form)
    if (await this.renew(this.form)) return
    // For the server, changes that arrived end the work on an incident.
    const { editing, incidentId } = this.form.report
    if (editing) void keepEditing(incidentId)
  }

  async submit(): Promise<void> {
    const form = this.form!
    await form.submit()
    const isOver = form.receipt || (form.delivery && !noticeOf(form.delivery).open)
    if (isOver) await this.letGo(form)
    if (this.signal.aborted) tellEnd(form)
    else await this.renew(form)
  }

  /** Makes a new report of one whose draft was deleted meanwhile. Tells whether it had to. */
  private async renew(form: ReportForm): Promise<boolean> {
    const { report } = form
    if (report.wasSubmitted || !(await outbox.waiting(report.incidentTempId))?.gone) return false
    this.endKeeping()
    form.leave()
    this.form = undefined
    this.renewed = await renewReport(report, form.packed)
    return true
  }

  /** Whether its writer has to say what becomes of the report before another screen opens. */
  get asksBeforeLeaving(): boolean {
    const { form } = this
    return !!form?.asksBeforeLeaving && this.decided !== form.packed
  }

  /** Asked before another screen opens. A report that nothing holds is left only when its writer says so. */
  async mayLeave(): Promise<boolean> {
    const { form } = this
    if (!form || (this.decided && this.decided === form.packed)) return true
    if (!form.asksBeforeLeaving) {
      await this.letGo(form)
      return true
    }
    const fate = await this.ask(form)
    if (fate === 'continue' || !(await this.settle(form, fate))) return false
    this.decided = form.packed
    return true
  }

  private ask(form: ReportForm, found?: Unfinished): Promise<Fate> {
    this.question?.answer('continue')
    return new Promise((resolve) => {
      const answer = (fate: Fate) => {
        this.question = undefined
        resolve(fate)
      }
      this.question = { form, found, answer }
    })
  }

  /** Tells whether the report could be saved or given up. One that was refused is given up only where it was found. */
  private async settle(form: ReportForm, fate: 'save' | 'discard', isFound = false): Promise<boolean> {
    if (isFound && fate === 'discard' && form.standing.refusal !== undefined) {
      await outbox.withdraw(form.report.incidentTempId)
      await forget(form.report)
      return true
    }
    if (fate === 'save') {
      await form.save(true)
      if (!form.delivery || form.delivery.result === 'unwritten') return false
      tellEnd(form)
    } else {
      await form.discard()
    }
    await this.letGo(form, fate === 'discard')
    return true
  }

  /** Forgets the report, unless there is something to come back to: what waits, and where there is no network a draft. */
  private async letGo(form: ReportForm, givenUp = false): Promise<void> {
    this.endKeeping()
    const { report, standing, packed } = form
    const waiting = await outbox.waiting(report.incidentTempId)
    if (!givenUp && (waiting || !form.isWritten)) return letOthersOpen(report)
    if (waiting) return putBack(form, waiting)
    if (standing.arrived !== 'save' || report.editing) return forget(report)
    return leaveCopy(form, givenUp ? form.asWritten() : (JSON.parse(packed) as FormState))
  }

  override leave(): void {
    this.endKeeping()
    if (this.question) letOthersOpen(this.question.form.report)
    this.form?.leave()
    stopLocationTracking()
    super.leave()
  }
}

function formOf(configuration: FormConfiguration, start: Start): ReportForm {
  return new ReportForm(configuration, { steps, outbox }, start)
}

/** How a save or submission ended, for somebody who has left the form. */
function tellEnd(form: ReportForm): void {
  if (!form.delivery) return
  const { tone, title, text } = noticeOf(form.delivery)
  form.delivery = undefined
  const kinds = { success: 'success', warning: 'info', danger: 'failure' } as const
  tell(`${title}. ${text}`, kinds[tone])
}
