import type { Id } from '@/core/ids'
import { definePart } from '../reportPart'
import type { Person, YesNo } from './people'

export interface VictimOrWitness extends Person {
  categories?: { id_uct: Id; title_uct?: string }[]
}

/** Where nobody was involved the list is an empty text. */
export interface VictimPart {
  isvictimInvolved: YesNo
  victimDetails: VictimOrWitness[] | ''
  whyNot?: string
}

declare module '../reportPart' {
  interface ReportState {
    victim?: VictimPart
  }
  interface StoredReport {
    victim?: VictimPart
  }
}

export default definePart({
  start: () => ({ victim: undefined }),
  send: ({ victim }) => ({ victim }),
  restore: { victim: (part, report) => void (report.victim = part) },
})
