import type { Id } from '@/core/ids'
import { fields } from '@/shared/questions/formFields'
import { definePart } from '../reportPart'
import type { YesNo } from './people'

/** Shares and amounts stand with the offenders. */
export interface CivilRecoveryPart {
  /** Missing until somebody answers. */
  hasCivilRec?: YesNo
  whyNot?: string
  /** The ids of the offenders that it covers; no list where somebody said that there is none. */
  civilRecOffender?: Id[] | ''
}

declare module '../reportPart' {
  interface ReportState {
    civilRecovery: CivilRecoveryPart
  }
  interface StoredReport {
    civilRecovery?: CivilRecoveryPart
  }
}

export default definePart({
  lists: [
    {
      of: ({ civilRecovery }) => civilRecovery.civilRecOffender || [],
      put: ({ civilRecovery }, civilRecOffender) => void Object.assign(civilRecovery, { civilRecOffender }),
      namesOf: (id) => [id],
    },
  ],
  askedBy: [fields.civilRecovery, fields.civilRecoveryForm],
  start: () => ({ civilRecovery: {} }),
  // Claims fall away with the goods, also where their page stays.
  send: (_report, answersTo) => ({ civilRecovery: answersTo(fields.civilRecovery).civilRecovery }),
  restore: { civilRecovery: (part, report) => void (report.civilRecovery = part) },
})
