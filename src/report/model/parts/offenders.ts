import type { Id } from '@/core/ids'
import { same } from '@/core/compare'
import { modules } from '@/core/modules'
import { fields } from '@/shared/questions/formFields'
import { claimed } from '../../rules/recovery'
import type { FieldId } from '../configuration'
import { entryOf, type NamedRecords } from '../namedRecords'
import { definePart, type ReportList, type ReportState } from '../reportPart'
import { listOfNamed, namedPeople, type Person, type YesNo } from './people'

/** An offender's record with what this incident adds to it. */
export interface Offender extends Person {
  address_usr?: string | null
  dob_usr?: string | null
  p_mob_usr?: string
  sex_usr?: Id
  form_identity?: IdentityPaper[]

  offenderStatus?: Id | null
  /** Of the chosen status; an offender without it has none yet. */
  civil_recovery_it?: unknown
  selectedOffenderStatus?: Record<string, unknown> | null
  ban_for?: { id: Id; val: string } | ''
  /** DD-MM-YYYY */
  ban_from?: string
  sanction?: { value: Id; name: string } | ''
  description_san?: string

  sentenced?: 'true' | 'false' | boolean
  year?: Id
  month?: Id
  day?: Id

  /** The share of the goods' value, and the one that was accepted last. */
  productStockValue?: Id
  pre_productStockValue?: Id
  /** What civil recovery claims. */
  recovery?: Id
  /** A stored report may bring it as a list of one. */
  civilRecoveryStatusValue?: CivilRecoveryStatus | CivilRecoveryStatus[] | null
  civilRecoveryStatus?: Id
  civilEnforcementList?: EnforcementCharge[]
  allowEarlyReductionForPayment?: unknown
  earlyPaymentCheck?: boolean
  reductionValue?: Id
  defaultReductionValueAllowOverride?: unknown
  gender?: { keys: Id; val: string }
  gender_title?: string
}

export interface IdentityPaper {
  form_identity_usr: Id
  /** The server's spelling. */
  form_identity_refernce: string
  form_identity_other: string
}

export interface CivilRecoveryStatus {
  id_it: Id
  name_it?: string
  [member: string]: unknown
}

export interface EnforcementCharge {
  id: Id
  value: Id
  allowOverride?: unknown
  [member: string]: unknown
}

/** Where nobody was involved the lists are empty texts. */
export interface OffenderPart {
  isOffenderInvolved: YesNo
  whyNot?: string
  offenderDetails: Offender[] | ''
  /** What the police did, by the offender's id. */
  actionTaken?: Record<string, unknown> | ''
}

declare module '../reportPart' {
  interface ReportState {
    offender?: OffenderPart | null
  }
  interface StoredReport {
    offender?: OffenderPart
  }
}

export const namedOffenders: NamedRecords<Offender> = {
  ...namedPeople,
  module: modules.offender,
  of: ({ offender }) => offender?.offenderDetails || [],
  put(report, offenderDetails) {
    const before = report.offender
    const actionTaken = { ...(before?.actionTaken || undefined) }
    // What the police did about somebody goes with them.
    for (const { id_usr } of before?.offenderDetails || []) {
      if (!offenderDetails.some((other) => same(other.id_usr, id_usr))) delete actionTaken[String(id_usr)]
    }
    report.offender = {
      isOffenderInvolved: 'yes',
      whyNot: '',
      offenderDetails,
      actionTaken: Object.keys(actionTaken).length ? actionTaken : '',
    }
  },
}

/** The same report, where those whom this device wrote down are called as the records that they became elsewhere. */
export function withRecordsOf<State extends ReportState>(theirs: ReportState, report: State): State {
  const records = namedOffenders.of(theirs).filter(({ key }) => key != null)
  const { offender, civilRecovery } = report
  if (!records.length || !offender) return report
  const idOf = (id?: Id) => records.find(({ key }) => same(key, id))?.id_usr ?? id!
  const { offenderDetails: offenders, actionTaken } = offender
  const { civilRecOffender } = civilRecovery
  return {
    ...report,
    offender: {
      ...offender,
      offenderDetails: offenders && offenders.map((one) => ({ ...one, id_usr: idOf(one.id_usr) })),
      actionTaken:
        actionTaken &&
        Object.fromEntries(Object.entries(actionTaken).map(([id, action]) => [idOf(id), action])),
    },
    civilRecovery: {
      ...civilRecovery,
      ...(civilRecOffender && { civilRecOffender: civilRecOffender.map(idOf) }),
    },
  }
}

/** What the police did about each offender. */
const actions: ReportList<[offender: string, action: unknown]> = {
  of: ({ offender }) => Object.entries(offender?.actionTaken || {}),
  put({ offender }, entries) {
    if (offender) offender.actionTaken = entries.length ? Object.fromEntries(entries) : ''
  },
  namesOf: ([offender]) => [offender],
}

/** What other fields than those about offenders add to each of them. */
const additions: [field: FieldId, members: readonly (keyof Offender)[]][] = [
  [fields.civilRecovery, claimed],
  [fields.policeAction, ['sentenced', 'year', 'month', 'day']],
]

export default definePart({
  named: namedOffenders,
  lists: [listOfNamed(namedOffenders), actions],
  askedBy: [fields.offenders, fields.findOffenders, fields.selectedOffenders],
  start: () => ({ offender: undefined }),
  none: () => ({ offender: null }),
  send({ offender }, answersTo) {
    if (!offender?.offenderDetails) return { offender }
    const added = ({ id_usr }: Offender) =>
      additions.flatMap(([field, members]) => {
        const known = entryOf(namedOffenders, answersTo(field), id_usr)
        return members.map((member) => [member, known?.[member]])
      })
    const offenderDetails = offender.offenderDetails.map((one) => ({
      ...one,
      ...Object.fromEntries(added(one)),
    }))
    const { actionTaken = '' } = answersTo(fields.policeAction).offender ?? {}
    return { offender: { ...offender, offenderDetails, actionTaken } }
  },
  restore: { offender: (part, report) => void (report.offender = part) },
})
