import { isOn, listOf } from '@/core/compare'
import { answerTo, UNSURE, YES, type StoredInjury } from '@/shared/questions/injuries/answers'
import { entered, type Fact } from '@/shared/records/record'
import type { IncidentDetailRecord } from '../details'
import type { Wording } from './wording'

const NOTHING = 'N/A'
const text = (value: unknown) => entered(value) ?? NOTHING

function answered(injury: StoredInjury, name: string, { label }: Wording): string {
  const answer = answerTo(injury, name)
  if (answer === undefined) return 'Not answered'
  return answer === UNSURE ? label('incident', 2422, 'Not sure') : answer === YES ? 'YES' : 'NO'
}

/** The parts of the body in the order of the form, with their numbers in the record. */
const regionsOf = ({ label }: Wording) =>
  [
    [1, label('app_common', 3571, 'Head')],
    [2, label('incident', 2773, 'Left arm')],
    [3, label('incident', 2751, 'Right arm')],
    [4, label('incident', 2796, 'Body')],
    [6, label('incident', 2750, 'Right leg')],
    [5, label('incident', 2772, 'Left leg')],
  ] as const

/** Some servers name the places that hurt, others their numbers. */
function placesOf(injury: StoredInjury, region: number, { labelGroup }: Wording): string {
  const names = labelGroup<{ options?: Record<string, Record<string, string>> }>('injury')?.options?.[region]
  const places = injury[`options_${region}`]
  const list = typeof places === 'string' ? places.split(',') : listOf(places as string[])
  return list.map((place) => names?.[place] ?? place).join(', ') || NOTHING
}

/** What was done for somebody who was hurt. */
function careFor(injury: StoredInjury, words: Wording): Fact[] {
  const { label } = words
  const answer = (name: string, question: string): Fact => ({
    label: question,
    value: answered(injury, name, words),
  })
  /** What a yes leads to; whoever wasn't sure may have said something too. */
  const detail = (name: string, told: string, about: string, full?: boolean): Fact[] =>
    isOn(injury[name]) || entered(injury[told]) ? [{ label: about, value: text(injury[told]), full }] : []
  const after = (name: string, fact: Fact) => (isOn(injury[name]) ? [fact] : [])
  const givenBy = label('incident', 2417, 'Given by')
  return [
    answer('first_aid', `${label('incident', 2416, 'First aid given')}?`),
    ...detail('first_aid', 'first_aid_administered', givenBy),
    ...detail('first_aid', 'first_aid_details', label('incident', 2418, 'Details'), true),
    answer('eye_injury', label('incident', 2419, 'Eye injury')),
    ...after('eye_injury', answer('eye_injury_los', label('incident', 2420, 'Loss of sight'))),
    answer('loss_cons', label('incident', 2421, 'Loss of consciousness')),
    ...detail('loss_cons', 'loss_cons_reason', label('incident', 2425, 'Reason')),
    answer('require_resec', label('incident', 2426, 'Resuscitation needed')),
    ...detail('require_resec', 'require_resec_administered', givenBy),
    answer('scene_taken', label('incident', 2427, 'Taken from the scene')),
    ...detail('scene_taken', 'scene_taken_hosp', label('incident', 2428, 'Hospital')),
    ...after(
      'scene_taken',
      answer('scene_taken_hosp_duration', label('incident', 2429, 'Kept there for more than a day')),
    ),
  ]
}

/** How each person was hurt, part by part of the body, and what was done for them. */
export const injuriesOf = ({ injury }: IncidentDetailRecord, words: Wording) =>
  listOf(injury).map((one) => ({
    name: entered(one.Name) ?? words.label('incident', 2400, 'Unknown'),
    regions: regionsOf(words).map(([region, name]) => ({
      name,
      isHurt: isOn(one[`option_${region}`]),
      hurt: answered(one, `option_${region}`, words),
      places: placesOf(one, region, words),
      details: text(one[`details_${region}`]),
    })),
    care: careFor(one, words),
  }))

/** The headings of a table of the parts of the body. */
export const injuryHeadings = ({ label }: Wording) => ({
  name: label('incident', 2795, 'Part of the body'),
  hurt: label('incident', 2739, 'Injured'),
  places: label('incident', 2761, 'Where'),
  details: label('app_common', 3442, 'Details'),
})
