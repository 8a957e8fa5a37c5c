import { isOn, listOf, same } from '@/core/compare'
import type { Id } from '@/core/ids'
import {
  choiceNames,
  regionNames,
  regionNumbers,
  textNames,
  type ChoiceName,
  type RegionNumber,
  type TextName,
} from './names'

export const [NO, YES, UNSURE] = [0, 1, 2]

/** Nothing until somebody has answered. */
type Choice = number | undefined

interface RegionAnswers {
  hurt: Choice
  /** The ids of the places that hurt, in the order in which they were named. */
  places: number[]
  description: string
}

export type InjuryAnswers = Record<ChoiceName, Choice> &
  Record<TextName, string> & { regions: Record<RegionNumber, RegionAnswers> }

/** A questionnaire as the server keeps it. */
export type StoredInjury = Record<string, unknown>

const made = <Name extends PropertyKey, Value>(names: Record<Name, unknown>, make: (name: Name) => Value) =>
  Object.fromEntries(Object.keys(names).map((name) => [name, make(name as Name)])) as Record<Name, Value>

export const blankAnswers = (): InjuryAnswers => ({
  ...made(choiceNames, () => undefined),
  ...made(textNames, () => ''),
  regions: made(regionNames, () => ({ hurt: undefined, places: [], description: '' })),
})

const canBeUnsure: readonly ChoiceName[] = ['lossconsciousness', 'taken_f_scene']

export function answersFrom(stored: StoredInjury): InjuryAnswers {
  const choice = (name: ChoiceName): Choice => {
    const value = stored[choiceNames[name]]
    // Of these nobody may be told a no that nobody gave.
    if (canBeUnsure.includes(name)) return [NO, YES, UNSURE].find((one) => same(one, value))
    return isOn(value) ? YES : NO
  }
  const text = (name: string) => String(stored[name] ?? '')
  const answers: InjuryAnswers = {
    ...made(choiceNames, choice),
    ...made(textNames, (name) => text(textNames[name])),
    regions: made(regionNames, (region) => ({
      hurt: isOn(stored[`option_${region}`]) ? YES : NO,
      places: listOf(stored[`options_${region}`] as Id[])
        .filter((id) => id !== '' && id !== null)
        .map(Number)
        .filter(Number.isFinite),
      description: text(`details_${region}`),
    })),
  }
  // It was asked of hurt eyes only.
  if (answers.eyeinjury_val !== YES) answers.eyelost = undefined
  return answers
}

/** The answers as they are sent: what nobody answered counts as no. */
export function sentAnswers({ regions, ...answers }: InjuryAnswers): Record<string, Id> {
  const each = (name: (region: RegionNumber) => string, value: (region: RegionAnswers) => Id) =>
    Object.fromEntries(regionNumbers.map((region) => [name(region), value(regions[region])]))
  return {
    ...made(choiceNames, (name) => answers[name] ?? NO),
    ...made(textNames, (name) => answers[name]),
    ...each(
      (region) => regionNames[region],
      ({ places }) => places.join(),
    ),
    ...each(
      (region) => `option_des${region}`,
      ({ description }) => description,
    ),
    ...each(
      (region) => `option${region}`,
      ({ hurt }) => hurt ?? NO,
    ),
  }
}
