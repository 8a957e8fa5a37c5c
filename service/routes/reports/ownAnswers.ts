import { listOf } from '../../../src/core/compare'
import { fields } from '../../../src/shared/questions/formFields'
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

type Labelled = keyof typeof labels.incident

const questionOf = (number: Labelled) => {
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
  const all: [step: Labelled, answer: string | undefined, question?: string][] = [
    [fields.victims, denial(victim, 'isvictimInvolved', 'victimDetails')],
    [fields.witnesses, denial(Witness, 'isWitnessInvolves', 'witnesses')],
    [fields.offenders, denial(offender, 'isOffenderInvolved', 'offenderDetails'), questionOf(97)],
    [fields.civilRecovery, denial(civilRecovery, 'hasCivilRec', 'civilRecOffender')],
    [fields.vehicles, no(report.areVehicleInvolved === 'no' && !report.vehicle?.length)],
    [fields.police, no(false, police?.whyNot) || (informed && yesOrNo[informed])],
    [fields.police, police?.police_attending && yesOrNo[police.police_attending], 'Are the police coming?'],
    [fields.linkedStaff, linked.join(', ') || no(colleagues?.isSet === false && !!colleagues.isDenied)],
    [fields.vehicleIncident, no(report.vehicleIncident === 'no' && !described.length)],
    ...described.map((one): (typeof all)[number] => [
      fields.vehicleIncident,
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
  return all.flatMap(([step, answer, question = questionOf(step)]) =>
    answer?.trim() ? [{ step, question, answer }] : [],
  )
}
