import dayjs from 'dayjs'
import { present } from '@/core/clock'
import { same } from '@/core/compare'
import { usualPlace } from '../rules/areas'
import { finishFor, KEPT_TIME } from '../rules/times'
import type { FormConfiguration } from './configuration'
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

/**
 * What a report says although nobody entered it: it follows from other answers, and from what these are in the end.
 * An incident that was submitted keeps what it said then.
 */
export function implied(
  report: Report,
  original: Report,
  configuration: FormConfiguration,
  asksForOfficer: boolean,
): Partial<ReportState> {
  return {
    finish_date: finishOf(report, original),
    products: productsOf(report, configuration),
    ...(asksForOfficer && { securityIncident: policeOf(report, configuration) }),
  }
}

function finishOf({ date, finish_date: finish, editing, wasSubmitted }: Report, original: Report): string {
  const start = date || (editing ? '' : dayjs(present()).format(KEPT_TIME))
  const stays = !finish || !start || (wasSubmitted && date === original.date)
  return stays ? finish : finishFor(start, finish)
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
