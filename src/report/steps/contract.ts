import type { Component } from 'vue'
import { label } from '@/core/labels'
import { Screen } from '@/core/screen'
import type { FieldId } from '../model/configuration'
import type { ReportPages } from '../model/reportPages'

/** How a page came to be shown: the form has just opened, a press of Next or Back, or a choice from the menus above. */
export type Arrival = 'opening' | 'next' | 'back' | 'jump'

/**
 * What a step says when its page is shown. A page on which every step has nothing to ask is left at once, in the
 * direction in which it was reached; "pass the page" leaves it whatever the others say.
 */
export type Entered = void | 'nothing to ask' | 'pass the page'

/**
 * Whether the form may move on. A step says false when its input is not valid (see `refuse`), or when it used the
 * press itself, to show its next view. It may name fields whose pages this one move passes over. Nothing consents.
 */
export type Move = void | boolean | { over: FieldId[] }

type Soon<T> = T | Promise<T>

/**
 * A field of the form without its view: plain state that its view shows. The report itself is in `form.report`. Each of
 * the operations that the form asks for may be missing and may take its time.
 */
export abstract class ReportStep extends Screen {
  /** Somebody wanted to go on, so the field says what is missing. */
  checked = false

  constructor(
    readonly form: ReportPages,
    /** The field, or for a question its id. */
    readonly field: FieldId,
  ) {
    super()
  }

  /** Runs each time the page is shown. What was entered earlier stands in the report. */
  enter?(arrival: Arrival): Soon<Entered>
  next?(): Soon<Move>
  back?(): Soon<Move>
  /** Puts into the report what is not there yet. */
  save?(): Soon<void>
  /** Asked when its page is the one on which the report is submitted; false refuses. */
  submit?(): Soon<boolean | void>

  /** The organisation's own word for this field, or else the given text. */
  protected label(text: string): string {
    return label('incident', this.field, text)
  }

  /** The organisation's hint to this field. */
  get hint(): string {
    return this.form.layout.fields[this.field]?.question_hint ?? ''
  }

  /** Keeps the page, with the reason above it. */
  protected refuse(reason?: string): false {
    this.form.warn(...(reason ? [reason] : []))
    return false
  }
}

export interface StepDefinition {
  /** The field that the step asks; `fields.question` is every question of a dynamic page. */
  field: FieldId
  step: new (form: ReportPages, field: FieldId) => ReportStep
  /** Gets the step as its property `step`. */
  view: () => Promise<{ default: Component }>
}

export function defineStep(definition: StepDefinition): StepDefinition {
  return definition
}

export type Steps = ReadonlyMap<FieldId, StepDefinition>
