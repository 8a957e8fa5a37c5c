import { configuration as device } from '@/core/configuration'
import { isOn, same } from '@/core/compare'
import type { OffenderOptions } from '@/shared/device/lists/offenderOptions'
import { sum } from '../rules/money'
import { chargedClaims, goodsValue, shareOf, splitClaims } from '../rules/recovery'
import type { FormConfiguration } from './configuration'
import type { Offender } from './parts/offenders'
import type { Report } from './report'

/** What an offender's amount depends on beside the goods. */
const entered = ['productStockValue', 'civilEnforcementList', 'earlyPaymentCheck', 'reductionValue'] as const

const amountOf = (offender: Offender) =>
  JSON.stringify([...entered, 'recovery' as const].map((name) => offender[name]))

const goodsAndNames = (report: Report) =>
  JSON.stringify([goodsValue(report), report.offenders.map(({ id_usr }) => String(id_usr))])

/**
 * Whether nobody has changed here what the claims of a submitted incident follow from: then these stay to the penny,
 * whatever the organisation's rules are by now.
 */
export function keepsClaims(report: Report, original: Report): boolean {
  const claimsOf = (one: Report) => [
    goodsAndNames(one),
    one.civilRecovery.hasCivilRec,
    ...one.offenders.map(amountOf),
  ]
  return report.wasSubmitted && JSON.stringify(claimsOf(report)) === JSON.stringify(claimsOf(original))
}

const isClaimed = ({ recovery }: Offender) => recovery !== undefined

/**
 * Whether claims of a submitted incident stay as they were though somebody has changed what they follow from: without
 * the organisation's rules nobody can tell what they are by now.
 */
export const lacksRules = (report: Report, original: Report, { civilRecovery }: FormConfiguration): boolean =>
  !civilRecovery && report.wasSubmitted && report.offenders.some(isClaimed) && !keepsClaims(report, original)

/** The offenders with what they are claimed: it follows from the goods, and from what somebody entered about each. */
export function claimsOf(report: Report, original: Report, configuration: FormConfiguration): Offender[] {
  const { offenders, wasSubmitted } = report
  if (keepsClaims(report, original) || lacksRules(report, original, configuration)) return offenders
  const { incident, civilRecovery: rules } = configuration
  const isCharged = isOn(rules?.advancedCivilRecoveryForm)
  const shares = sharesOf(report, original, isCharged)
  const genders = device.get<Partial<OffenderOptions>>('advanceFilter')?.gender
  const claims = isCharged
    ? chargedClaims(offenders, shares, rules, genders)
    : splitClaims(offenders, shares, incident)
  return offenders.map((offender, index) => {
    const before = wasSubmitted ? earlier(offender, original) : undefined
    const isAsBefore = before && isClaimed(before) && amountOf(before) === amountOf(offender)
    const { productStockValue, pre_productStockValue, recovery } = offender
    if (!rules && isClaimed(offender))
      return { ...claims[index], productStockValue, pre_productStockValue, recovery }
    return isAsBefore && shareOf(offender) === shares[index] ? offender : claims[index]
  })
}

const earlier = ({ id_usr }: Offender, { offenders }: Report) =>
  offenders.find((offender) => same(offender.id_usr, id_usr))

/** Equal shares where there are charges; otherwise the first offender has all, until somebody splits it. */
function sharesOf(report: Report, original: Report, isCharged: boolean): number[] {
  const { offenders, wasSubmitted } = report
  const goods = goodsValue(report) ?? 0
  const isShared = offenders.every(({ productStockValue }) => productStockValue != null)
  const isAsBefore = wasSubmitted && isShared && goodsAndNames(report) === goodsAndNames(original)
  const isTyped = (offender: Offender) =>
    offender.productStockValue != null &&
    !(isUnsplit(original) && same(earlier(offender, original)?.productStockValue, offender.productStockValue))
  const isSplit = !isCharged && offenders.length > 1 && offenders.some(isTyped)
  if (isAsBefore || isSplit) return offenders.map(shareOf)
  return offenders.map((_, index) => (isCharged ? Math.round(goods / offenders.length) : index ? 0 : goods))
}

/** Until 2.0 shares were kept that nobody had typed, too, and submitted incidents still have them. */
function isUnsplit(report: Report): boolean {
  const [first, ...others] = report.offenders.map(shareOf)
  return first === goodsValue(report) && !sum(others)
}

/** They stand in what such a build left of a new report, and follow the goods there too. */
export function forgetShownShares(report: Report): void {
  const { offender, offenders } = report
  if (!offender || offenders.length < 2 || !isUnsplit(report)) return
  const offenderDetails = offenders.map(
    ({ productStockValue: _, pre_productStockValue: _before, ...others }) => others,
  )
  report.offender = { ...offender, offenderDetails }
}
