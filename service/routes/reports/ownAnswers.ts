import { listOf } from '../../../src/core/compare'
import labels from '../../data/labels/incidentForm'
import type { SentReport } from './record'

/** What somebody said to a question that every form may have, by the number of the step that asked. */
interface OwnAnswer {
  step: number
  question: string
  answer: string
}

interface Explained {
  whyNot?: string
}

const questionOf = (number: keyof typeof labels.incident) => {
  const label: string | { text: string } = labels.incident[number]
  return typeof label === 'string' ? label : label.text
}
const words = (...all: unknown[]) => all.filter(Boolean).join(' ')
const no = (part?: Explained | null) => part?.whyNot && `No: ${part.whyNot}`
const yesOrNo = { yes: 'Yes', no: 'No' }

/** What the form's own steps were told and no other part of an incident has a place for. */
export function ownAnswers(report: SentReport): OwnAnswer[] {
  const { victim, Witness, offender, civilRecovery } = report as Record<string, Explained | undefined>
  const { securityIncident: police, linkedStaff: colleagues } = report
  const informed = police?.isPoliceInform
  const all: [step: number, question: string, answer: string | undefined][] = [
    [98, questionOf(98), no(victim)],
    [99, questionOf(99), no(Witness)],
    [210, questionOf(97), no(offender)],
    [60, questionOf(60), no(civilRecovery)],
    [18, questionOf(18), no(police) || (informed && yesOrNo[informed])],
    [18, 'Are the police coming?', police?.police_attending && yesOrNo[police.police_attending]],
    [
      32,
      questionOf(32),
      listOf(colleagues?.linkedStaff)
        .map(({ caption }) => caption)
        .join(', '),
    ],
    ...listOf(report.linked_vehicle_incident)
      .filter(Boolean)
      .map((one): (typeof all)[number] => [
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
