import type { Id } from '@/core/ids'
import { fields } from '@/shared/questions/formFields'
import { definePart } from '../reportPart'
import type { YesNo } from './people'

/** A police force or another authority. */
export interface PoliceForce {
  id_pat: Id
  name_pat?: string
  [member: string]: unknown
}

/** `policeInfo`: the officer who came and the one in charge, by the names that the incident's record has for them. */
export interface RespondingOfficer {
  police_log_number?: string
  police_crime_reference_number?: string
  /** Null where somebody said that it isn't known. */
  selectedRespondingOfficer?: PoliceForce | null
  responding_officer_name?: string
  responding_officer_collar_number?: string
  responding_officer_email?: string
  responding_officer_telephone?: string
  selectedOfficerInCharge?: PoliceForce | null
  incharge_officername?: string
  incharge_collar_number?: string
  incharge_email?: string
  incharge_telephone?: string
  [input: string]: unknown
}

export interface PolicePart {
  isPoliceInform?: YesNo
  whyNot?: string
  respondingOfficer?: RespondingOfficer | ''
  /** Carried along; what was done about each offender stands with the offenders. */
  actionTaken?: unknown
  isPoliceAttending?: boolean
  police_attending?: YesNo
  offenderDetails?: unknown
}

declare module '../reportPart' {
  interface ReportState {
    securityIncident: PolicePart | null
  }
  interface StoredReport {
    securityIncident?: PolicePart | null
  }
}

export default definePart({
  askedBy: [fields.police, fields.policeOfficer],
  start: () => ({ securityIncident: null }),
  send: ({ securityIncident }) => ({ securityIncident }),
  restore: { securityIncident: (part, report) => void (report.securityIncident = part) },
})
