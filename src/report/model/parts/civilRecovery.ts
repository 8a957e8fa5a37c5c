import type { Id } from '@/core/ids'
import { definePart } from '../reportPart'
import type { YesNo } from './people'

/** Shares and amounts stand with the offenders. */
export interface CivilRecoveryPart {
  /** Missing until somebody answers. */
  hasCivilRec?: YesNo
  whyNot?: string
  /** The ids of the offenders that it covers. */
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
  start: () => ({ civilRecovery: {} }),
  send: ({ civilRecovery }, withheld) => ({ civilRecovery: withheld.civilRecovery ? {} : civilRecovery }),
  restore: { civilRecovery: (part, report) => void (report.civilRecovery = part) },
})
