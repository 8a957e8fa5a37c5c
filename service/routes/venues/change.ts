import { modules } from '../../../src/core/modules'
import { Refusal } from '../../refusal'
import { idsOf } from '../../registers'
import type { SignedIn } from '../../sessions'
import type { Store } from '../../store'
import { enteredIn } from '../../texts'
import { venueOf } from './detail'

type Sent = Record<string, unknown>

/** Columns by the fields that a request fills them with. */
const texts = {
  name: 'name',
  venue_code: 'code',
  venue_site_number: 'site_number',
  telephone: 'telephone',
  address: 'address',
  address2: 'address2',
  address3: 'address3',
  postcode: 'postcode',
  county: 'county',
  city: 'city',
}

/** Changes what a request names of a venue; everything else stays as it is. */
export function changeVenue(store: Store, user: SignedIn, id: unknown, sent: Sent): number {
  const venue = venueOf(store, user, id)
  user.must(modules.venuesManager, 'edit')
  const columns = Object.fromEntries(
    Object.entries(texts)
      .filter(([field]) => sent[field] !== undefined)
      .map(([field, column]) => [column, enteredIn(field, sent[field])]),
  )
  if (columns.name === '') throw new Refusal(422, 'A venue needs a name.')
  const changes = {
    ...columns,
    ...positionOf(sent),
    ...placeOf(store, user, venue.id, sent),
    category_id: choice(store, user, 'venue_categories', sent.id_venuectg_vc),
  }
  if (Object.values(changes).some((value) => value !== undefined)) store.update('venues', venue.id, changes)
  if (sent.sector !== undefined) chooseSectors(store, user, venue.id, idsOf(sent.sector))
  return venue.id
}

function positionOf({ gLat, gLng }: Sent) {
  if (!gLat && !gLng) return {}
  const [latitude, longitude] = [Number(gLat), Number(gLng)]
  if (!(Math.abs(latitude) <= 90 && Math.abs(longitude) <= 180)) {
    throw new Refusal(422, 'The position of the venue could not be read.')
  }
  return { latitude, longitude }
}

/** The id that somebody chose of a table; null where they chose none, and nothing where it wasn't asked. */
function choice(store: Store, user: SignedIn, table: string, sent: unknown): number | null | undefined {
  if (sent === undefined) return undefined
  const id = Number(sent) || 0
  if (!id) return null
  if (store.count(`${table} WHERE id = ? AND org_id = ?`, [id, user.organisation])) return id
  throw new Refusal(422, 'What you chose is no longer there. Please open the form again.')
}

/** Another country has other regions, and another region other zones: what was chosen before ends there. */
function placeOf(store: Store, user: SignedIn, id: number, sent: Sent) {
  const known = store.one<{ country_id: number | null; region_id: number | null }>(
    'SELECT country_id, region_id FROM venues WHERE id = ?',
    [id],
  )!
  const country_id = sent.country_vns === undefined ? undefined : Number(sent.country_vns) || null
  if (country_id && !store.count('countries WHERE id = ?', [country_id])) {
    throw new Refusal(422, 'There is no such country.')
  }
  let region_id = choice(store, user, 'regions', sent.region_vns)
  if (region_id === undefined && differs(country_id, known.country_id)) region_id = null
  let zone_id = choice(store, user, 'zones', sent.zone_vns)
  if (zone_id === undefined && differs(region_id, known.region_id)) zone_id = null
  return { country_id, region_id, zone_id }
}

const differs = (chosen: number | null | undefined, known: number | null) =>
  chosen !== undefined && chosen !== known

/** The first of them stands for the venue wherever there is room for one only. */
function chooseSectors(store: Store, user: SignedIn, venue_id: number, chosen: number[]): void {
  const known = store
    .all<{ id: number }>('SELECT id FROM sectors WHERE org_id = ?', [user.organisation])
    .map(({ id }) => id)
  const [first = null, ...others] = [...new Set(chosen)].filter((id) => known.includes(id))
  store.update('venues', venue_id, { sector_id: first })
  store.run('DELETE FROM further_sectors WHERE venue_id = ?', [venue_id])
  for (const sector_id of others) store.insert('further_sectors', { venue_id, sector_id })
}
