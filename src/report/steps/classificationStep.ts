import type { Id } from '@/core/ids'
import { confirm } from '@/ui/dialogs'
import { ReportStep } from './contract'

/** Something to choose, with its picture. */
export interface Card {
  id: Id
  title: string
  /** Explains the choice once it is made. */
  text?: string
  /** Name of a symbol. */
  icon?: string
  /** Address of a picture, in place of a symbol. */
  picture?: string
}

/** Category, outcome or type: one choice of a few, which decides how the form goes on. */
export abstract class ClassificationStep extends ReportStep {
  abstract readonly title: string
  /** Stands at the field when nothing was chosen. */
  abstract readonly missing: string
  /** What to do when there is nothing to choose from. */
  abstract readonly nothing: { title: string; text: string }

  abstract get cards(): Card[]
  abstract get chosen(): Id | undefined
  abstract choose(id: Id): unknown

  get locked(): boolean {
    return this.form.classificationLocked
  }

  get error(): string | undefined {
    return this.checked && this.chosen === undefined ? this.missing : undefined
  }

  override next() {
    this.checked = true
    return this.chosen !== undefined || this.locked || this.refuse()
  }

  /** Another choice asks other questions, so answers given so far go. */
  protected async mayDropAnswers(): Promise<boolean> {
    if (!this.form.report.answers.given) return true
    return confirm({
      title: 'Change it and start the questions again?',
      text: 'Your answers belong to the current choice and will be deleted.',
      yes: 'Change',
      no: 'Keep it',
      danger: true,
    })
  }
}
