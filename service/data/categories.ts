/*
 * Stores how incidents are classified, as JSON records in three tables of the same shape, and
 * reads them back for an organisation. `firstData` builds the records from the fixed
 * classification, whose ids are known beforehand, so a record can name rows that are not inserted
 * yet. Categories point to outcomes and outcomes to types, while types point back to categories.
 * `addLaterOutcomes` brings single outcomes into tables that are already filled, through the same
 * `addOutcome`.
 */
import type { Store } from '../store'
import {
  categories,
  categoryIds,
  outcomeIds,
  outcomes,
  typeIds,
  types,
  type Outcome,
  type Type,
} from './fixed/classification'
import { downloaded } from './organisation'

export const after = ['places']
export const always = true

export const schema = `
  -- How incidents are classified: a category offers outcomes, an outcome types. The record has what devices read.
  ${['categories', 'outcomes', 'types']
    .map(
      (table) => `
  CREATE TABLE IF NOT EXISTS ${table} (
    id INTEGER PRIMARY KEY,
    org_id INTEGER NOT NULL REFERENCES organisations (id),
    name TEXT NOT NULL,
    record TEXT NOT NULL
  );
  ${downloaded(table)}`,
    )
    .join('')}
`

/**
 * `icon`, `priority` and `severity` have no default in `firstData`, so they have to come from the
 * settings of the fixed category.
 */
interface CategoryRecord {
  pk_incident_category: number
  name: string
  outcomeId: number[]
  icon: string
  priority: number
  severity: number
  restrict_to_users: number
  read_only: number
  read_only_access_level: number[]
}

interface OutcomeRecord {
  id_otc: number
  name_otc: string
  typeId: number[]
}

interface TypeRecord {
  id_it: number
  name_it: string
  app_icon_it: string
  catId: number[]
}

/**
 * The table name becomes part of the SQL, so it has to be a literal such as those below. `Row` is
 * asserted, not checked, and an organisation without rows gets an empty list.
 */
const recordsOf =
  <Row>(table: string) =>
  (store: Store, organisation: number) =>
    store
      .all<{ record: string }>(`SELECT record FROM ${table} WHERE org_id = ? ORDER BY id`, [organisation])
      .map(({ record }) => JSON.parse(record) as Row)

export const categoriesOf = recordsOf<CategoryRecord>('categories')
export const outcomesOf = recordsOf<OutcomeRecord>('outcomes')
export const typesOf = recordsOf<TypeRecord>('types')

/**
 * `Object.entries` widens keys to `string`; the cast keeps them narrow enough to index the maps of
 * ids.
 */
const entries = <Key extends string, Value>(record: Record<Key, Value>) =>
  Object.entries(record) as [Key, Value][]

/**
 * The first category that offers the outcome decides. An outcome that no category offers would
 * throw here.
 */
const owner = (outcome: Outcome) =>
  entries(categories).find(([, category]) => category.outcomes.includes(outcome))![1].organisation

function addOutcome(store: Store, key: Outcome): void {
  const [name, description_otc, offered] = outcomes[key]
  const id = outcomeIds[key]
  const record = { id_otc: id, name_otc: name, description_otc, typeId: offered.map((type) => typeIds[type]) }
  store.insert('outcomes', { id, org_id: owner(key), name, record })
}

/** Adds the outcomes of known types that were missing until 2.0, and answers whether there were any. */
export function addLaterOutcomes(store: Store): boolean {
  // An outcome waits as long as one of its types is absent, since its record would otherwise name
  // a type that has no row.
  const missing = entries(outcomes).filter(
    ([key, [, , offered]]) =>
      !store.count('outcomes WHERE id = ?', [outcomeIds[key]]) &&
      offered.every((type) => store.count('types WHERE id = ?', [typeIds[type]])),
  )
  for (const [key] of missing) {
    addOutcome(store, key)
    for (const [category, { outcomes: offered }] of entries(categories)) {
      if (!offered.includes(key)) continue
      // `[#]` is the place after the last element, so the id is appended. `json(?)` turns the
      // bound text into a number; otherwise the list would hold a string among its numbers.
      store.run(
        "UPDATE categories SET record = json_insert(record, '$.outcomeId[#]', json(?)) WHERE id = ?",
        [String(outcomeIds[key]), categoryIds[category]],
      )
    }
  }
  return missing.length > 0
}

export function firstData(store: Store): void {
  const offering = (type: Type) => entries(outcomes).filter(([, [, , offered]]) => offered.includes(type))

  for (const [key, { organisation, name, outcomes: offered, ...settings }] of entries(categories)) {
    const id = categoryIds[key]
    // Settings come last, so a category can override the defaults above them.
    const record = {
      pk_incident_category: id,
      name,
      outcomeId: offered.map((outcome) => outcomeIds[outcome]),
      hideFields: [],
      restrict_to_users: 0,
      read_only: 0,
      read_only_access_level: [],
      ...settings,
    }
    store.insert('categories', { id, org_id: organisation, name, record })
  }
  for (const [key] of entries(outcomes)) addOutcome(store, key)
  for (const [key, [name, description_it, restrictions]] of entries(types)) {
    const id = typeIds[key]
    // `catId` is worked out backwards: a category counts if it offers at least one outcome that
    // offers this type. Filtering the categories lists each once, even if several of its outcomes
    // match.
    const record = {
      id_it: id,
      name_it: name,
      description_it,
      app_icon_it: `v1/pictures/${key}.svg`,
      catId: entries(categories)
        .filter(([, category]) => offering(key).some(([outcome]) => category.outcomes.includes(outcome)))
        .map(([category]) => categoryIds[category]),
      swas_area_check: 0,
      assigned_swas: [],
      assigned_sectors_check: 0,
      assigned_sectors: [],
      assigned_levels_check: 0,
      assigned_levels: [],
      user_location_tracking: [],
      display_order_it: id,
      guid: null,
      ...restrictions,
    }
    // The type belongs to the owner of the first outcome that offers it, so at least one outcome
    // must offer it.
    store.insert('types', { id, org_id: owner(offering(key)[0][0]), name, record })
  }
}
