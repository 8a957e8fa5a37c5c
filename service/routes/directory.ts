/*
 * Serves the lists of venues, staff, companies and regions. For venues and staff, the conditions
 * of a request are turned into a List, which holds the columns, the fields to filter by, the order
 * and a clause that applies always; listPage then reads the page asked for. The conditions also
 * shape the List itself, since a person or a venue asked for together with keyholders changes
 * which keys are meant. Companies and regions are read by plain queries on the organisation.
 */
import { isOn } from '../../src/core/compare'
import { modules } from '../../src/core/modules'
import type { HVLCondition, HVLConditionList } from '../../src/shared/search/conditions/conditions'
import type { Clause } from '../clauses'
import { columns, conditionsOf, listPage, number, pageOf, type List, type ListField } from '../conditions'
import { sectorsOfVenues } from '../data/venues'
import { all } from '../registers'
import { assignedVenues, ofOrganisation, seesOnlyAssigned, visibleVenues } from '../rights'
import { originOf, type Service } from '../server'
import { isOnline, type SignedIn } from '../sessions'
import type { Store } from '../store'

const PAGE = 100

/** Whom the organisation employs, and where: staff, venues, companies and regions. */
export default function routes(app: Service): void {
  const { store } = app

  app.get('/api/v2/venue', async ({ user, input }) =>
    listPage(store, venues(conditionsOf(input), visibleVenues(store, user)), input),
  )

  app.get('/api/v2/staff', async ({ user, input }) => {
    // SQL can hand over the venue ids only as JSON text, made by json_group_array, so they are
    // parsed here before the page is sent.
    const page = listPage<{ linked_venues: string }>(store, staff(store, user, conditionsOf(input)), input)
    return {
      ...page,
      data: page.data.map((one) => ({ ...one, linked_venues: JSON.parse(one.linked_venues) })),
    }
  })

  app.get('/api/v1/ListOrganisations', async (request) => {
    const { user, input } = request
    const page = pageOf(input)
    // Reads one row more than a page, just to learn whether another follows: of 101 rows 100 are
    // sent with a next address, while exactly 100 leave it empty. Ordering by id after name keeps
    // companies of the same name from changing places between pages.
    const rows = store.all(
      'SELECT id, name FROM companies WHERE org_id = ? ORDER BY name, id LIMIT ? OFFSET ?',
      [user.organisation, PAGE + 1, (page - 1) * PAGE],
    )
    const next = `${originOf(request)}/api/v1/ListOrganisations?page=${page + 1}`
    return { data: rows.slice(0, PAGE), next_page_url: rows.length > PAGE ? next : '' }
  })

  app.get('/api/v1/list-regions', async ({ user }) => ({
    data: store.all('SELECT id AS id_rgs, name AS name_rgs FROM regions WHERE org_id = ? ORDER BY name', [
      user.organisation,
    ]),
  }))
}

/**
 * Puts table and id into the SQL as plain text, so both must come from the code, as they do here,
 * and not from a request.
 */
const named = (table: string, id: string): ListField => ({
  column: `(SELECT name FROM ${table} WHERE id = ${id})`,
})

/**
 * Keys are the names that conditions and answers use, values the SQL behind them. Several names
 * may share a column, as address and address1 do, so a renamed column has to be changed in each.
 */
const venueFields = {
  id: number('venues.id'),
  name: 'name',
  venue_site_number: 'site_number',
  venue_code: 'code',
  venue_cost_center: 'cost_center',
  venue_active: number('active'),
  telephone: 'telephone',
  address: 'address',
  address1: 'address',
  address2: 'address2',
  address3: 'address3',
  city: 'city',
  postcode: 'postcode',
  latitude: 'latitude',
  longitude: 'longitude',
  country_id: number('country_id'),
  country_name: named('countries', 'country_id'),
  region_id: number('region_id'),
  id_rgs: number('region_id'),
  name_rgs: named('regions', 'region_id'),
  zone_id: number('zone_id'),
  sector_id: {
    ...number('sector_id'),
    // Filters look through sectorsOfVenues, while the value shown is the venue's own sector_id.
    within: (test: string) => `venues.id IN (SELECT venue_id FROM ${sectorsOfVenues} WHERE ${test})`,
  },
  sector_title: named('sectors', 'sector_id'),
  org_id: number('company_id'),
  org_name: named('companies', 'company_id'),
  police_force: number('police_force'),
  swas_areas: 'areas',
}

function venues(conditions: HVLConditionList, always: Clause): List {
  // Asked for together with somebody, it means the keys that they hold themselves.
  const owners = conditions.filter(({ key }) => key === 'user_id').flatMap(({ value }) => value)
  // Number(id) || 0 lets nothing but numbers into the SQL text: '7' and 'x' give user_id IN (7,0).
  // With no person asked for, the text is empty and the keys may be anybody's.
  const theirs = owners.length ? `AND user_id IN (${owners.map((id) => Number(id) || 0).join()})` : ''
  const holdsKeys = `venues.id IN (SELECT venue_id FROM staff_venues WHERE keyholder = 1 ${theirs})`
  // Ranks all active keyholders of the venue first and picks the person out afterwards, so
  // priorities 5, 20 and 30 give the places 1, 2 and 3. With the person's filter inside the inner
  // query, everybody would come first.
  const place = `(SELECT place FROM (SELECT user_id, row_number() OVER (ORDER BY keyholder_priority, first_name, last_name) AS place
    FROM staff_venues JOIN users ON users.id = user_id WHERE venue_id = venues.id AND keyholder = 1 AND active = 1) WHERE 1 ${theirs})`
  // The place is selected for exactly one person, since several would give the subquery more than
  // one row. The fields keyholder and user_id serve as filters and are not selected.
  return {
    from: 'venues',
    id: 'venues.id',
    select: columns({ ...venueFields, ...(owners.length === 1 && { keyholder_priority: place }) }),
    fields: {
      ...venueFields,
      keyholder: number(`(${holdsKeys})`),
      user_id: linked('venues.id', 'venue_id', 'user_id', conditions),
    },
    order: 'name',
    always,
  }
}

/**
 * Looks at the first value of a keyholder condition, whether it comes alone or in a list.
 */
const asksForHolders = (conditions: HVLConditionList) =>
  conditions.some(({ key, value }) => key === 'keyholder' && isOn([value].flat()[0]))

/** A test of who belongs where; asked for together with keyholders it means the keys of just that place. */
function linked(
  id: string,
  own: string,
  other: string,
  conditions: HVLConditionList,
  places = '1',
): ListField {
  // Without the test of keyholder here, somebody who works at the venue asked for but holds keys
  // only elsewhere would fit both conditions. The default places of '1' is true for each row and
  // keeps the chain of ANDs valid.
  const kind = `${places} AND ${asksForHolders(conditions) ? 'keyholder = 1 AND ' : ''}`
  return {
    ...number(other),
    // A subquery instead of a join, so that somebody with several matching venues is still listed
    // once.
    within: (test) => `${id} IN (SELECT ${own} FROM staff_venues WHERE ${kind}${test})`,
  }
}

const staffFields = {
  staff_id: number('users.id'),
  staff_name: { column: "first_name || ' ' || last_name", type: 'name' } as const,
  active: number('active'),
  level: 'level_name',
  user_reference: 'reference',
  job_profile: 'job',
  organisation_id: number('company_id'),
  organisation_name: named('companies', 'company_id'),
  region_id: number('region_id'),
  region_name: named('regions', 'region_id'),
}

const contacts = ['email', 'work_mobile', 'work_extension', 'personal_mobile', 'home_number']

function staff(store: Store, user: SignedIn, conditions: HVLConditionList): List {
  // Where somebody works is told only of venues that the person may choose.
  const places = seesOnlyAssigned(store, user) ? `venue_id IN (${assignedVenues(store, user).join()})` : '1'
  // Whoever is limited to assigned venues sees somebody as a keyholder only through the keys of
  // those venues. An empty list of venues gives IN (), which SQLite takes as fitting nothing.
  const holdsKeys = `(users.id IN (SELECT user_id FROM staff_venues WHERE keyholder = 1 AND ${places}))`
  // Whoever reports an incident must be able to call the keyholders; how to reach others is the directory's.
  const shown = user.may(modules.staff, 'view') ? '1' : holdsKeys
  // These expressions serve both the answer and the filters. A condition on email therefore tests
  // the blanked text too, and can't be used to find out an address that isn't shown.
  const fields = {
    ...staffFields,
    keyholder: number(holdsKeys),
    ...Object.fromEntries(contacts.map((column) => [column, `iif(${shown}, ${column}, '')`])),
  }
  const ofVenue = linked('users.id', 'user_id', 'venue_id', conditions, places)
  // The first condition on a venue decides two things below: whether people who have left are
  // dropped, and whose priorities set the order.
  const venue = conditions.find(({ key }) => key === 'linked_venues' || key === 'venue_id')
  return {
    from: 'users',
    id: 'users.id',
    select: `${columns(fields)}, ${isOnline} AS is_online,
      (SELECT group_concat(name, ', ') FROM staff_venues JOIN venues ON id = venue_id WHERE user_id = users.id AND ${places}) AS venue_name,
      (SELECT json_group_array(venue_id) FROM staff_venues WHERE user_id = users.id AND ${places}) AS linked_venues`,
    fields: {
      ...fields,
      linked_venues: ofVenue,
      venue_id: ofVenue,
      venue_name: {
        column: 'name',
        // The limit on places stands beside the test, so a venue outside it can't be searched for
        // by name.
        within: (test) =>
          `users.id IN (SELECT user_id FROM staff_venues JOIN venues ON id = venue_id WHERE ${places} AND ${test})`,
      },
    },
    order: venue && asksForHolders(conditions) ? byPriority(venue) : 'first_name, last_name',
    // Nobody at a venue can call those who have left.
    always: venue ? all(ofOrganisation(user), { sql: 'active = 1', values: [] }) : ofOrganisation(user),
  }
}

/** The keyholders of a venue come in the order in which they are to be called. */
function byPriority({ value }: HVLCondition): Clause {
  const priority = 'SELECT keyholder_priority FROM staff_venues WHERE user_id = users.id AND venue_id = ?'
  // A single venue, as 12 or ['12'], gives 12. Several make NaN and so 0; as long as no row has
  // venue 0, the priorities are then all null and the names decide.
  return { sql: `(${priority}), first_name, last_name`, values: [Number(value) || 0] }
}
