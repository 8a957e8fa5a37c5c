/*
 * Creates the tables of places and fills them for two organisations from the constants below.
 * firstData writes the countries first, as they belong to no organisation, then goes through the
 * organisations one by one: regions with their police forces and zones, the plain lists of names,
 * and the areas. Each step uses the ids that store.insert returns, so a row is written before
 * those that refer to it. Regions keep their countries, and zones their regions, as lists in a
 * text column.
 */
import type { Store } from '../store'
import { downloaded, PELLMOOR, TARNBROOK } from './organisation'

/**
 * Apart from countries, each table below has an org_id that may not be null and refers to
 * organisations, so the rows of both organisations have to come first.
 */
export const after = ['organisation']
export const always = true

/**
 * IF NOT EXISTS leaves a table that is already there as it is, so a column added here does not
 * reach an existing database. No foreign key guards the text columns regions.countries and
 * zones.regions: an id in them can outlive its row.
 */
export const schema = `
  CREATE TABLE IF NOT EXISTS countries (id INTEGER PRIMARY KEY, name TEXT NOT NULL);
  CREATE TABLE IF NOT EXISTS regions (
    id INTEGER PRIMARY KEY,
    org_id INTEGER NOT NULL REFERENCES organisations (id),
    name TEXT NOT NULL,
    countries TEXT NOT NULL
  );
  CREATE TABLE IF NOT EXISTS police_forces (
    id INTEGER PRIMARY KEY,
    org_id INTEGER NOT NULL REFERENCES organisations (id),
    name TEXT NOT NULL
  );
  CREATE TABLE IF NOT EXISTS zones (
    id INTEGER PRIMARY KEY,
    org_id INTEGER NOT NULL REFERENCES organisations (id),
    name TEXT NOT NULL,
    regions TEXT NOT NULL,
    police_force INTEGER REFERENCES police_forces (id)
  );
  -- The companies of a group; screens call them organisations.
  CREATE TABLE IF NOT EXISTS companies (
    id INTEGER PRIMARY KEY,
    org_id INTEGER NOT NULL REFERENCES organisations (id),
    name TEXT NOT NULL
  );
  CREATE TABLE IF NOT EXISTS sectors (
    id INTEGER PRIMARY KEY,
    org_id INTEGER NOT NULL REFERENCES organisations (id),
    name TEXT NOT NULL
  );
  CREATE TABLE IF NOT EXISTS venue_categories (
    id INTEGER PRIMARY KEY,
    org_id INTEGER NOT NULL REFERENCES organisations (id),
    name TEXT NOT NULL
  );
  -- Parts of venues, such as a shop floor; an excluded one is never offered for a venue.
  CREATE TABLE IF NOT EXISTS areas (
    id INTEGER PRIMARY KEY,
    org_id INTEGER NOT NULL REFERENCES organisations (id),
    name TEXT NOT NULL,
    parent INTEGER REFERENCES areas (id),
    excluded INTEGER NOT NULL DEFAULT 0
  );
  ${['regions', 'zones', 'police_forces', 'companies', 'sectors', 'venue_categories', 'areas'].map((table) => downloaded(table)).join('')}
`

/**
 * These numbers become the primary keys and also stand in regions.countries, so changing one
 * changes what stored regions point to.
 */
export const countries = { England: 1, Scotland: 2, Wales: 3, 'Northern Ireland': 4 }

/** Region, the countries it lies in, its zones with their police force. A zone may lie in two regions. */
const regions: Record<number, [string, (keyof typeof countries)[], Record<string, string>][]> = {
  [PELLMOOR]: [
    [
      'South',
      ['England'],
      { 'Solent Coast': 'Solent Constabulary', 'Thames Valley': 'Chiltern Vale Police' },
    ],
    [
      'London and East',
      ['England'],
      {
        'Thames Valley': 'Chiltern Vale Police',
        'Inner London': 'Capital Police',
        Anglia: "St Osyth's Police",
      },
    ],
    [
      'Midlands',
      ['England'],
      { 'East Midlands': 'Trentside Police', 'West Midlands': 'Heart of England Police' },
    ],
    [
      'West and Wales',
      ['England', 'Wales'],
      { Severn: 'Severnside Police', 'South Wales': 'Gower and Usk Police' },
    ],
    [
      'North',
      ['England'],
      { Mersey: 'Irwell Police', Yorkshire: 'Ridings Constabulary', 'Tyne and Tees': 'Cheviot Police' },
    ],
    [
      'Scotland and Borders',
      ['Scotland', 'England'],
      { Clyde: 'Clydeforth Police', Forth: 'Clydeforth Police' },
    ],
  ],
  [TARNBROOK]: [['Lakes', ['England'], { Kendal: 'Fellside Police', Carlisle: 'Fellside Police' }]],
}

/**
 * The keys are table names that firstData hands to store.insert as they stand, so a key must match
 * its table, and that table must need no more than org_id and name.
 */
const lists: Record<number, Record<'companies' | 'sectors' | 'venue_categories', string[]>> = {
  [PELLMOOR]: {
    companies: ['Pellmoor Centres', 'Pellmoor Parking', 'Larkmere Outlets', 'Brayle and Tam', 'Halden Live'],
    sectors: ['Shopping centres', 'Car parks', 'Outlets', 'Department stores', 'Events', 'Offices'],
    venue_categories: ['City site', 'Out of town', 'Support site'],
  },
  [TARNBROOK]: {
    companies: ['Tarnbrook Estates'],
    sectors: ['Holiday parks', 'Shops'],
    venue_categories: ['Open all year', 'Seasonal'],
  },
}

/** Areas of venues with the areas within them. */
const areas: Record<string, string[]> = {
  'Shop floor': ['Tills', 'Changing rooms', 'Self-service tills'],
  Stockroom: [],
  Entrance: [],
  'Food court': [],
  Toilets: [],
  'Stairs and lifts': [],
  'Loading bay': [],
  'Car park': ['Level 1', 'Level 2', 'Roof deck'],
  Seating: [],
  'Back stage': [],
  Office: [],
  'Not in use': [],
}

export function firstData(store: Store): void {
  for (const [name, id] of Object.entries(countries)) store.insert('countries', { id, name })
  for (const org_id of [PELLMOOR, TARNBROOK]) {
    addRegions(store, org_id)
    for (const [table, names] of Object.entries(lists[org_id])) {
      for (const name of names) store.insert(table, { org_id, name })
    }
    for (const [name, within] of Object.entries(areas)) {
      // The id of the outer area becomes the parent of its parts: 'Shop floor' is one row and its
      // three parts point to it. Parts leave out excluded and so get the default 0.
      const parent = store.insert('areas', { org_id, name, excluded: name === 'Not in use' })
      for (const part of within) store.insert('areas', { org_id, name: part, parent })
    }
  }
}

/**
 * Both maps live for one organisation, so a force of the same name in another organisation gets a
 * row of its own.
 */
function addRegions(store: Store, org_id: number): void {
  const forces = new Map<string, number>()
  const zones = new Map<string, { police_force: number; regions: number[] }>()
  for (const [name, lies, parts] of regions[org_id]) {
    const region = store.insert('regions', {
      org_id,
      name,
      countries: lies.map((country) => countries[country]),
    })
    for (const [zone, force] of Object.entries(parts)) {
      if (!forces.has(force)) forces.set(force, store.insert('police_forces', { org_id, name: force }))
      // A zone met again keeps the force of its first mention and only gains a region: 'Thames
      // Valley' comes under two regions and ends as one zone with two region ids.
      const known = zones.get(zone) ?? { police_force: forces.get(force)!, regions: [] }
      zones.set(zone, { ...known, regions: [...known.regions, region] })
    }
  }
  // Zones wait until all regions are through, because only then is each list of regions complete.
  for (const [name, zone] of zones) store.insert('zones', { org_id, name, ...zone })
}
