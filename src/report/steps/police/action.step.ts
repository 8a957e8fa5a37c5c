/*
 * Records what the police did about each offender and whether a sentence followed, with its term.
 * The chosen actions sit in one map on the offender part, keyed by the offender's id, while the
 * sentence and its term are written onto the offender itself. What a changed sentence answer would
 * discard goes through the report's aside store, so a slip can be undone.
 */
import { isOn, listOf, same } from '@/core/compare'
import type { Id } from '@/core/ids'
import { label } from '@/core/labels'
import { exchanged } from '@/shared/forms/aside'
import { fields } from '@/shared/questions/formFields'
import type { Offender } from '../../model/parts/offenders'
import type { YesNo } from '../../model/parts/people'
import { defineStep, ReportStep } from '../contract'

interface Action {
  id: Id
  name: string
}

/**
 * Its empty id is also what act stores when the choice is cleared, so clearing and picking this
 * entry leave the same value.
 */
const none: Action = { id: '', name: 'Not known yet' }

/** The parts of a sentence's term. */
const term = { year: ['years', 3500], month: ['months', 3501], day: ['days', 3502] } as const

/** What the police did about each offender. */
export class ActionStep extends ReportStep {
  readonly title = this.label('Action taken', 111)
  readonly sentencedLabel = this.label('Sentenced', 67)
  readonly termLabel = this.label('Term', 68)
  readonly term = Object.entries(term).map(([name, [text, id]]) => ({
    name: name as keyof typeof term,
    label: label('app_common', id, text),
  }))
  readonly actions = [none, ...listOf(this.form.configuration.incident.police_action_taken_list as Action[])]
  readonly asksSentence = isOn(this.form.configuration.incident.police_action_sentenced_check)

  get offenders(): Offender[] {
    return this.form.report.offenders
  }

  actionFor({ id_usr }: Offender): Action | undefined {
    const { actionTaken } = this.form.report.offender!
    return this.actions.find(({ id }) => same(id, (actionTaken || {})[id_usr!]))
  }

  act({ id_usr }: Offender, action: Action | null | undefined): void {
    const { offender: part } = this.form.report
    // Builds a new map, so the other offenders keep their entries: action 2 for offender 7, then 1
    // for offender 0, gives { 7: 2, 0: 1 }.
    part!.actionTaken = { ...(part!.actionTaken || {}), [id_usr!]: action?.id ?? '' }
  }

  sentenced({ sentenced }: Offender): YesNo | undefined {
    return sentenced == null ? undefined : isOn(sentenced) ? 'yes' : 'no'
  }

  /** Without a sentence there is no term. */
  sentence(offender: Offender, answer: YesNo): void {
    const { id_usr, year, month, day } = offender
    const answers = [this.sentenced(offender), answer] as const
    // Must run before the assignment below, which overwrites the term. Whatever comes back
    // replaces the zeros there; with nothing kept, all three parts become '0'.
    const term = exchanged(this.form.report.aside, `sentence of ${id_usr}`, answers, { year, month, day })
    const sentenced = String(answer === 'yes')
    Object.assign(offender, { year: '0', month: '0', day: '0', ...term, sentenced })
  }

  /**
   * An emptied input is stored as '0', the same value that stands for no term.
   */
  limit(offender: Offender, part: keyof typeof term, length: string): void {
    offender[part] = length || '0'
  }
}

export default defineStep({
  field: fields.policeAction,
  step: ActionStep,
  view: () => import('./ActionStep.vue'),
})
