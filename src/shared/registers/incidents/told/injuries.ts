import { isOn, listOf, same } from '@/core/compare'
import type { StoredInjury } from '@/shared/questions/injuries/answers'
import { entered, type Fact } from '@/shared/records/record'
import type { IncidentDetailRecord } from '../details'
import type { Wording } from './wording'

const NOTHING = 'N/A'
const text = (value: unknown) => entered(value) ?? NOTHING
const yesOrNo = (value: unknown) => (isOn(value) ? 'YES' : 'NO')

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
function careFor(injury: StoredInjury, { label }: Wording): Fact[] {
  const after = (name: string, facts: Fact[]) => (isOn(injury[name]) ? facts : [])
  const orUnsure = (value: unknown) => (same(value, 2) ? label('incident', 2422, 'Not sure') : yesOrNo(value))
  const givenBy = label('incident', 2417, 'Given by')
  return [
    { label: `${label('incident', 2416, 'First aid given')}?`, value: yesOrNo(injury.first_aid) },
    ...after('first_aid', [
      { label: givenBy, value: text(injury.first_aid_administered) },
      { label: label('incident', 2418, 'Details'), value: text(injury.first_aid_details), full: true },
    ]),
    { label: label('incident', 2419, 'Eye injury'), value: yesOrNo(injury.eye_injury) },
    ...after('eye_injury', [
      { label: label('incident', 2420, 'Loss of sight'), value: yesOrNo(injury.eye_injury_los) },
    ]),
    { label: label('incident', 2421, 'Loss of consciousness'), value: orUnsure(injury.loss_cons) },
    ...after('loss_cons', [
      { label: label('incident', 2425, 'Reason'), value: text(injury.loss_cons_reason) },
    ]),
    { label: label('incident', 2426, 'Resuscitation needed'), value: yesOrNo(injury.require_resec) },
    ...after('require_resec', [{ label: givenBy, value: text(injury.require_resec_administered) }]),
    { label: label('incident', 2427, 'Taken from the scene'), value: orUnsure(injury.scene_taken) },
    ...after('scene_taken', [
      { label: label('incident', 2428, 'Hospital'), value: text(injury.scene_taken_hosp) },
      {
        label: label('incident', 2429, 'Kept there for more than a day'),
        value: yesOrNo(injury.scene_taken_hosp_duration),
      },
    ]),
  ]
}

/** How each person was hurt, part by part of the body, and what was done for them. */
export const injuriesOf = ({ injury }: IncidentDetailRecord, words: Wording) =>
  listOf(injury).map((one) => ({
    name: entered(one.Name) ?? words.label('incident', 2400, 'Unknown'),
    regions: regionsOf(words).map(([region, name]) => ({
      name,
      isHurt: isOn(one[`option_${region}`]),
      hurt: yesOrNo(one[`option_${region}`]),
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
