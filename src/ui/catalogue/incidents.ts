/*
 * Makes up incidents for lists in the catalogue, a page at a time. Each row follows from its
 * position alone, so the same offset gives the same rows again; only the dates move with the
 * clock.
 */
import type { Tone } from '../tones'

export interface Incident {
  id: number
  reference: string
  date: string
  type: string
  outcome: string
  venue: string
  reporter: string
  status: string
}

const types = ['Theft', 'Anti-social behaviour', 'Vehicle', 'Injury', 'Lost property', 'Fire alarm', 'Fraud']
/**
 * In step with `types`: both have seven entries and are picked by the same index, so a theft ends
 * in "Goods recovered".
 */
const outcomes = [
  'Goods recovered',
  'Asked to leave',
  'Clamped',
  'First aid given',
  'Returned',
  'False alarm',
  'Card kept',
]
const venues = [
  'Harbour Gate Centre',
  'Quayside Car Park',
  'Station Arcade',
  'Northfield Park',
  'Old Mill Outlet',
]
const reporters = ['Dana Whitlow', 'Marcus Osei', 'Tilda Brandt', 'Ravi Imlay', 'Lena Marsh', 'Sol Quarrie']
const statuses = ['Open', 'In review', 'Closed', 'Closed']

export const statusTones: Record<string, Tone> = { Open: 'accent', 'In review': 'info', Closed: 'success' }

/** Incidents to show lists with. */
export function incidents(offset: number, limit: number): Incident[] {
  return Array.from({ length: limit }, (_, index) => {
    const number = offset + index
    // Row 2 gives 4 + 2 + 3 = 9: index 2 of seven types, "Vehicle", and index 4 of five venues,
    // "Old Mill Outlet".
    const pick = (list: string[]) => list[(number * number + number + 3) % list.length]
    return {
      id: 20481 - number,
      reference: `IR-${20481 - number}`,
      date: new Date(Date.now() - number * 7_400_000).toISOString(),
      type: pick(types),
      outcome: pick(outcomes),
      venue: pick(venues),
      reporter: pick(reporters),
      status: pick(statuses),
    }
  })
}
