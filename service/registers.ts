import { readMoment } from '../src/core/dates'
import { modules } from '../src/core/modules'
import { everything, joined, type Clause } from './clauses'
import { pageOf } from './conditions'
import { sectorsOfVenues } from './data/venues'
import { Refusal } from './refusal'
import { assignedVenues, seesOnlyAssigned, visibleVenues } from './rights'
import { originOf, type Asked } from './server'
import type { SignedIn } from './sessions'
import type { Store } from './store'

/** What somebody chose in the filters of a list. */
export type Search = Record<string, unknown>

/** The ids that a filter names; 0, an empty list and nothing at all ask for everything. */
export const idsOf = (value: unknown): number[] => [value].flat().map(Number).filter(Boolean)

/** Rows whose column has one of the ids. */
export function among(column: string, value: unknown): Clause {
  const ids = idsOf(value)
  return ids.length
    ? { sql: `${column} IN (SELECT value FROM json_each(?))`, values: [JSON.stringify(ids)] }
    : everything
}

/** Rows whose column is in the result of a query, unless that would be everything. */
const within = (column: string, query: string, test: Clause): Clause =>
  test === everything ? everything : { sql: `${column} IN (${query} ${test.sql})`, values: test.values }

/** All tests that ask something. */
export function all(...tests: Clause[]): Clause {
  const asked = tests.filter((test) => test !== everything)
  return asked.length ? joined(asked, ' AND ') : everything
}

/** When the organisation's periods begin and end, as the database reckons from now; all others hold any time. */
const periods: Record<number, [from: string, to?: string] | undefined> = {
  2: ["'start of day'"],
  3: ["'-1 hours'"],
  4: ["'-2 hours'"],
  5: ["'-4 hours'"],
  6: ["'-8 hours'"],
  7: ["'-16 hours'"],
  8: ["'-24 hours'"],
  9: ["'-1 days'"],
  10: ["'-48 hours'"],
  11: ["'start of day', '-1 days'", "'start of day'"],
  12: ["'-7 days'"],
  13: ["'-30 days'"],
  14: ["'start of month'"],
  15: ["'start of month', '-1 months'", "'start of month'"],
  16: ["'start of year'"],
}

/** Incidents of the organisation's periods, and between two days. */
export function happened(
  { by_date_range, by_custom_date_from, by_custom_date_to }: Search,
  column = 'date',
): Clause {
  const reckoned = (modifiers: string) => `datetime('now', 'localtime', ${modifiers})`
  const chosen = idsOf(by_date_range).map((key) => periods[key])
  const within = chosen.map((period) => {
    const [from, to] = period ?? []
    const tests = [from && `${column} >= ${reckoned(from)}`, to && `${column} < ${reckoned(to)}`].filter(
      Boolean,
    )
    return { sql: tests.join(' AND ') || '1', values: [] }
  })
  const day = (value: unknown) => readMoment(String([value].flat()[0] ?? ''))
  const [first, last] = [day(by_custom_date_from), day(by_custom_date_to)]
  return all(
    chosen.length && chosen.every(Boolean) ? joined(within, ' OR ') : everything,
    first ? { sql: `${column} >= ?`, values: [first.format('YYYY-MM-DD')] } : everything,
    last ? { sql: `${column} < ?`, values: [last.add(1, 'day').format('YYYY-MM-DD')] } : everything,
  )
}

/** What a filter names of places, the nearest first. */
const places = { venue: 'id', zone: 'zone_id', region: 'region_id', country: 'country_id' }

/**
 * Of the places in a filter only the nearest count: whoever chooses venues has also chosen what most of them lie in, and
 * some lie in no zone. These are the others.
 */
export function idlePlaces(isChosen: (place: string) => boolean): string[] {
  const names = Object.keys(places)
  const nearest = names.find(isChosen)
  return names.filter((name) => name !== nearest)
}

/** The venues at the places of a filter. */
export function venuesAt(search: Search): Clause {
  const idle = idlePlaces((name) => idsOf(search[name]).length > 0)
  const counting = Object.entries(places).filter(([name]) => !idle.includes(name))
  return all(
    ...counting.map(([name, column]) => among(column, search[name])),
    within('id', `SELECT venue_id FROM ${sectorsOfVenues} WHERE`, among('sector_id', search.sector)),
    among('company_id', search.organisation),
  )
}

/**
 * Records `there`, at the places of a filter. Lists of people who see only their venues ask for all of these at first: then
 * they also find what else is `theirs`.
 */
export function placed(store: Store, user: SignedIn, search: Search, there: Clause, theirs: Clause): Clause {
  if (there === everything || !seesOnlyAssigned(store, user)) return there
  if ([search.sector, search.organisation].some((value) => idsOf(value).length)) return there
  const left = `staff_venues JOIN venues ON id = venue_id
    WHERE user_id = ? AND active = 1 AND id NOT IN (SELECT value FROM json_each(?))`
  const isAll = !store.count(left, [user.id, JSON.stringify(idsOf(search.venue))])
  return isAll ? joined([there, theirs], ' OR ') : there
}

/** Records of no venue whose column names whoever asks. */
export const ownWithoutVenue = (user: SignedIn, column = 'created_by'): Clause => ({
  sql: `(venue_id IS NULL AND ${column} = ?)`,
  values: [user.id],
})

/** Records whose column names somebody on the access levels of a filter. */
export const madeOnLevels = (column: string, levels: unknown): Clause =>
  within(column, 'SELECT id FROM users WHERE', among('access_level', levels))

/** What the filters of every register have in common: where a record belongs, who made it, and its incidents. */
export function searched(
  store: Store,
  user: SignedIn,
  search: Search,
  module: number,
  theirs = ownWithoutVenue(user),
): Clause {
  const incidents = all(
    among('category_id', search.by_category),
    among('outcome_id', search.by_outcome),
    among('type_id', search.by_type),
    among('area_id', search.by_venu_details),
    happened(search),
  )
  const linked = `SELECT record_id FROM record_links JOIN incidents ON incidents.id = other_id
    WHERE module = ${module} AND other_module = ${modules.incidentReport} AND`
  return all(
    placed(store, user, search, within('venue_id', 'SELECT id FROM venues WHERE', venuesAt(search)), theirs),
    within('id', linked, incidents),
    among('created_by', search.by_reporter),
    madeOnLevels('created_by', search.by_access_level),
  )
}

/** A list of the records of one colleague or venue: its address ends in "/staff/42". */
export interface OwnedList {
  Params: { owner: string; id: string }
}

const owners: Record<string, [table: string, column: string] | undefined> = {
  staff: ['users', 'created_by'],
  venue: ['venues', 'venue_id'],
}

export function ownedBy(store: Store, user: SignedIn, { owner, id }: OwnedList['Params']): Clause {
  const [table, column] = owners[owner] ?? []
  if (!table || !store.count(`${table} WHERE id = ? AND org_id = ?`, [Number(id) || 0, user.organisation])) {
    throw new Refusal(404, 'There is no such list.')
  }
  return { sql: `${column} = ?`, values: [Number(id)] }
}

/** The venue that somebody chose for a record; none where they chose none, and nothing where nobody asked. */
export function chosenVenue(
  store: Store,
  user: SignedIn,
  sent: unknown,
  known?: number | null,
): number | null | undefined {
  if (sent === undefined) return undefined
  const [id] = idsOf(sent)
  // Whoever changes something else leaves it where it is, also where they may not choose that venue.
  if (!id || id === known) return id ?? null
  const { sql, values } = visibleVenues(store, user)
  if (store.one(`SELECT id FROM venues WHERE id = ? AND ${sql}`, [id, ...values])) return id
  throw seesOnlyAssigned(store, user)
    ? new Refusal(403, 'You are not assigned to this venue.')
    : new Refusal(422, 'This venue no longer exists.')
}

/**
 * The venue of a new record: lists begin with the places where somebody works, and should show what they added, also
 * where they chose none.
 */
export const venueOfNew = (store: Store, user: SignedIn, sent: unknown): number | null =>
  chosenVenue(store, user, sent) ?? assignedVenues(store, user)[0] ?? null

const PAGE = 20
const FEW = 10_000

interface RegisterPage {
  table: string
  /** What a row consists of. */
  select: string
  where: Clause
  /** How many rows there are, where somebody has counted them. */
  total?: number
  /** The time by which the newest comes first; when a record was changed last, unless said otherwise. */
  newest?: string
  /** How many rows a page has, where not as many as usual. */
  size?: number
}

/** A page of a register, the newest coming first, with links to the pages around it. */
export function registerPage<Row>(
  store: Store,
  request: Asked,
  {
    table,
    select,
    where: { sql, values },
    total = store.count(`${table} WHERE ${sql}`, values),
    newest = 'updated',
    size = PAGE,
  }: RegisterPage,
) {
  const last = Math.max(1, Math.ceil(total / size))
  const page = Math.min(pageOf(request.input), last)
  const start = (page - 1) * size
  // The plus keeps the database from looking through a whole table in order where few rows are sorted quickly.
  const order = `${total < FEW ? '+' : ''}${newest} DESC, id DESC`
  // Finds the page by its ids first: that needs no more than an index, however far down the page is.
  const ids = `SELECT id FROM ${table} WHERE ${sql} ORDER BY ${order} LIMIT ${size} OFFSET ?`
  const link = (number: number) => `${originOf(request)}${request.url.split('?')[0]}?page=${number}`
  return {
    data: store.all<Row>(
      `SELECT ${select} FROM ${table} WHERE id IN (${ids}) ORDER BY ${newest} DESC, id DESC`,
      [...values, start],
    ),
    total,
    from: total ? start + 1 : 0,
    current_page: page,
    last_page: last,
    next_page_url: page < last ? link(page + 1) : null,
    prev_page_url: page > 1 ? link(page - 1) : null,
  }
}

/** The records before and after one in the order of its register; 0 where there is none. */
export function neighbours(
  store: Store,
  table: string,
  { sql, values }: Clause,
  { id, updated }: { id: number; updated: string },
) {
  const nearest = (side: '<' | '>', order: string) =>
    store.one<{ id: number }>(
      `SELECT id FROM ${table} WHERE ${sql} AND (updated, id) ${side} (?, ?) ORDER BY updated ${order}, id ${order} LIMIT 1`,
      [...values, updated, id],
    )?.id ?? 0
  return { previous: nearest('>', ''), next: nearest('<', 'DESC') }
}
