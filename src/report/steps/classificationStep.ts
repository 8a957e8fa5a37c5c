import type { Id } from '@/core/ids'
import { confirm } from '@/ui/dialogs'
import { ReportStep, type Missing } from './contract'

/** Something to choose, with its picture. */
export interface Card {
  id: Id
  title: string
  /** Explains the choice once it is made. */
  text?: string
  /** A few characters beside the title. */
  note?: string
  /** Name of a symbol. */
  icon?: string
  /** Address of a picture, in place of a symbol. */
  picture?: string
}

/**
 * Category, outcome or type: one choice of a few, which decides how the form goes on. The only choice that there is
 * counts at once in a new report, whose other fields follow from it; in a stored one with Next.
 */
export abstract class ClassificationStep extends ReportStep {
  abstract readonly title: string
  /** Stands at the field when nothing was chosen. */
  abstract readonly unchosen: string
  /** What to do when there is nothing to choose from. */
  abstract readonly nothing: { title: string; text: string }

  abstract get cards(): Card[]
  /** What the report says, as far as it still fits. */
  abstract get chosen(): Id | undefined
  protected abstract change(id: Id): Promise<void>
  protected abstract take(id: Id): void
  private choosing?: Promise<void>

  /** Somebody's choice, which may ask before answers go. */
  choose(id: Id): Promise<void> {
    this.choosing = this.change(id)
    return this.choosing
  }

  /** A dialog answers a moment after somebody pressed there. */
  override async next(): Promise<void> {
    await this.choosing
  }

  get locked(): boolean {
    return this.form.classificationLocked
  }

  protected get only(): Id | undefined {
    const [only, ...others] = this.cards
    return others.length || this.form.keepsClassification ? undefined : only?.id
  }

  override missing(): Missing {
    const isDue = !this.form.keepsClassification
    return { choice: isDue && this.chosen === undefined && this.only === undefined && this.unchosen }
  }

  override save() {
    if (this.chosen === undefined && this.only !== undefined) this.take(this.only)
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
