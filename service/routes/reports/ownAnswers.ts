import { listOf } from '../../../src/core/compare'
import labels from '../../data/labels/incidentForm'
import type { SentReport } from './record'

/** What somebody said to a question that every form may have, by the number of the step that asked. */
interface OwnAnswer {
  step: number
  question: string
  answer: string
}

/** What a report says of victims, witnesses and the like. */
interface Involved {
  whyNot?: string
  [answerOrList: string]: unknown
}

const questionOf = (number: keyof typeof labels.incident) => {
  const label: string | { text: string } = labels.incident[number]
  return typeof label === 'string' ? label : label.text
}
const words = (...all: unknown[]) => all.filter(Boolean).join(' ')
const yesOrNo = { yes: 'Yes', no: 'No' }
const no = (isSaid: boolean, reason?: string) => (reason ? `No: ${reason}` : isSaid ? 'No' : undefined)

/** Whoever says no leaves no list: an empty one stands where nobody said it, or somebody could name nobody. */
const denial = (part: Involved | undefined, answer: string, list: string) =>
  part && no(part[answer] === 'no' && !Array.isArray(part[list]), part.whyNot)

/** What the form's own steps were told and no other part of an incident has a place for. */
export function ownAnswers(report: SentReport): OwnAnswer[] {
  const { victim, Witness, offender, civilRecovery } = report as Record<string, Involved | undefined>
  const { securityIncident: police, linkedStaff: colleagues } = report
  const described = listOf(report.linked_vehicle_incident).filter(Boolean)
  const linked = listOf(colleagues?.linkedStaff).map(({ caption }) => caption)
  const informed = police?.isPoliceInform
  const all: [step: number, question: string, answer: string | undefined][] = [
    [98, questionOf(98), denial(victim, 'isvictimInvolved', 'victimDetails')],
    [99, questionOf(99), denial(Witness, 'isWitnessInvolves', 'witnesses')],
    [210, questionOf(97), denial(offender, 'isOffenderInvolved', 'offenderDetails')],
    [60, questionOf(60), denial(civilRecovery, 'hasCivilRec', 'civilRecOffender')],
    [54, questionOf(54), no(report.areVehicleInvolved === 'no' && !report.vehicle?.length)],
    [18, questionOf(18), no(false, police?.whyNot) || (informed && yesOrNo[informed])],
    [18, 'Are the police coming?', police?.police_attending && yesOrNo[police.police_attending]],
    [32, questionOf(32), linked.join(', ') || no(colleagues?.isSet === false && !!colleagues.isDenied)],
    [1003, questionOf(1003), no(report.vehicleIncident === 'no' && !described.length)],
    ...described.map((one): (typeof all)[number] => [
      1003,
      questionOf(1003),
      [
        one.licence_plate_vtk,
        words(one.colour_vtk, one.make_vtk, one.model_vtk),
        one.status,
        one.description_vtk,
      ]
        .filter(Boolean)
        .join(', '),
    ]),
  ]
  return all.flatMap(([step, question, answer]) => (answer?.trim() ? [{ step, question, answer }] : []))
}
