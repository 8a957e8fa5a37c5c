import { same } from '@/core/compare'
import { Loaded } from '@/core/loaded'
import { FailedRequest } from '@/core/requests'
import { Screen } from '@/core/screen'
import { outbox } from '@/shared/outbox/outbox'
import type { Id } from '@/shared/questions/question'
import { confirm } from '@/ui/dialogs'
import { tell, tellFailure } from '@/ui/notices'
import { takeLinkedOffender } from './linkedOffender'
import type { FormConfiguration } from './model/configuration'
import { loadCivilRecovery, loadFormConfiguration } from './model/load'
import { ReportForm, type Preset, type Start } from './model/reportForm'
import { noticeOf } from './outcomes'
import { categoryOf } from './rules/classification'
import { steps } from './steps'
import { downloadReport, HEARTBEAT, keepEditing } from './storedReport'
import { findUnfinished, forget, keepOnDevice } from './unfinished'

export interface Wanted extends Preset {
  linkedIncident?: Id
  /** An incident of the server that is to be changed. */
  incident?: Id
  /** The page has just been opened anew, maybe in the middle of a report. */
  reopened?: boolean
}

/** What becomes of a report that is neither sent nor saved. */
export type Fate = 'continue' | 'save' | 'discard'

export interface FateQuestion {
  form: ReportForm
  /** When it was last written, if it was found on the device rather than being left now. */
  found?: number
  answer: (fate: Fate) => void
}

/** Everything around the form of a report: how it opens, how it survives its page, and how it is left. */
export class ReportWizard extends Screen {
  form?: ReportForm
  /** The incident may not be changed by this person. */
  restricted = false
  question?: FateQuestion
  readonly opening = new Loaded(() => this.open())
  private endKeeping = () => {}

  constructor(private readonly wanted: Wanted) {
    super()
  }

  private async open(): Promise<ReportForm | undefined> {
    const configuration = await loadFormConfiguration()
    const form = this.wanted.incident
      ? await this.openStored(configuration, this.wanted.incident)
      : await this.openNew(configuration)
    if (!form || this.signal.aborted) return undefined
    this.form = form
    await form.open()
    if (!this.wanted.incident) this.endKeeping = keepOnDevice(form)
    // Without it the form goes by the general rules.
    loadCivilRecovery().then(
      (civilRecovery) => form.configure({ civilRecovery }),
      () => {},
    )
    return form
  }

  private async openStored(configuration: FormConfiguration, incident: Id): Promise<ReportForm | undefined> {
    try {
      const stored = await downloadReport(incident)
      this.every(HEARTBEAT, () => keepEditing(incident))
      return this.formOf(configuration, { stored })
    } catch (failure) {
      this.restricted = failure instanceof FailedRequest && failure.status === 403
      if (this.restricted) return undefined
      throw failure
    }
  }

  private async openNew(configuration: FormConfiguration): Promise<ReportForm> {
    const earlier = await this.goOn(configuration)
    if (earlier) return earlier
    const offender = await takeLinkedOffender().catch(tellFailure)
    return this.formOf(configuration, { ...this.wanted, offender: offender ?? undefined })
  }

  /** A report that was left unfinished, if its writer wants to go on with it. */
  private async goOn(configuration: FormConfiguration): Promise<ReportForm | undefined> {
    const found = await findUnfinished()
    if (!found) return undefined
    const { state, changed } = found
    const form = this.formOf(configuration, { ...state.preset, left: state })
    if (this.wanted.reopened && this.isWanted(state.preset)) return form
    const fate = await this.ask(form, changed)
    if (fate === 'continue' || !(await this.settle(form, fate))) return form
    form.leave()
    return undefined
  }

  private isWanted(preset: Preset): boolean {
    return (['category', 'outcome', 'type'] as const).every((name) => preset[name] === this.wanted[name])
  }

  /** Whether the category's reports may wait as drafts. */
  get savesDrafts(): boolean {
    const { form } = this
    if (!form || form.receipt) return false
    return same(categoryOf(form.report, form.configuration.classification)?.draft_option, 1)
  }

  private formOf(configuration: FormConfiguration, start: Start): ReportForm {
    return new ReportForm(configuration, { steps, outbox }, start)
  }

  async save(): Promise<void> {
    const sure = await confirm({
      title: 'Save as a draft?',
      text: 'You can finish it later.',
      yes: 'Save',
      no: 'Cancel',
    })
    if (sure) await this.form?.save()
  }

  /** Asked before another screen opens. A report that nothing holds is left only when its writer says so. */
  async mayLeave(): Promise<boolean> {
    const { form } = this
    if (!form || this.wanted.incident) return true
    if (form.asksBeforeLeaving) {
      const fate = await this.ask(form)
      return fate !== 'continue' && this.settle(form, fate)
    }
    // What the server refused is still to be corrected.
    const refused = (await outbox.waiting(form.report.tempId))?.refusal !== undefined
    if (!refused) await this.drop(form)
    return true
  }

  private ask(form: ReportForm, found?: number): Promise<Fate> {
    this.question?.answer('continue')
    return new Promise((resolve) => {
      const answer = (fate: Fate) => {
        this.question = undefined
        resolve(fate)
      }
      this.question = { form, found, answer }
    })
  }

  /** Tells whether the report could be saved or given up. */
  private async settle(form: ReportForm, fate: 'save' | 'discard'): Promise<boolean> {
    if (fate === 'save') {
      await form.save()
      if (form.outcome?.result === 'unwritten') return false
      if (form.outcome) tell(noticeOf(form.outcome).title)
    } else {
      await form.discard()
    }
    await this.drop(form)
    return true
  }

  /** Nothing of the report is left on the device that a new one could find. */
  private async drop(form: ReportForm): Promise<void> {
    this.endKeeping()
    this.endKeeping = () => {}
    await forget(form.report.tempId)
  }

  override leave(): void {
    this.endKeeping()
    this.form?.leave()
    super.leave()
  }
}
