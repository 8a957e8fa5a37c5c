import { fields } from '@/shared/questions/formFields'
import { money, pence, sum } from '../../rules/money'
import { shareOf, splitAgain, withShares } from '../../rules/recovery'
import { defineStep, type Missing, type ReportStep } from '../contract'
import { ClaimsStep } from './claimsStep'

const MISMATCH =
  'Please note, the combined total between the Offenders does not match the total Product - Stock & Value'

/** In milliseconds without a key press, until the shares follow the one that somebody types. */
const PAUSE = 500

/** Splits the value of the goods between the offenders. What each one pays follows from the share. */
export class SplitClaimsStep extends ClaimsStep {
  /** A share while somebody types it, and what all were before. */
  private typing?: { index: number; text: string; before: number[] }
  private endPause = () => {}
  /** A share has just gone back to what it was. */
  private unseen = false

  /** Whoever may go on with shares that don't add up is led back to them in the end. */
  override get strict(): ReportStep['strict'] {
    return this.isWanted && this.isMismatch ? ['submit', 'submit elsewhere'] : []
  }

  /** Nobody types the share of one who has them all. */
  private get isMismatch(): boolean {
    const { offenders } = this
    return offenders.length > 1 && sum(offenders.map(shareOf)) !== this.goods
  }

  get residences(): { id: string; label: string }[] {
    const sent = this.options?.residential_status as Record<string, string> | undefined
    return Object.entries(sent ?? {}).map(([id, label]) => ({ id, label }))
  }

  shareText(index: number): string {
    const { typing } = this
    return typing?.index === index ? typing.text : money(shareOf(this.offenders[index]))
  }

  typeShare(index: number, text: string): void {
    const isSame = this.typing?.index === index
    const before = isSame ? this.typing!.before : this.offenders.map(shareOf)
    this.typing = { index, text, before }
    this.form.banner = []
    this.endPause()
    this.endPause = this.after(PAUSE, () => this.split())
  }

  /** A number that is typed slowly must not count digit by digit, so it goes by the shares of before. */
  private split(): void {
    const { typing, goods } = this
    this.endPause()
    if (!typing) return
    const { index, text, before } = typing
    const shares = splitAgain(before, goods, index, pence(text))
    const isTooMuch = shares === before
    if (isTooMuch) typing.text = money(before[index])
    this.put((offender, place) => withShares([offender], [shares[place]], this.incident)[0])
    if (isTooMuch || sum(shares) !== goods) this.form.warn(MISMATCH)
    this.unseen = isTooMuch
    this.after(PAUSE, () => (this.unseen = false))
  }

  /** Whoever goes on at once hasn't seen that their share was too much. */
  override next() {
    if (this.unseen) return this.refuse(MISMATCH)
  }

  leaveShare(): void {
    this.split()
    this.typing = undefined
  }

  override missing(): Missing {
    if (!this.isWanted || !this.form.report.offenders.length) return {}
    if (this.isMismatch) return { 'share 0': MISMATCH, banner: MISMATCH }
    const wrong = this.offenders.map(({ mobileError }, index) => [
      `mobile ${index}`,
      mobileError ? 'Please enter a number of 10 or 11 digits that begins with 0.' : undefined,
    ])
    return { ...super.missing(), ...Object.fromEntries(wrong) }
  }
}

export default defineStep({
  field: fields.civilRecoveryForm,
  step: SplitClaimsStep,
  view: () => import('./SplitClaims.vue'),
})
