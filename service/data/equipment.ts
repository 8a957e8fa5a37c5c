/*
 * Fills the register of equipment. Categories have a table of their own, but the pieces are rows
 * of `vehicles`, told apart by their `kind`. For two organisations `firstData` adds each category
 * first, because the pieces under it need its new id, and then numbers the pieces through.
 */
import { Chance, daysAgo } from '../invented'
import type { Store } from '../store'
import { sentTime } from '../times'
import { workplaces } from './offenders'
import { PELLMOOR, TARNBROOK } from './organisation'
import { vehicleKinds } from './vehicles'

export const after = ['vehicles']

export const schema = `
  CREATE TABLE IF NOT EXISTS equipment_categories (
    id INTEGER PRIMARY KEY,
    org_id INTEGER NOT NULL REFERENCES organisations (id),
    name TEXT NOT NULL COLLATE NOCASE
  );
`

/** What venues have, with the letters that their asset numbers begin with. */
export const categories: [name: string, letters: string, titles: string[]][] = [
  ['Radios', 'RD', ['Handheld radio', 'Base station', 'Covert earpiece set']],
  ['Body cameras', 'BC', ['Body camera']],
  ['Torches', 'TO', ['Hand torch', 'Search light']],
  ['First aid', 'FA', ['First aid kit', 'Defibrillator']],
  ['Barriers and signs', 'BS', ['Crowd barrier', 'Wet floor sign']],
  ['Keys', 'KY', ['Master key', 'Loading bay key']],
]
const remarks = ['Kept in the control room.', 'Was repaired in May.', 'One corner is broken.', '', '', '']

export function firstData(store: Store): void {
  // The number is that of pieces in each category, so six categories give 42 pieces here and 6
  // there.
  for (const [organisation, each] of [
    [PELLMOOR, 7],
    [TARNBROOK, 1],
  ] as const) {
    const chance = new Chance(`equipment of ${organisation}`)
    const places = workplaces(store, organisation)
    for (const [name, letters, titles] of categories) {
      const category_id = store.insert('equipment_categories', { org_id: organisation, name })
      // Counting starts anew in each category and organisation, so both have an RD-0001. Numbers
      // are padded to four digits: 7 becomes 0007.
      for (let number = 1; number <= each; number++) {
        // Venue and user come from one draw, so whoever added the piece belongs to the same entry
        // of `places` as its venue.
        const { venue_id, user_id: created_by } = chance.of(places)
        const created = sentTime(
          daysAgo(10 + chance.below(300), `${8 + chance.below(10)}:${chance.below(60)}`),
        )
        store.insert('vehicles', {
          ...{ org_id: organisation, kind: vehicleKinds.equipment, category_id, venue_id, created_by },
          asset_number: `${letters}-${String(number).padStart(4, '0')}`,
          title: chance.of(titles),
          description: chance.of(remarks),
          created,
          updated: created,
        })
      }
    }
  }
}
