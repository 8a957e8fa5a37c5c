/*
 * Supplies a page of claims with its offenders, amounts and lists, and writes back what is entered
 * there. Reading goes through the cleaned claims of the form, whereas each change goes through
 * `put` to the report's own offenders. `save` notes whose claims were gone through, and `missing`
 * compares those ids with the offenders who are named now.
 */
import { configuration } from '@/core/configuration'
import { listOf, same } from '@/core/compare'
import type { Id } from '@/core/ids'
import { typedText } from '@/core/plainText'
import { offenderOptions } from '@/shared/device/lists/lists'
import type { OffenderOptions, Option } from '@/shared/device/lists/offenderOptions'
import { tellFailure } from '@/ui/notices'
import type { CivilRecoveryStatus, Offender } from '../../model/parts/offenders'
import { cleaned, genderOf, goodsValue, isMobile, withStatus } from '../../rules/recovery'
import { ReportStep, type Missing, type Press } from '../contract'

/** What each offender of the report has to pay. The report holds only what somebody entered about it. */
export abstract class ClaimsStep extends ReportStep {
  readonly title = this.label('Civil recovery')

  get offenders(): Offender[] {
    return this.form.claims.map(cleaned)
  }

  get isWanted(): boolean {
    return this.form.report.civilRecovery.hasCivilRec === 'yes'
  }

  override enter() {
    // Not awaited, so a list that fails to arrive is told about without keeping the page from
    // opening.
    offenderOptions.get().catch(tellFailure)
    return this.isWanted ? undefined : ('nothing to ask' as const)
  }

  /** In pence. */
  get goods(): number {
    return goodsValue(this.form.asked) ?? 0
  }

  protected get incident() {
    return this.form.configuration.incident
  }

  get statuses(): CivilRecoveryStatus[] {
    return listOf(this.incident.CivilRecoveryStatus)
  }

  protected get options() {
    return configuration.get<Partial<OffenderOptions>>('advanceFilter')
  }

  get genders(): Option[] {
    return this.options?.gender ?? []
  }

  genderOf(offender: Offender) {
    return offender.gender ?? genderOf(offender, this.genders)
  }

  change(index: number, entered: Partial<Offender>): void {
    this.form.banner = []
    // The index comes from `offenders`, but the change lands on the report's offender at the same
    // place, so both lists must keep one order.
    this.put((offender, place) => (place === index ? { ...offender, ...entered } : offender))
  }

  protected put(change: (offender: Offender, place: number) => Offender): void {
    const { report } = this.form
    report.offender = { ...report.offender!, offenderDetails: report.offenders.map(change) }
  }

  /** Numbers that nobody touched here stay as the records have them, whatever their form. */
  changeMobile(index: number, typed: unknown): void {
    const number = typedText(typed)
    // An emptied field is no error; only a number that is there and has the wrong form is one.
    this.change(index, { p_mob_usr: number, mobileError: !!number && !isMobile(number) })
  }

  chooseGender(index: number, gender: Option): void {
    this.change(index, { sex_usr: gender.keys, gender_title: gender.val, gender })
  }

  chooseStatus(index: number, status: CivilRecoveryStatus): void {
    this.change(index, withStatus(status))
  }

  /** Nobody is claimed what its writer hasn't seen. */
  override missing(_press?: Press): Missing {
    const { report } = this.form
    // An empty value stands for nobody here. With 4 and 5 noted and 6 added since, `every` fails
    // and the banner asks for another look.
    const covered: Id[] = report.civilRecovery.civilRecOffender || []
    const isSettled = report.offenders.every(({ id_usr }) => covered.some((id) => same(id, id_usr)))
    return {
      banner: this.isWanted && !isSettled && !this.isShown && 'Please check what each offender pays.',
    }
  }

  override save(): void {
    const { report } = this.form
    // Without a claim or an offender, what the report says about civil recovery stays untouched.
    if (!this.isWanted || !report.offenders.length) return
    const civilRecOffender = report.offenders.map(({ id_usr }) => id_usr!)
    report.civilRecovery = { hasCivilRec: 'yes', whyNot: '', civilRecOffender }
  }
}
