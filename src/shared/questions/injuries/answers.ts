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

/** A questionnaire as the server keeps it, with the names of the questions that nobody answered: these have a no. */
export type StoredInjury = Record<string, unknown> & { unanswered?: string[] }

/** What the server has under a name; nothing where it knows that nobody answered. */
export function answerTo(stored: StoredInjury, name: string): Choice {
  if (isOn(stored[name])) return YES
  if (same(stored[name], UNSURE)) return UNSURE
  return listOf(stored.unanswered).includes(name) ? undefined : NO
}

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
    // Of these nobody may be told a no that nobody gave.
    const isLacking = canBeUnsure.includes(name) && (stored[choiceNames[name]] ?? '') === ''
    return isLacking ? undefined : answerTo(stored, choiceNames[name])
  }
  const text = (name: string) => String(stored[name] ?? '')
  const answers: InjuryAnswers = {
    ...made(choiceNames, choice),
    ...made(textNames, (name) => text(textNames[name])),
    regions: made(regionNames, (region) => ({
      hurt: answerTo(stored, `option_${region}`),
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

type SentAnswers = Record<string, Id | null>

/** The answers by the names under which they are sent; null where nobody answered. */
export function sentAnswers({ regions, ...answers }: InjuryAnswers): SentAnswers {
  const each = (name: (region: RegionNumber) => string, value: (region: RegionAnswers) => Id | null) =>
    Object.fromEntries(regionNumbers.map((region) => [name(region), value(regions[region])]))
  return {
    ...made(choiceNames, (name) => answers[name] ?? null),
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
      ({ hurt }) => hurt ?? null,
    ),
  }
}

/** Servers expect a no where nobody answered; which questions these are is said besides. */
export function withUnanswered(sent: SentAnswers): Record<string, Id> {
  const unanswered = Object.keys(sent).filter((name) => sent[name] === null)
  return { ...made(sent, (name) => sent[name] ?? NO), unanswered: unanswered.join() }
}
