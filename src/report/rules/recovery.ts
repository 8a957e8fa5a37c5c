import { isOn, same } from '@/core/compare'
import type { CivilRecoveryConfiguration, IncidentConfiguration } from '../model/configuration'
import type { CivilRecoveryStatus, Offender } from '../model/parts/offenders'
import type { Report } from '../model/report'
import { NOT_ENTERED } from '../model/parts/people'
import { money, pence, sum } from './money'

/** What civil recovery adds to an offender's record, and takes out again where there is none. */
export const claimed = [
  'civilRecoveryStatusValue',
  'civilRecoveryStatus',
  'recovery',
  'civilEnforcementList',
  'defaultReductionValueAllowOverride',
  'reductionValue',
  'allowEarlyReductionForPayment',
  'gender',
  'productStockValue',
] as const satisfies (keyof Offender)[]

const isClaim = ([name]: [name: string, value: unknown]) => claimed.some((member) => member === name)

export const withoutClaim = (offender: Offender): Offender =>
  Object.fromEntries(Object.entries(offender).filter((entry) => !isClaim(entry)))

export const claimOf = (offender: Offender): Partial<Offender> =>
  Object.fromEntries(Object.entries(offender).filter(isClaim))

/** What all goods of the report are worth, in pence; nothing while nobody said anything about goods. */
export function goodsValue({ productTotals }: Report): number | undefined {
  const value = Array.isArray(productTotals) ? undefined : productTotals.totalItemVal
  return value === undefined ? undefined : pence(value)
}

/** Nobody can be claimed anything for goods that were taken out again. */
export const owesNothing = (report: Report): boolean => !report.offenders.length || goodsValue(report) === 0

export const shareOf = ({ productStockValue }: Offender): number => pence(productStockValue ?? 0)

/** The claim that goes with a share of the goods' value. Where two bands meet, the later one holds. */
export function bandAmount(share: number, bands: IncidentConfiguration['CivilRecoveryRange']) {
  const band = bands?.findLast(({ v_from, v_to }) => pence(v_from) <= share && share <= pence(v_to))
  return band && Number(band.civil_recovery)
}

/**
 * The shares after one was changed: what it leaves over goes to the offender behind it. None can be raised so far that
 * they come to more than the goods are worth; but where goods were taken out since, each may be lowered by itself.
 */
export function splitAgain(shares: number[], goods: number, changed: number, share: number): number[] {
  const others = shares.map((other, index) => (index === changed ? share : other))
  const rest = goods - sum(others)
  if (rest < 0) return share < shares[changed] ? others : shares
  return others.map((other, index) => (index === changed + 1 ? other + rest : other))
}

/** Records come with fillers, empty dates, and what was chosen as a list of one. */
export function cleaned(offender: Offender): Offender {
  const { dob_usr: born, p_mob_usr: mobile, civilRecoveryStatusValue: status } = offender
  const isUnknown = born === NOT_ENTERED || born === '0000-00-00'
  return {
    ...offender,
    ...(isUnknown && { dob_usr: '' }),
    ...(mobile === NOT_ENTERED && { p_mob_usr: '' }),
    ...(Array.isArray(status) && withStatus(status[0])),
  }
}

export const withStatus = (status?: CivilRecoveryStatus | null) => ({
  civilRecoveryStatusValue: status ?? null,
  civilRecoveryStatus: status?.id_it ?? 0,
})

/** The offenders with what follows from their shares: a claim, and the status that claims begin with. */
export const splitClaims = (offenders: Offender[], shares: number[], incident: IncidentConfiguration) =>
  withShares(offenders.map(cleaned), shares, incident).map((offender) =>
    offender.civilRecoveryStatusValue || !incident.CivilRecoveryStatus?.length
      ? offender
      : { ...offender, ...withStatus(incident.CivilRecoveryStatus[0]) },
  )

export const withShares = (offenders: Offender[], shares: number[], incident: IncidentConfiguration) =>
  offenders.map((offender, index): Offender => {
    const recovery = bandAmount(shares[index], incident.CivilRecoveryRange) ?? offender.recovery
    return {
      ...offender,
      productStockValue: money(shares[index]),
      pre_productStockValue: shares[index] / 100,
      ...(recovery !== undefined && { recovery }),
    }
  })

/** The share with all charges, less what early payment saves. */
export function chargedAmount(offender: Offender): string {
  const {
    civilEnforcementList = [],
    reductionValue,
    allowEarlyReductionForPayment,
    earlyPaymentCheck,
  } = offender
  const charges = [shareOf(offender), ...civilEnforcementList.map(({ value }) => pence(value))]
  const isEarly = isOn(allowEarlyReductionForPayment) && isOn(earlyPaymentCheck)
  const reduction = isEarly ? Math.max(0, pence(reductionValue)) : 0
  return money(sum(charges.filter((charge) => charge > 0)) - reduction)
}

/** The offenders with their shares, and the charges that the organisation begins with. */
export function chargedClaims(
  offenders: Offender[],
  shares: number[],
  rules: CivilRecoveryConfiguration = {},
  genders: { keys: string; val: string }[] = [],
): Offender[] {
  const { allowEarlyReductionForPayment: early, defaultReductionValueAllowOverride: override } = rules
  const { defaultReductionValue: reduction, civilEnforcementList: charges = [] } = rules
  return offenders.map(cleaned).map((offender, index) => {
    const own = offender.civilEnforcementList ?? []
    const gender = genderOf(offender, genders) ?? genders[0]
    const claim: Offender = {
      ...offender,
      productStockValue: money(shares[index]),
      ...(gender && { gender }),
      ...(!offender.civilRecoveryStatusValue && withStatus()),
      ...(early !== undefined && { allowEarlyReductionForPayment: early }),
      ...(reduction !== undefined && { reductionValue: offender.reductionValue ?? money(pence(reduction)) }),
      ...(override !== undefined && { defaultReductionValueAllowOverride: override }),
      ...(charges.length && {
        civilEnforcementList: own.length
          ? own.map((charge) => ({ ...charge, ...overrideOf(charges.find(({ id }) => same(id, charge.id))) }))
          : charges.map((charge) => ({ ...charge })),
      }),
    }
    return { ...claim, recovery: chargedAmount(claim) }
  })
}

const overrideOf = (charge?: { allowOverride?: unknown }) =>
  charge?.allowOverride === undefined ? {} : { allowOverride: charge.allowOverride }

/** Some records have the key of a gender, others its text. */
export const genderOf = ({ sex_usr }: Offender, genders: { keys: string; val: string }[]) =>
  genders.find(({ keys, val }) => same(keys, sex_usr) || same(val, sex_usr))

/** As numbers are written within the country: 10 or 11 signs, 0 and another digit first. */
export const isMobile = (number: string): boolean => /^0\d.{8,9}$/.test(number)
