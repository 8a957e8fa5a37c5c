/*
 * Creates the table of patients and fills it with 36 invented ones, all of one organisation. Each
 * is given one of its venues, from which the town, postcode and country of the profile are copied,
 * so that these three fit together.
 */
import { FIRST_PATIENT } from '../../src/shared/directory/patients'
import { Chance } from '../invented'
import type { Store } from '../store'
import { firstNames, lastNames } from './fixed/names'
import { PELLMOOR } from './organisation'

/**
 * `firstData` draws from the stored venues, so they have to be there first.
 */
export const after = ['venues']

export const schema = `
  -- People who were looked after in a first-aid room.
  CREATE TABLE IF NOT EXISTS patients (
    id INTEGER PRIMARY KEY,
    org_id INTEGER NOT NULL REFERENCES organisations (id),
    first_name TEXT NOT NULL,
    last_name TEXT NOT NULL,
    -- One of \`patientCategories\`.
    category_id INTEGER NOT NULL,
    venue_id INTEGER REFERENCES venues (id),
    email TEXT NOT NULL DEFAULT '',
    mobile TEXT NOT NULL DEFAULT '',
    telephone TEXT NOT NULL DEFAULT '',
    -- Everything else by the names of the fields of a member of staff.
    profile TEXT NOT NULL DEFAULT '{}'
  );
`

/**
 * The keys must run from 1 to 3 without a gap, because `firstData` draws `category_id` as 1 plus 0
 * to 2.
 */
export const patientCategories = { 1: 'First aid', 2: 'Ambulance', 3: 'Rested and left' }

const SOME = 36

export function firstData(store: Store): void {
  const chance = new Chance('patients')
  const venues = store.all<{ id: number; city: string; postcode: string; country_id: number }>(
    'SELECT id, city, postcode, country_id FROM venues WHERE org_id = ? ORDER BY id',
    [PELLMOOR],
  )
  const digits = () => String(chance.below(1000)).padStart(3, '0')
  const lastName = chance.inTurn(lastNames)
  for (let index = 0; index < SOME; index++) {
    // Even indexes get male first names and odd ones female, starting with male at 0.
    const [first_name, last_name] = [chance.of(firstNames[index % 2 ? 'female' : 'male']), lastName()]
    const venue = chance.of(venues)
    // Dates of birth need no padding: days run from 10 to 27, and months from 1 to 9 behind a
    // fixed 0. Draws of 4, 6 and 20 give 14/07/1960.
    store.insert('patients', {
      id: FIRST_PATIENT + index,
      org_id: PELLMOOR,
      first_name,
      last_name,
      category_id: 1 + chance.below(3),
      venue_id: venue.id,
      mobile: `07700 900${digits()}`,
      telephone: chance.below(3) ? '' : `01632 960${digits()}`,
      email: chance.below(2) ? `${first_name}.${last_name}@example.net`.toLowerCase() : '',
      profile: {
        dob_usr: `${10 + chance.below(18)}/0${1 + chance.below(9)}/${1940 + chance.below(65)}`,
        address_usr: `${1 + chance.below(120)} Orchard Close`,
        town_usr: venue.city,
        postcode_usr: venue.postcode,
        country_usr: venue.country_id,
        emergency_contact_name_usr: `Alex ${last_name}`,
        emergency_contact_tel_usr: `07700 900${digits()}`,
        emergency_contact_rel_usr: chance.of(['Partner', 'Parent', 'Friend']),
      },
    })
  }
}
