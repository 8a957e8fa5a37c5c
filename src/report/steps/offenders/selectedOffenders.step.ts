/*
 * Records for the offenders named in the report a status, a ban and a sanction, and reports what
 * is still owed before the writer goes on. The choices are worked out from the configuration and
 * the report's link whenever they are read, and a chosen id is looked up among them again before
 * anything is written to the offender. Entering and leaving also run the questions about injuries,
 * ahead of the inherited step.
 */
import { present } from '@/core/clock'
import { isOn, listOf, same } from '@/core/compare'
import { shownDate } from '@/core/dates'
import type { Id } from '@/core/ids'
import { fields } from '@/shared/questions/formFields'
import { ReportInjuries } from '@/shared/questions/injuries/reported'
import type { Choice } from '@/shared/forms/recordForm/fields'
import { namedOffenders, type Offender } from '../../model/parts/offenders'
import { measuresFor, NO_ACTION } from '../../rules/offenders'
import { defineStep, type Missing, type Press } from '../contract'
import { SelectedStep } from '../find/selectedStep'

/** A ban under this key has no beginning. */
const NO_BAN = 0

interface Ban {
  id: Id
  val: string
}

/** Those who did it, each with what became of them. */
export class SelectedOffendersStep extends SelectedStep<Offender> {
  readonly injuries = new ReportInjuries(this.form.report)
  readonly named = namedOffenders
  protected readonly pictures = 'offender'
  protected readonly finding = fields.findOffenders
  protected readonly removal = 'Are you sure you want to remove this offender?'

  private get statusEntries() {
    return listOf(this.form.configuration.incident.offender_status)
  }

  get statuses(): Choice[] {
    return this.statusEntries.map(({ id_it, name_it }) => ({ id: id_it, label: name_it }))
  }

  private get measures() {
    return measuresFor(this.form.link, this.form.configuration.incident)
  }

  get bans(): Choice[] {
    return this.measures.bans.map(([id, label]) => ({ id, label }))
  }

  get sanctions(): Choice[] {
    return this.measures.sanctions.map(({ value, name }) => ({ id: value, label: name }))
  }

  /**
   * An id that matches no entry sets the three members to null, so `missing` asks for a status
   * again.
   */
  chooseStatus(offender: Offender, id: Id): void {
    const chosen = this.statusEntries.find(({ id_it }) => same(id_it, id))
    offender.offenderStatus = chosen?.id_it ?? null
    offender.civil_recovery_it = chosen?.civil_recovery_it ?? null
    offender.selectedOffenderStatus = chosen ?? null
    this.form.banner = []
  }

  chooseBan(offender: Offender, id: Id): void {
    const chosen = this.bans.find((ban) => same(ban.id, id))
    // `''` stands for no ban; `hasBanDate` and the templates of a ban rely on it being falsy.
    offender.ban_for = chosen ? ({ id: chosen.id, val: chosen.label } satisfies Ban) : ''
    // The date is written whatever was chosen, even for key 0 or no match; `hasBanDate` tells
    // whether it counts.
    offender.ban_from = shownDate(present())
  }

  hasBanDate({ ban_for: ban }: Offender): boolean {
    return !!ban && !same(ban.id, NO_BAN)
  }

  chooseSanction(offender: Offender, id: Id): void {
    offender.sanction = this.measures.sanctions.find(({ value }) => same(value, id)) ?? ''
  }

  /**
   * The default fills in only for undefined. A sanction of `''`, which `chooseSanction` leaves
   * when nothing matches, gives undefined instead.
   */
  sanctionOf({ sanction = NO_ACTION }: Offender): Id | undefined {
    return sanction ? sanction.value : undefined
  }

  /**
   * Text already written keeps this true even after the sanction goes back to no action.
   */
  explainsSanction({ sanction, description_san: text }: Offender): boolean {
    return !!text || (!!sanction && !same(sanction.value, NO_ACTION.value))
  }

  override enter(): void {
    // Not awaited, so the step itself is entered while the injuries may still be on their way.
    void this.injuries.enter()
    super.enter()
  }

  override leave(): void {
    this.injuries.leave()
    super.leave()
  }

  override missing(press: Press): Missing {
    const { incident } = this.form.configuration
    // The configuration can waive the check for `next` alone; other presses still run it. Without
    // statuses to choose from nothing is asked, or nobody could get past.
    if ((press === 'next' && !isOn(incident.offendersStatusCheck)) || !this.statuses.length) return {}
    // A status of 0 counts as given. With offender 7 at null and offender 8 at 0, only `status 7`
    // is reported, and the banner appears because one row remains.
    const rows = this.entries
      .filter(({ civil_recovery_it: status }) => status == null || status === '')
      .map(({ id_usr }) => [`status ${id_usr}`, 'Please choose a status.'])
    return {
      ...Object.fromEntries(rows),
      banner: rows.length > 0 && 'Please provide the status of offender.',
    }
  }
}

export default defineStep({
  field: fields.selectedOffenders,
  step: SelectedOffendersStep,
  view: () => import('./SelectedOffendersStep.vue'),
})
