import dayjs from 'dayjs'
import { present } from '@/core/clock'
import { isOn, same } from '@/core/compare'
import { fields } from '@/shared/questions/formFields'
import { placesOf, placing } from '../rules/areas'
import { typesFor } from '../rules/classification'
import { describing, stockOf, totalsOf } from '../rules/goods'
import { linkOf } from '../rules/hidden'
import { measuresFor, withMeasures } from '../rules/offenders'
import { owesNothing } from '../rules/recovery'
import { finishFor, KEPT_TIME } from '../rules/times'
import { claimsOf, keepsClaims } from './claims'
import type { FieldId, FormConfiguration } from './configuration'
import type { RespondingOfficer } from './parts/police'
import type { Report } from './report'
import type { ReportState } from './reportPart'

/** Who deals with it, as far as that is known: until somebody says otherwise, the police force of the venue. */
export function officerOf(report: Report, { policeForces }: FormConfiguration): RespondingOfficer {
  const { securityIncident: part, venue, wasSubmitted } = report
  const force = wasSubmitted
    ? undefined
    : policeForces?.find(({ id_pat }) => same(id_pat, venue.police_force))
  const usual = force && { selectedRespondingOfficer: force, selectedOfficerInCharge: force }
  return { ...usual, ...(part?.respondingOfficer || undefined) }
}

/** When it was over: as long as nobody says so, a minute after its start. A submitted incident keeps what it said. */
export function finishOf(report: Report, original: Report, isAsked: boolean): string {
  const { date, finish_date: finish, wasSubmitted } = report
  const stays = wasSubmitted ? !finish || !date || date === original.date : !finish && !isAsked
  return stays ? finish : finishFor(date || dayjs(present()).format(KEPT_TIME), finish)
}

/** What follows from other answers needs the incident as the server had it, and the fields that the report asks. */
type Follows = (
  report: Report,
  original: Report,
  configuration: FormConfiguration,
  asks: (field: FieldId) => boolean,
) => Partial<ReportState>

/** Whether somebody has changed one of these here. All of a new report was entered here. */
const isChanged = (report: Report, original: Report, ...names: (keyof ReportState)[]) =>
  !report.wasSubmitted || names.some((name) => !same(report[name], original[name]))

/**
 * What a report says although nobody entered it: it follows from other answers, and from what these are in the end.
 * An incident that was submitted keeps what it said then, until somebody changes what that follows from.
 */
export const implied: Follows = (report, original, configuration, asks) => {
  const follow: Follows[] = [goods, furtherTypes, measures, claims, police]
  const members: Partial<ReportState> = {}
  for (const one of follow) {
    Object.assign(members, one(report.with(members), original, configuration, asks))
  }
  return members
}

/** Which pieces count depends on whether their place is known. */
const goods: Follows = (report, original, { areas, incident }) => {
  const { products: lines, venue } = report
  const products = lines.map(placing(report, original, areas))
  const isSame = products.every((line, index) => line === lines[index])
  if (!lines.length || (report.wasSubmitted && isSame)) return {}
  const stockLoad = stockOf(linkOf(incident.outcome_type_link, report), report)
  const described = describing(!!placesOf(venue, areas)?.length, stockLoad)
  return { products, productTotals: totalsOf(products, described, stockLoad) }
}

/** Those that nobody could choose any more beside the type. */
const furtherTypes: Follows = (report, original, configuration) => {
  const { subTypes, typeId, venue } = report
  const isSameVenue = report.wasSubmitted && same(venue.id, original.venue.id)
  if (!subTypes.length || (isSameVenue && !isChanged(report, original, 'categoryID', 'outcomeID', 'typeId')))
    return {}
  const isAsked = isOn(configuration.incident.enable_incident_sub_type)
  const offered = isAsked ? typesFor(report, configuration).filter(({ id_it }) => !same(id_it, typeId)) : []
  return { subTypes: subTypes.filter((id) => offered.some(({ id_it }) => same(id_it, id))) }
}

/** Bans and sanctions are for those who did what the type says. */
const measures: Follows = (report, original, { incident }, asks) => {
  const { offender } = report
  const isDue = asks(fields.selectedOffenders) && isChanged(report, original, 'outcomeID', 'typeId')
  if (!offender?.offenderDetails || !isDue) return {}
  const offered = measuresFor(linkOf(incident.outcome_type_link, report), incident)
  const offenderDetails = report.offenders.map((one) => withMeasures(one, offered))
  return { offender: { ...offender, offenderDetails } }
}

/** Whoever took part pays, and nobody else. */
const claims: Follows = (report, original, configuration) => {
  const { offender, civilRecovery: part } = report
  if (!offender?.offenderDetails || part.hasCivilRec !== 'yes' || keepsClaims(report, original)) return {}
  const offenderDetails = owesNothing(report) ? report.offenders : claimsOf(report, original, configuration)
  const civilRecOffender = offenderDetails.map(({ id_usr }) => id_usr!)
  return { offender: { ...offender, offenderDetails }, civilRecovery: { ...part, civilRecOffender } }
}

const police: Follows = (report, _original, configuration, asks) => {
  const { securityIncident: part } = report
  const officer = officerOf(report, configuration)
  const isKnown = part?.isPoliceInform === 'yes' && Object.keys(officer).length
  return asks(fields.policeOfficer) && isKnown
    ? { securityIncident: { ...part, respondingOfficer: officer } }
    : {}
}
