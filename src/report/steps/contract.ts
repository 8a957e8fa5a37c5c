import { markRaw, type Component } from 'vue'
import type { Id } from '@/core/ids'
import { fieldLabel, isRequired, label } from '@/core/labels'
import { Screen } from '@/core/screen'
import type { Receipt } from '@/shared/device/outbox/types'
import type { FieldId, FormConfiguration, OutcomeTypeLink } from '../model/configuration'
import type { Offender } from '../model/parts/offenders'
import type { Report } from '../model/report'
import type { Layout } from '../rules/layout'

/**
 * How a page came to be shown: the form has just opened, a press of Next or Back, a choice from the menus above, or
 * another step that wants it shown.
 */
export type Arrival = 'opening' | 'next' | 'back' | 'jump' | 'shown'

/**
 * What a step says when its page is shown. A page on which every step has nothing to ask is left at once, in the
 * direction in which it was reached; "pass the page" leaves it whatever the others say.
 */
export type Entered = void | 'nothing to ask' | 'pass the page'

/** What may ask for valid answers. */
export type Press = 'next' | 'submit'

/**
 * What is missing or wrong, by the names that the step's view gives its rows. Under `banner` stands what is said above
 * the page in place of the general text. Entries without a text are in order.
 */
export type Missing = Record<string, string | false | undefined>

/**
 * Whether the form may move on. False keeps the page: because of a reason that was given to `refuse`, or because the
 * step used the press itself, to show its next view. A step may name fields whose pages this one move passes over.
 */
export type Move = void | boolean | { over: FieldId[] }

type Soon<T> = T | Promise<T>

/** The form as its steps know it: all that they may read there, and do. */
export interface StepForm {
  /** What somebody enters goes in here at once. */
  readonly report: Report
  /** The report with what its pages ask, and nothing else. */
  readonly asked: Report
  /** The incident as the server had it when the form opened; blank for a new report. */
  readonly original: Report

  /** What the organisation has arranged for all reports. */
  readonly configuration: FormConfiguration
  /** Adds what arrives after the form has opened, such as the police forces. */
  configure(late: Partial<FormConfiguration>): void
  /** What it says about each of the form's own fields. */
  readonly layout: Pick<Layout, 'fields'>
  /** What it has arranged for the chosen outcome and type. */
  readonly link?: OutcomeTypeLink
  /** People may move on without valid answers. */
  readonly lenient: boolean

  /** The address gave category, outcome and type, as that of a call for help does. */
  readonly isPreset: boolean
  /** The form passes the pages that this answers by itself, until the step of the type ends it. */
  passing: boolean
  /** Category, outcome and type can be seen, and not be changed any more. */
  readonly classificationLocked: boolean
  /** They stay as they are until somebody changes them, also where nobody could choose them so any more. */
  readonly keepsClassification: boolean
  /** The offenders with what they are claimed; none where no goods are left that they would have to pay for. */
  readonly claims: Offender[]
  /** The server has it as submitted, or may have: others may work on it. */
  readonly isFiled: boolean
  /** It is saved on the way out: whoever's record only happens to be shown is not named. */
  readonly leaving: boolean
  /** The server's answer to the submitted report, for the last page. */
  readonly receipt?: Receipt

  /** What is wrong, in lines, above the page. Whoever answers something empties it. */
  banner: string[]
  /** Says there what is wrong; without lines, that something is. */
  warn(...lines: string[]): void

  /** Whether people see the page of a field; here and below one of the form's own, no question. */
  isShown(field: FieldId): boolean
  /** Whether its page asks nothing else. */
  isAlone(field: FieldId): boolean
  /** Shows the page of a field, whatever stands between: as to add one more to a list. */
  show(field: FieldId): void
  /** Presses Next, if the page of the field is still shown. */
  goOnFrom(field: FieldId): Promise<void>
  /** The step of another field, to hand something over before its page is shown; none if the form doesn't ask it. */
  stepOf<Step extends ReportStep>(field: FieldId): Step | undefined
  /** See `keep` of a step. One that has another within it names both states. */
  keep<State extends object>(name: FieldId | string, blank: State): State
}

/**
 * A field of the form without its view: plain state that its view shows. The report itself is in `form.report`; what
 * somebody enters goes there at once, and what is half done into the state of `keep`. Every operation may be missing. A
 * step may be made long before its page is shown, or without it ever being shown, so making one loads nothing.
 *
 * Next asks all steps of the page what is missing, then runs their `next` and `save`, and moves on when none refused.
 * Submit does the same with `submit`, and then asks all other pages what their Next would refuse. An operation that
 * throws refuses, with the reason of its failure; where people may move on without valid answers, Next only tells it.
 *
 * Which pages an answer makes pointless stands in `rules/pages.ts`: the last page, Back and the list of parts follow
 * from it. How many answers a field counts for stands in `rules/counts.ts`.
 */
export abstract class ReportStep extends Screen {
  /** The press for which the step shows what is missing; none until somebody wanted to go on. */
  checked?: Press
  /**
   * Which of its views the step shows, where it has several within one page; empty for the first. Another one is treated
   * like a new page: focus and scroll move, and the second touch of a double one does nothing. Next and Back are there
   * for the step to lead on from it.
   */
  get pane(): string {
    return this.shownPane
  }
  set pane(pane: string) {
    if (pane === this.shownPane) return
    this.shownPane = pane
    this.mark(undefined)
    this.form.banner = []
  }
  private shownPane = ''

  /**
   * The presses that this field holds up even where people may move on without valid answers; what holds up Next does so
   * with a Submit on another page too.
   */
  get strict(): (Press | 'submit elsewhere')[] {
    return []
  }

  constructor(
    readonly form: StepForm,
    /** The field, or for a question its id. */
    readonly field: FieldId,
  ) {
    super()
  }

  /**
   * Runs each time the page is shown, and changes nothing in the report. The page is there already and waits for
   * nothing: start what has to be loaded, and show that it loads.
   */
  enter?(arrival: Arrival): Entered
  /** Reads the report and changes nothing; it is asked of pages too that nobody has opened yet. */
  missing?(press: Press): Missing
  /** For what takes time, or to show the step's next view. */
  next?(): Soon<Move>
  back?(): Soon<Move>
  submit?(): Soon<boolean | void>
  /**
   * Puts into the report what the step shows without anybody having entered it, such as the present time. False means
   * that something entered here could not be taken, and the step says why.
   */
  save?(press: Press | 'save'): Soon<boolean | void>

  /** What the view says at its rows. */
  get errors(): Record<string, string | undefined> {
    return this.checked ? textsOf(this.missing?.(this.checked)) : {}
  }

  /** Shows what is missing, or hides it again. */
  mark(press: Press | undefined): void {
    this.checked = press
  }

  /**
   * State of the step's own that is not in the report yet, such as a half-filled form: plain data and files. It is there
   * again after the page was closed, and counts as unsaved while it differs from `blank`.
   */
  protected keep<State extends object>(blank: State): State {
    return this.form.keep(this.field, blank)
  }

  /** Whether people see the step's page. */
  protected get isShown(): boolean {
    return this.form.isShown(this.field)
  }

  /** Goes on by itself, if the page is still shown: what `enter` had to wait for has answered everything. */
  protected goOn(): Promise<void> {
    return this.form.goOnFrom(this.field)
  }

  /** Keeps the page, with the reason above it. */
  protected refuse(reason?: string): false {
    this.form.warn(...(reason ? [reason] : []))
    return false
  }

  /** The organisation's own word for this field, or for what has the given number; else the given text. */
  protected label(text: string, id: Id = this.field): string {
    return label('incident', id, text)
  }

  /** Whether the organisation wants an answer to what has this number among the labels. */
  protected wants(id: Id = this.field): boolean {
    return isRequired('incident', id)
  }

  /** What it explains. */
  protected hintOf(id: Id): string {
    return fieldLabel('incident', id)?.question_hint ?? ''
  }

  /** The organisation's hint to this field. */
  get hint(): string {
    return this.form.layout.fields[this.field]?.question_hint ?? ''
  }
}

export function textsOf(missing: Missing = {}): Record<string, string> {
  return Object.fromEntries(Object.entries(missing).filter((row): row is [string, string] => !!row[1]))
}

export interface StepDefinition {
  /** The field that the step asks; `fields.question` is every question of a dynamic page. */
  field: FieldId
  step: new (form: StepForm, field: FieldId) => ReportStep
  /** Gets the step as its property `step`. It is loaded when it is first shown, with all that only it needs. */
  view: () => Promise<{ default: Component }>
  /** For a field with several steps: whether this one asks it. One without a condition asks where no other does. */
  when?: (configuration: FormConfiguration) => boolean
}

export const defineStep = (definition: StepDefinition): StepDefinition => markRaw(definition)

export type Steps = readonly StepDefinition[]
