/*
 * Prepares the choices offered in searches and staff screens. What depends on fixed data alone is
 * built once, when the module loads; counts, names and areas are read from the store for the
 * user's organisation. The incident search combines both kinds into one JSON text and takes its
 * access levels from the staff levels built here.
 */
import { homePages } from '../../../src/core/modules'
import { allows } from '../../../src/core/permissions'
import { cached, jsonOf } from '../../cached'
import {
  dateRanges,
  incidentStatuses,
  offenderChoices,
  priorities,
  radii,
  residentialStatuses,
  resourceCategories,
  severities,
  warningMarkers,
} from '../../data/fixed/choices'
import { levels, staffCategories } from '../../data/fixed/levels'
import { homePageRights } from '../../data/fixed/menu'
import type { SignedIn } from '../../sessions'
import type { Store } from '../../store'
import { areasOf } from './places'

type Texts = Record<string | number, string>

/**
 * Shared by all requests, so it must not be changed by whoever receives it. Keys named after the
 * spread win over the same keys in offenderChoices.
 */
export const offenderSearch = {
  ...offenderChoices,
  residential_status: residentialStatuses,
  date_range: dateRanges,
  listWarningMarkers: warningMarkers,
}

/**
 * dashboards tells whether a level may view the home page with widgets, worked out from the
 * level's own permissions.
 */
export const staffLevels = Object.values(levels).map(({ id, name, permissions }) => ({
  id_ulv: id,
  level_ulv: name,
  dashboards: allows(homePageRights(permissions)[homePages.widgets], 'view'),
}))

/** The staff categories with the number of people in each. */
export function staffCategoryList(store: Store, user: SignedIn) {
  // Inactive people are not counted. Grouping yields no row for a category that nobody is in.
  const counts = store.all<{ category_id: number; count: number }>(
    'SELECT category_id, count(*) AS count FROM users WHERE org_id = ? AND active = 1 GROUP BY category_id',
    [user.organisation],
  )
  // Starts from the fixed categories, so empty ones appear with 0. Their keys are text and need
  // Number before they can match category_id.
  return Object.entries(staffCategories).map(([id, title_uct]) => ({
    id_uct: Number(id),
    title_uct,
    staffcount: counts.find(({ category_id }) => category_id === Number(id))?.count ?? 0,
  }))
}

export const resourceKinds = Object.keys(resourceCategories) as (keyof typeof resourceCategories)[]

/** The categories of one kind of resources, each with the field names of its kind. */
export function resourceCategoryList(kind: keyof typeof resourceCategories) {
  const { field, names } = resourceCategories[kind]
  // Ids are positions counted from 1: for a field x, the names A and B give { id_x: 1, category_x:
  // 'A' } and { id_x: 2, category_x: 'B' }. A name put in between would shift the ids after it.
  return names.map((name, index) => ({ [`id_${field}`]: index + 1, [`category_${field}`]: name }))
}

/** By what incidents can be searched, as JSON text: maps from key to text. */
export function incidentSearch(store: Store, user: SignedIn): string {
  // The table's name goes into the SQL as it stands, so it has to be a literal from this function;
  // the organisation is bound as a parameter.
  const named = (table: string) =>
    Object.fromEntries(
      store
        .all<{ id: number; name: string }>(`SELECT id, name FROM ${table} WHERE org_id = ?`, [
          user.organisation,
        ])
        .map(({ id, name }) => [id, name]),
    )
  const classes = { category: named('categories'), outcome: named('outcomes'), type: named('types') }
  const maps: Record<string, Texts | Record<string, unknown>> = {
    ...classes,
    cot_assigned: classes,
    status: Object.fromEntries(incidentStatuses.map(({ id_it, name_it }) => [id_it, { name: name_it }])),
    priority: priorities,
    severity: severities,
    access_level: Object.fromEntries(staffLevels.map(({ id_ulv, level_ulv }) => [id_ulv, level_ulv])),
    venue_area: Object.fromEntries(areasOf(store, user).map(({ id_vna, title_vna }) => [id_vna, title_vna])),
    zones: named('zones'),
    date_range: dateRanges,
    radius: radii,
  }
  // The maps are still objects and become text here; reported_by is text already and is cached for
  // the whole organisation.
  return jsonOf({
    ...Object.fromEntries(Object.entries(maps).map(([name, map]) => [name, JSON.stringify(map)])),
    reported_by: cached(store, user.organisation, 'reporters', () => reporters(store, user.organisation)),
  })
}

/**
 * Includes inactive people, unlike the counts above. Without users the aggregate still returns a
 * row, holding an empty object. A first or last name that is NULL makes the whole name null.
 */
function reporters(store: Store, organisation: number): string {
  return store.one<{ text: string }>(
    `SELECT json_group_object(id, json_object('name', first_name || ' ' || last_name, 'level', access_level)) AS text
     FROM users WHERE org_id = ?`,
    [organisation],
  )!.text
}
