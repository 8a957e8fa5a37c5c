import { joinedList, type ListChange } from '../src/core/listChanges'
import { Refusal } from './refusal'

type Fields = Record<string, unknown>

function listChangesOf(text: string): Record<string, ListChange | undefined> {
  try {
    return Object(JSON.parse(text))
  } catch {
    throw new Refusal(422, 'What was changed in lists could not be read.')
  }
}

/**
 * What somebody changed in the form of a record. The others are sent too, but somebody else may have corrected them
 * since the form was opened; likewise the other entries of a list, as the record has it now.
 */
export function changedFields(input: Fields, now: Fields = {}): Fields {
  const { unchanged, list_changes, ...sent } = input
  const left = String(unchanged ?? '').split(',')
  const lists = listChangesOf(String(list_changes || '{}'))
  return Object.fromEntries(
    Object.entries(sent)
      .filter(([name]) => !left.includes(name))
      .map(([name, value]) => {
        const [change, stored] = [lists[name], now[name]]
        const own = value === '' ? [] : [value].flat()
        return [name, change && Array.isArray(stored) ? joinedList(stored, own, change) : value]
      }),
  )
}

/** The fields of a record as they are now, with what somebody changed in its form. */
export const withChanges = (now: Fields, input: Fields): Fields => ({ ...now, ...changedFields(input, now) })
