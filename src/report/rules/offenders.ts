import { isOn, listOf } from '@/core/compare'
import type { IncidentConfiguration, OutcomeTypeLink } from '../model/configuration'
import type { Offender } from '../model/parts/offenders'

type Sanction = Exclude<Offender['sanction'], '' | undefined>

export const NO_ACTION: Sanction = { value: 0, name: 'No Action' }

/** What may become of the offenders of an outcome and type. */
export const measuresFor = (link: OutcomeTypeLink | undefined, incident: IncidentConfiguration) => ({
  bans: isOn(link?.offender_fields?.ban) ? Object.entries(incident.offender_ban_list ?? {}) : [],
  sanctions: isOn(link?.offender_fields?.sanctioned) ? listOf(incident.sanctioned_list as Sanction[]) : [],
})

/** An offender without a ban or sanction that nobody could choose, and with the sanction that a new report begins with. */
export function withMeasures(
  offender: Offender,
  { bans, sanctions }: ReturnType<typeof measuresFor>,
): Offender {
  const { ban_for, ban_from, sanction, description_san, ...others } = offender
  return {
    ...others,
    ...(bans.length && ban_for !== undefined && { ban_for, ban_from }),
    ...(sanctions.length && { sanction: sanction ?? NO_ACTION, description_san }),
  }
}
