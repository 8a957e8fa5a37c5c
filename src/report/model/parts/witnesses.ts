import { definePart } from '../reportPart'
import type { YesNo } from './people'
import type { VictimOrWitness } from './victims'

/** Where there was nobody the list is an empty text. */
export interface WitnessPart {
  isWitnessInvolves: YesNo
  witnesses: VictimOrWitness[] | ''
  whyNot?: string
}

declare module '../reportPart' {
  interface ReportState {
    witness?: WitnessPart
  }
  interface StoredReport {
    witness?: WitnessPart
  }
}

export default definePart({
  start: () => ({ witness: undefined }),
  send: ({ witness }) => ({ Witness: witness }),
  restore: { witness: (part, report) => void (report.witness = part) },
  sentAs: { witness: ['Witness'] },
})
