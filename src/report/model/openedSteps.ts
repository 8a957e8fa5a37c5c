import { markRaw } from 'vue'
import { packed } from '@/shared/device/outbox/packed'
import { fields } from '@/shared/questions/formFields'
import { nameOf, type ReportPageEntry } from '../rules/layout'
import type { ReportStep, StepDefinition, StepForm, Steps } from '../steps/contract'
import type { FieldId, FormConfiguration } from './configuration'

interface OpenedStep {
  definition: StepDefinition
  step: ReportStep
}

/** What the steps have that is not in the report yet, by their fields. */
type HalfDone = Record<string, object | undefined>

/** How steps were left, as plain data. */
export interface LeftSteps {
  /** By their fields: which of their views the steps show. Until 2.0 neither these nor what follows was kept. */
  panes?: Record<string, string>
  halfDone?: HalfDone
}

/** The steps of a form that were needed so far, with the views that they show and what is half done in them. */
export class OpenedSteps {
  private readonly opened: Record<string, OpenedStep | undefined> = {}
  private panes: Record<string, string> = {}
  private readonly halfDone: HalfDone = {}
  /** What the state of a step is like before anybody entered something, as JSON. */
  private readonly blanks: Record<string, string | undefined> = {}

  constructor(
    private readonly form: StepForm,
    private readonly definitions: Steps,
  ) {
    markRaw(definitions)
  }

  /** The fields of a page in their order; one that nothing here asks for has no step. */
  on(page: ReportPageEntry): ({ field: FieldId } & Partial<OpenedStep>)[] {
    return page.fields.map((field) => ({ field, ...this.opened[nameOf(page, field)] }))
  }

  /** The step of a field, made when it is first needed, and anew when the configuration wants another one. */
  open(page: ReportPageEntry, field: FieldId): ReportStep | undefined {
    const asked = page.fieldsType === 'dynamic' ? fields.question : field
    const definition = definitionOf(this.definitions, asked, this.form.configuration)
    const name = nameOf(page, field)
    const opened = this.opened[name]
    if (!definition || definition === opened?.definition) return opened?.step
    opened?.step.leave()
    const step = new definition.step(this.form, field)
    if (this.panes[name]) step.pane = this.panes[name]
    this.opened[name] = { definition, step }
    return this.opened[name].step
  }

  /** See `keep` of the form. */
  keep<State extends object>(name: FieldId | string, blank: State): State {
    this.blanks[name] = packed(blank)
    this.halfDone[name] = Object.assign(blank, this.halfDone[name])
    return this.halfDone[name] as State
  }

  /** The steps' own states, without those in which nobody entered anything. */
  get begun(): HalfDone {
    return Object.fromEntries(
      Object.entries(this.halfDone).filter(([field, state]) => packed(state) !== this.blanks[field]),
    )
  }

  /** Nobody wants what is half done any more. */
  giveUpBegun(): void {
    for (const [field, state] of Object.entries(this.halfDone)) this.blanks[field] = packed(state)
  }

  get left(): LeftSteps {
    const panes = Object.entries(this.opened).flatMap(([name, opened]) =>
      opened?.step.pane ? [[name, opened.step.pane]] : [],
    )
    return { panes: { ...this.panes, ...Object.fromEntries(panes) }, halfDone: this.begun }
  }

  resume({ panes = {}, halfDone = {} }: LeftSteps): void {
    this.panes = panes
    for (const [name, pane] of Object.entries(panes)) {
      const opened = this.opened[name]
      if (opened) opened.step.pane = pane
    }
    // A step that is there already holds its state.
    for (const [field, state] of Object.entries(halfDone)) {
      this.halfDone[field] = Object.assign(this.halfDone[field] ?? {}, state)
    }
  }

  leave(): void {
    for (const opened of Object.values(this.opened)) opened?.step.leave()
  }
}

function definitionOf(
  steps: Steps,
  field: FieldId,
  configuration: FormConfiguration,
): StepDefinition | undefined {
  const own = steps.filter((definition) => definition.field === field)
  return own.find(({ when }) => when?.(configuration)) ?? own.find(({ when }) => !when)
}
