/*
 * Extends the shared claims step with charges that can be changed per offender, and is used only
 * when the report's advanced recovery form is switched on.
 */
import { isOn } from '@/core/compare'
import type { Id } from '@/core/ids'
import { fields } from '@/shared/questions/formFields'
import type { EnforcementCharge } from '../../model/parts/offenders'
import { defineStep } from '../contract'
import { ClaimsStep } from './claimsStep'

/** Equal shares of the goods' value, with the organisation's charges and less what early payment saves. */
export class ChargedClaimsStep extends ClaimsStep {
  changeCharge(index: number, charge: EnforcementCharge, value: Id | undefined): void {
    const charges = this.offenders[index].civilEnforcementList ?? []
    // Only the charge with the same id is copied with its new value, '' when cleared. An offender
    // without charges gets an empty list.
    const civilEnforcementList = charges.map((one) =>
      one.id === charge.id ? { ...one, value: value ?? '' } : one,
    )
    this.change(index, { civilEnforcementList })
  }
}

export default defineStep({
  field: fields.civilRecoveryForm,
  step: ChargedClaimsStep,
  when: ({ civilRecovery }) => isOn(civilRecovery?.advancedCivilRecoveryForm),
  view: () => import('./ChargedClaims.vue'),
})
