/*
 * Stores two names with curly and straight quotes, dashes and accents as staff, equipment,
 * offenders, venues and incidents, then asks each search in a table of finders for them in other
 * spellings. Signing in and storing happen once, while the module loads, and the tests share those
 * records. A finder passes when its answer, turned into JSON, holds a part of the name as it was
 * stored.
 */
import { expect, test } from 'vitest'
import { webRequestObject } from '@/core/requests'
import { staffUtilService } from '@/shared/directory/staff'
import { venueService } from '@/shared/directory/venues'
import { hvlParameter } from '@/shared/search/conditions/conditions'
import { service, signIn } from '../tests/support/service'
import { saveIncident } from './data/incidents/save'
import { PELLMOOR } from './data/organisation'
import { vehicleKinds } from './data/vehicles'
import { venue } from './routes/imports/column'

// One as a phone writes it, one as a keyboard does.
const names = ['Van ‘t Hof’s–Bar', "Pat O'Hara-Śmith"]

await signIn()
const { store } = service
const venues = names.map((name, place) => {
  // Splits at the first space: "Van" and "‘t Hof’s–Bar". Each name therefore needs a space, or the
  // match is null.
  const [, first_name, last_name] = /(\S+) (.+)/.exec(name)!
  const reporter_id = 5 + place
  store.update('users', reporter_id, { first_name, last_name })
  const own = { org_id: PELLMOOR, created_by: 1 }
  store.insert('vehicles', { ...own, kind: vehicleKinds.equipment, asset_number: name, title: name })
  store.insert('offenders', { ...own, first_name, last_name })
  const area = { company_id: 1, country_id: 1, region_id: 1, zone_id: 1, latitude: 51, longitude: 0 }
  const venue_id = store.insert('venues', { org_id: PELLMOOR, name, ...area })
  saveIncident(store, {
    ...{ org_id: PELLMOOR, date: '2026-01-03 10:00:00', category_id: 1, outcome_id: 12, type_id: 101 },
    ...{ status: 1, title: name, reporter_id, venue_id },
  })
  // The ids stay in the order of the names, so that the last finder can get from an id back to its
  // name.
  return venue_id
})

const ask = (path: string, parameters?: object, method: 'GET' | 'POST' = 'GET') =>
  webRequestObject.postRequest<unknown>(method, `${APP_CONFIG.apiURL}${path}`, parameters)
const inColumn = (key: string) => (value: string) =>
  ask('v2/incidents', { hvl: hvlParameter([{ key, op: 'contains', value }]) })
const importer = { store, user: { id: 1, organisation: PELLMOOR } } as never

/**
 * Answers may have any shape, since they are only compared as JSON. In the last finder an id that
 * isn't among the venues gives undefined, which fails.
 */
const finders: Record<string, (text: string) => unknown> = {
  'To of a message': (text) => staffUtilService.search(text),
  'a picker of venues': (text) => venueService.search(text),
  'the header': (name) => ask('v1/searchall', { search: { name } }),
  'the register of offenders': (name) => ask('v1/ListOffenders', { search: { name } }),
  'the staff directory': (name) => ask('v1/ListStaffMembers', { search: { name } }),
  'a map': (q) => ask('v1/places/search', { q }),
  'the number of equipment': (text) => ask(`v1/get_equpiments/${encodeURIComponent(text)}`, {}, 'POST'),
  'who reported': inColumn('reportedBy'),
  'where it was': inColumn('venues'),
  'the list of incidents': (name) => ask('v1/ListIncidentReport/category/0', { search: { name } }, 'POST'),
  'the incidents of a task': (ref) => ask('v1/searchIncidentListByReference', { ref }),
  'a file of records': (cell) => names[venues.indexOf(venue(cell, importer))],
}

test.each(Object.entries(finders))('%s finds a name however people type it', async (_name, find) => {
  // The first text is the stored name, the rest are typed: the same again, then other case,
  // spaces, quotes and dashes, invisible characters, or an accent sent as a character of its own.
  for (const [name, ...typed] of [
    [names[0], names[0], "VAN 't Hof's-bar ", 'van ‘t\u200e  hof’s—bar'],
    [names[1], names[1], 'pat o’hara–śmith ', 'Pat\u2060 O‘Hara-S\u0301mith'],
  ]) {
    // The typed text stands on both sides so that a failure shows which spelling wasn't found.
    for (const text of typed)
      expect([text, JSON.stringify(await find(text))]).toEqual([
        text,
        expect.stringContaining(name.split(' ')[1]),
      ])
  }
})
