import { fields } from '@/shared/questions/formFields'
import type { PersonKind } from '@/shared/registers/victimsWitnesses/person'
import type { FieldId } from '../../model/configuration'
import type { NamedRecords } from '../../model/namedRecords'
import type { YesNo } from '../../model/parts/people'
import { namedVictims, type VictimOrWitness } from '../../model/parts/victims'
import { namedWitnesses } from '../../model/parts/witnesses'
import type { Report } from '../../model/report'
import type { ReportState } from '../../model/reportPart'

/** What differs between victims and witnesses in a report. */
interface Involved {
  kind: PersonKind
  /** Their three pages. */
  asked: FieldId
  found: FieldId
  selected: FieldId
  question: string
  /** The member of `namesBy` and `soughtCategory` that is theirs. */
  name: 'victims' | 'witnesses'
  named: NamedRecords<VictimOrWitness>
  answer: (report: ReportState) => YesNo | undefined
  /** Of those whom somebody could not name after all an empty list remains. */
  deny: (report: Report, remaining?: []) => void
  /** What others know the buttons by that say whether somebody was injured. */
  injuredIds: [yes: string, no: string]
  /** Whoever goes on without anybody, where that is allowed, has answered no after all. */
  emptyDenies: boolean
  /** What people are told who name nobody. */
  none: string
}

const victims: Involved = {
  kind: 'victim',
  asked: fields.victims,
  found: fields.findVictims,
  selected: fields.selectedVictims,
  question: 'Was there a victim?',
  name: 'victims',
  named: namedVictims,
  answer: ({ victim }) => victim?.isvictimInvolved,
  deny: (report, victimDetails: [] | '' = '') =>
    void (report.victim = { isvictimInvolved: 'no', victimDetails, whyNot: '' }),
  injuredIds: ['mainyes_vit', 'mainno_vit'],
  emptyDenies: true,
  none: 'Please add/select a victim.',
}

const witnesses: Involved = {
  kind: 'witness',
  asked: fields.witnesses,
  found: fields.findWitnesses,
  selected: fields.selectedWitnesses,
  question: 'Did anybody see it?',
  name: 'witnesses',
  named: namedWitnesses,
  answer: ({ witness }) => witness?.isWitnessInvolves,
  deny: (report) => void (report.witness = { isWitnessInvolves: 'no', witnesses: '' }),
  injuredIds: ['mainyes_wit', 'mainno_wit'],
  emptyDenies: false,
  none: 'Please add/select a Witness.',
}

/** Whom a page is about. */
export const involvedAt = (field: FieldId): Involved =>
  [victims.asked, victims.found, victims.selected].includes(field) ? victims : witnesses
