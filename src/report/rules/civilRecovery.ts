/*
 * Decides whether a report goes without its civil recovery part. Where the advanced form is on,
 * only the access level and the completeness of the data count. Otherwise the part needs
 * offenders, products and either a valuable enough product or the organisation's own setting.
 */
import { isOn, same } from '@/core/compare'
import type { CivilRecoveryConfiguration, FormConfiguration } from '../model/configuration'
import type { Offender } from '../model/parts/offenders'
import type { Report } from '../model/report'

export const CIVIL_RECOVERY = 'st7'

type Organisation = Pick<FormConfiguration, 'civilRecovery' | 'hasCivilRecovery' | 'accessLevel'>

/** Whether the report has no part about civil recovery. */
export function hidesCivilRecovery(report: Report, organisation: Organisation): boolean {
  const { civilRecovery } = organisation
  if (civilRecovery && isOn(civilRecovery.advancedCivilRecoveryForm)) {
    return !isAllowed(organisation) || !isComplete(report, civilRecovery)
  }
  if (!report.offenders.length || !report.products.length) return true
  // One ticked line worth more than 10 a piece is enough. The quantity plays no part: five pieces
  // at 4 don't qualify, nor does one at exactly 10.
  const worthIt = report.products.some(
    (line) => line.incident_checkbox && Number(line.incident_unitValue) > 10,
  )
  return !worthIt && !organisation.hasCivilRecovery
}

/**
 * An empty or absent list of levels admits everybody.
 */
function isAllowed({ civilRecovery, accessLevel }: Organisation): boolean {
  const levels = civilRecovery?.civilRecoveryAllowedBasedOnAccessLevel ?? []
  return !levels.length || levels.some((level) => same(level, accessLevel))
}

const blank = (value: unknown) => value === null || String(value).trim() === ''

/** When an offender's record lacks what is asked for. */
const lacks: Record<string, [member: keyof Offender, is: (value: unknown) => boolean]> = {
  offenderImage: ['images', (value) => same(value, 0)],
  offenderFirstName: ['firstname_usr', (value) => blank(value) || /^\s*unknown\s*$/i.test(String(value))],
  offenderLastName: ['lastname_usr', blank],
  offenderAddress: ['address_usr', blank],
  offenderDOB: ['dob_usr', (value) => value === null || value === ''],
}

/**
 * With nothing required, even a report without offenders is complete. Otherwise it needs at least
 * one, since every() alone would accept an empty list.
 */
function isComplete(report: Report, configuration: CivilRecoveryConfiguration): boolean {
  const required = configuration.requiredDataForCivilRecoveryFormList ?? []
  if (!required.length) return true
  const recovered = 'recProdect' in report.productTotals ? report.productTotals.recProdect : undefined
  if (required.includes('recoveredProducts') && same(recovered, 0)) return false
  return (
    report.offenders.length > 0 &&
    report.offenders.every((offender) =>
      required.every((item) => {
        // An item without an entry in lacks, such as recoveredProducts, passes here, and so does a
        // member that the record leaves undefined.
        const [member, isMissing] = lacks[item] ?? []
        return !member || offender[member] === undefined || !isMissing(offender[member])
      }),
    )
  )
}
