/*
 * Keeps the victims of a report and gives the shared code for named people a way to read and
 * replace their list. The whole part is stored and sent as it stands.
 */
import type { Id } from '@/core/ids'
import { modules } from '@/core/modules'
import { fields } from '@/shared/questions/formFields'
import type { NamedRecords } from '../namedRecords'
import { definePart } from '../reportPart'
import { listOfNamed, namedPeople, type Person, type YesNo } from './people'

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
    victim?: VictimPart | null
  }
  interface StoredReport {
    victim?: VictimPart
  }
}

export const namedVictims: NamedRecords<VictimOrWitness> = {
  ...namedPeople,
  module: modules.victimWitness,
  // A part that is undefined, null or holds an empty text instead of a list reads as no victims.
  of: ({ victim }) => victim?.victimDetails || [],
  // Replaces the whole part, so an earlier no and its reason are gone; the answer is "yes" even
  // when the new list is empty.
  put: (report, victimDetails) =>
    void (report.victim = { isvictimInvolved: 'yes', victimDetails, whyNot: '' }),
}

export default definePart({
  named: namedVictims,
  lists: [listOfNamed(namedVictims)],
  askedBy: [fields.victims, fields.findVictims, fields.selectedVictims],
  start: () => ({ victim: undefined }),
  none: () => ({ victim: null }),
  send: ({ victim }) => ({ victim }),
  restore: { victim: (part, report) => void (report.victim = part) },
})
