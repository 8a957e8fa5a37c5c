/*
 * Keeps the answer about witnesses, offers the people in it as one of the report's lists of named
 * persons and sends the whole answer as `Witness`.
 */
import { fields } from '@/shared/questions/formFields'
import type { NamedRecords } from '../namedRecords'
import { definePart } from '../reportPart'
import { listOfNamed, namedPeople, type YesNo } from './people'
import type { VictimOrWitness } from './victims'

/** Where there was nobody the list is an empty text. */
export interface WitnessPart {
  isWitnessInvolves: YesNo
  witnesses: VictimOrWitness[] | ''
  whyNot?: string
}

declare module '../reportPart' {
  interface ReportState {
    witness?: WitnessPart | null
  }
  interface StoredReport {
    witness?: WitnessPart
  }
}

export const namedWitnesses: NamedRecords<VictimOrWitness> = {
  ...namedPeople,
  module: '257w',
  // No answer yet, null and the empty text all read as an empty list. Writing builds a whole new
  // answer, so an earlier `whyNot` goes.
  of: ({ witness }) => witness?.witnesses || [],
  put: (report, witnesses) => void (report.witness = { isWitnessInvolves: 'yes', witnesses }),
}

export default definePart({
  named: namedWitnesses,
  lists: [listOfNamed(namedWitnesses)],
  askedBy: [fields.witnesses, fields.findWitnesses, fields.selectedWitnesses],
  start: () => ({ witness: undefined }),
  // Null is written into the JSON that is sent, whereas the undefined start leaves `Witness` out
  // of it.
  none: () => ({ witness: null }),
  send: ({ witness }) => ({ Witness: witness }),
  restore: { witness: (part, report) => void (report.witness = part) },
  sentAs: { witness: ['Witness'] },
})
