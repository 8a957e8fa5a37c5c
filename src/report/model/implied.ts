import dayjs from 'dayjs'
import { present } from '@/core/clock'
import { same } from '@/core/compare'
import { usualPlace } from '../rules/areas'
import { fields } from '../rules/fields'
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

/**
 * What a report says although nobody entered it: it follows from other answers, and from what these are in the end.
 * An incident that was submitted keeps what it said then.
 */
export function implied(
  report: Report,
  original: Report,
  configuration: FormConfiguration,
  asks: (field: FieldId) => boolean,
): Partial<ReportState> {
  return {
    products: productsOf(report, configuration),
    ...(asks(fields.policeOfficer) && { securityIncident: policeOf(report, configuration) }),
    ...recoveryOf(report, original, configuration),
  }
}

/** Whoever took part pays, and nobody else. */
function recoveryOf(report: Report, original: Report, configuration: FormConfiguration) {
  const { offender, civilRecovery: part } = report
  if (!offender?.offenderDetails || part.hasCivilRec !== 'yes' || keepsClaims(report, original)) return {}
  const offenderDetails = owesNothing(report) ? report.offenders : claimsOf(report, original, configuration)
  const civilRecOffender = offenderDetails.map(({ id_usr }) => id_usr!)
  return { offender: { ...offender, offenderDetails }, civilRecovery: { ...part, civilRecOffender } }
}

function productsOf(report: Report, { areas }: FormConfiguration) {
  const incident_where = usualPlace(report, areas)
  return incident_where ? report.products.map((line) => ({ incident_where, ...line })) : report.products
}

function policeOf(report: Report, configuration: FormConfiguration) {
  const { securityIncident: part } = report
  const officer = officerOf(report, configuration)
  return part?.isPoliceInform === 'yes' && Object.keys(officer).length
    ? { ...part, respondingOfficer: officer }
    : part
}
