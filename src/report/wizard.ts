import { isOn, same } from '@/core/compare'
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
      : ((await this.goOn(configuration)) ?? (await this.openNew(configuration)))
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
      return formOf(configuration, { stored })
    } catch (failure) {
      this.restricted = failure instanceof FailedRequest && failure.status === 403
      if (this.restricted) return undefined
      throw failure
    }
  }

  /** A report that was left unfinished, if its writer wants to go on with it. */
  private async goOn(configuration: FormConfiguration): Promise<ReportForm | undefined> {
    const found = await findUnfinished()
    if (!found) return undefined
    const { state, changed } = found
    const form = formOf(configuration, { ...state.preset, left: state })
    const names = ['category', 'outcome', 'type'] as const
    const isWanted = names.every((name) => state.preset[name] === this.wanted[name])
    if (this.wanted.reopened && isWanted) return form
    const fate = await this.ask(form, changed)
    if (fate === 'continue' || !(await this.settle(form, fate))) return form
    form.leave()
    return undefined
  }

  private async openNew(configuration: FormConfiguration): Promise<ReportForm> {
    const offender = await takeLinkedOffender().catch(tellFailure)
    return formOf(configuration, { ...this.wanted, offender: offender ?? undefined })
  }

  /** Whether the category's reports may wait as drafts. */
  get savesDrafts(): boolean {
    const { form } = this
    if (!form || form.receipt) return false
    return same(categoryOf(form.report, form.configuration.classification)?.draft_option, 1)
  }

  /** Changes of a submitted report don't make it a draft again. */
  get saveLabel(): string {
    const { editing, isDraft } = this.form!.report
    return editing && !isOn(isDraft) ? 'Save changes' : 'Save draft'
  }

  async save(): Promise<void> {
    const sure = await confirm({
      title: `${this.saveLabel}?`,
      text: 'You can go on with it at any time.',
      yes: 'Save',
      no: 'Cancel',
    })
    if (sure) await this.form?.save()
  }

  async submit(): Promise<void> {
    const form = this.form!
    await form.submit()
    const isOver = form.receipt || (form.outcome && !noticeOf(form.outcome).open)
    if (isOver) await this.letGo(form)
  }

  /** Asked before another screen opens. A report that nothing holds is left only when its writer says so. */
  async mayLeave(): Promise<boolean> {
    const { form } = this
    if (!form || this.wanted.incident) return true
    if (!form.asksBeforeLeaving) {
      await this.letGo(form)
      return true
    }
    const fate = await this.ask(form)
    return fate !== 'continue' && this.settle(form, fate)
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
      if (!form.outcome || form.outcome.result === 'unwritten') return false
      const { tone, title, text } = noticeOf(form.outcome)
      tell(`${title}. ${text}`, tone === 'danger' ? 'failure' : 'success')
    } else {
      await form.discard()
    }
    await this.letGo(form, fate === 'discard')
    return true
  }

  /** From now on no new report finds this one, unless the server refused it and it is still to be corrected. */
  private async letGo(form: ReportForm, givenUp = false): Promise<void> {
    this.endKeeping()
    this.endKeeping = () => {}
    const { tempId } = form.report
    if (givenUp || (await outbox.waiting(tempId))?.refusal === undefined) await forget(tempId)
  }

  override leave(): void {
    this.endKeeping()
    this.form?.leave()
    super.leave()
  }
}

function formOf(configuration: FormConfiguration, start: Start): ReportForm {
  return new ReportForm(configuration, { steps, outbox }, start)
}
