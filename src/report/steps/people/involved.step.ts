import type { Id } from '@/core/ids'
import { network } from '@/core/network'
import { can } from '@/core/rights'
import { exchanged } from '@/shared/forms/aside'
import { fields } from '@/shared/questions/formFields'
import type { Way, YesNo } from '../../model/parts/people'
import type { VictimOrWitness } from '../../model/parts/victims'
import { defineStep, ReportStep, type Missing } from '../contract'
import { involvedAt } from './kinds'

/** Whether there were victims, or witnesses, and how the writer wants to name them. */
export class InvolvedStep extends ReportStep {
  readonly involved = involvedAt(this.field)
  readonly title = this.label(this.involved.question)

  override get hint() {
    return super.hint || this.hintOf(this.field)
  }

  get answer(): YesNo | undefined {
    return this.involved.answer(this.form.report)
  }

  private get people(): readonly VictimOrWitness[] {
    return this.involved.named.of(this.form.report)
  }

  say(answer: YesNo): void {
    if (answer === this.answer) return
    const { report } = this.form
    this.form.banner = []
    // What it asks next nobody has left out yet.
    this.mark(undefined)
    const { name, named, deny } = this.involved
    const people = exchanged(report.aside, name, [this.answer, answer], [...this.people])
    if (answer === 'yes') named.put(report, people ?? [])
    else deny(report)
  }

  /** The list can't be had without a network, or by those who may not see it. */
  get mayFind(): boolean {
    return network.online && can('victimWitness')
  }

  get way(): Way | undefined {
    if (!this.mayFind) return 'Add'
    return this.form.report.namesBy[this.involved.name] ?? (this.people.length ? 'List' : undefined)
  }
  set way(way: Way | undefined) {
    this.form.report.namesBy[this.involved.name] = way
    this.form.banner = []
  }

  /** One at most; the list begins with it, and so does whoever is written down. */
  get category(): Id[] {
    return [this.form.report.soughtCategory[this.involved.name] ?? []].flat()
  }
  set category(chosen: Id[]) {
    this.form.report.soughtCategory[this.involved.name] = chosen.at(-1)
  }

  override missing(): Missing {
    if (!this.answer) return { answer: 'Required' }
    const way = this.answer === 'yes' && !this.way && 'Please choose one.'
    return { way, banner: way && 'Insufficient Information: Please Select the required fields.' }
  }
}

export default [fields.victims, fields.witnesses].map((field) =>
  defineStep({ field, step: InvolvedStep, view: () => import('./InvolvedStep.vue') }),
)
