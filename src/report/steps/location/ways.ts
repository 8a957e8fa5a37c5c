import { isOn, same } from '@/core/compare'
import { can } from '@/core/rights'
import type { CategoryRecord } from '../../model/configuration'

/** What a category has to allow for each way to say where something happened; the ways are the kinds of the record. */
const switches = {
  '0': ['let_me_choose'],
  '2': ['my_store'],
  '1': ['locate_me_automatically'],
  '3': ['add_new_location', 'add_new_point_of_interest'],
  '4': ['let_me_choose', 'multi_location'],
  '5': ['unknown_location'],
} as const

export type Way = keyof typeof switches

/** In the order in which they are offered. */
const ways: Way[] = ['0', '2', '1', '3', '4', '5']
const toVenue: Way[] = ['0', '2', '1']

/** One venue is the same however it was found. */
export const sortOf = (kind: unknown) => (toVenue.some((way) => same(way, kind)) ? 'venue' : String(kind))

/** Whether a place of this kind can be said this way. */
export const says = (way: Way, kind: unknown) => sortOf(way) === sortOf(kind)

export const needsVenues = (way: Way) => way === '4' || toVenue.includes(way)

/** The ways that a category offers to this person. */
export function waysOf(category: CategoryRecord | undefined): Way[] {
  return ways
    .filter((way) => switches[way].every((name) => isOn(category?.[name])))
    .filter((way) => way !== '3' || can('venuesManager', 'add'))
}
