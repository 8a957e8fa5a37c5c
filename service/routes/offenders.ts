/*
 * Answers requests for offenders: the register as a filtered list with counts, the same list
 * narrowed to one owner, and the details of a single offender. Both list routes share `list`,
 * which turns the search into one SQL clause, counts with it by type and category, and passes it
 * on to `registerPage`. Details first look the offender up within the person's organisation, then
 * read the same columns as a list row and add what the JSON record and linked records hold. Rows
 * of both kinds pass through `told`, so they agree on field names.
 */
import { modules } from '../../src/core/modules'
import { everything, joined, type Clause } from '../clauses'
import { offenderChoices, warningMarkers } from '../data/fixed/choices'
import { withOffenderWords } from '../data/offenders'
import { linkedImages, pictureCount } from '../data/recordPictures'
import { Refusal } from '../refusal'
import {
  all,
  among,
  idsOf,
  neighbours,
  ownedBy,
  registerPage,
  searched,
  type OwnedList,
  type Search,
} from '../registers'
import { ofOrganisation } from '../rights'
import { originOf, type Asked, type Service, type With } from '../server'
import type { SignedIn } from '../sessions'
import type { Store } from '../store'
import { toldBans } from './records/bans'
import { linkedIncidents, linkedPeople, linkedProducts, linkedVehicles, placesOf } from './records/links'

/**
 * `id` is what `selection_id` asks for, while `column` and `value` are the condition behind it.
 * Categories count from 10 to keep clear of 3 and 4, so category 2 becomes tab 12.
 */
interface Tab {
  id: number
  title: string
  column: 'type' | 'category'
  value: number
}

/** The parts of the register beside "All": those whose names somebody knows or doesn't, and the categories. */
const tabs: Tab[] = [
  { id: 3, title: 'Known', column: 'type', value: 3 },
  { id: 4, title: 'Unknown', column: 'type', value: 0 },
  ...Object.entries(offenderChoices.category).map(([key, title]): Tab => ({
    id: 10 + Number(key),
    title,
    column: 'category',
    value: Number(key),
  })),
]

const names = 'first_name AS firstname_usr, middle_name AS middlename_usr, last_name AS lastname_usr'
/**
 * The `->>` operator yields an array as JSON text, which is why `told` still has to parse
 * `markers`.
 */
const shown = `id AS id_usr, ${names}, updated AS last_updated, gender AS sex_usr, build AS weight_usr,
  hair_colour AS hair_color_usr, category, record ->> 'p_mail_usr' AS email_usr,
  record ->> 'approximate_age_usr' AS approximate_age_usr, record ->> 'clothing_usr' AS clothing_usr, record ->> 'markers' AS markers,
  ${pictureCount('Offender', 'offenders.id')} AS images`

/** What rows and details have alike. */
interface Shown {
  id_usr: number
  category: number | null
  markers: string | null
}

/** Filters by the columns that they look into. Some lists send other names than the header's filter. */
const columns: [column: string, ...filters: string[]][] = [
  ['category', 'category'],
  ['severity', 'severity'],
  ['gender', 'gender'],
  ['ethnicity', 'ethnicity'],
  ['height', 'height'],
  ['build', 'build'],
  ['hair_colour', 'hair_colour', 'hair_color'],
  ['facial_hair', 'facial_hair'],
]

/** Filters by the kind of mark, with the choices whose names the records have. */
const marks: [kind: string, choices: Record<number, string> | undefined, ...filters: string[]][] = [
  ['tattoo', offenderChoices.position, 'tattoos', 'tatoos'],
  ['piercing', offenderChoices.piercings, 'piercings'],
  ['scar', offenderChoices.position, 'scarification'],
  ['markers', undefined, 'markers'],
]

/**
 * Merges the ids from all names of a filter, so that `tattoos` and `tatoos` widen one condition
 * instead of making two.
 */
const sent = (search: Search, filters: string[]) => filters.flatMap((filter) => idsOf(search[filter]))

/**
 * One mark of this kind with any of the wanted values is enough. The values travel as a single
 * JSON array of strings, so the SQL stays the same however many there are; none at all means no
 * condition.
 */
function marked(kind: string, wanted: unknown[]): Clause {
  if (!wanted.length) return everything
  const found =
    'SELECT offender_id FROM offender_marks WHERE kind = ? AND value IN (SELECT value FROM json_each(?))'
  return { sql: `id IN (${found})`, values: [kind, JSON.stringify(wanted.map(String))] }
}

/** What the goods of all their incidents are worth. */
function withLoss({ by_total_loss_min: min, by_total_loss_max: max }: Search): Clause {
  const limits = [
    [min, '>='],
    [max, '<='],
  ].flatMap(([sentLimit, sign]) => {
    // Takes the first value if a list was sent. An empty text or a missing limit becomes NaN and
    // is dropped below, where a plain `Number('')` would have made it a limit of 0.
    const limit = Number([sentLimit].flat()[0] || NaN)
    // Sums are compared in hundredths of what is sent: a minimum of 50 asks for a sum of at least
    // 5000.
    return Number.isNaN(limit) ? [] : [{ sql: `sum(value * quantity) ${sign} ?`, values: [limit * 100] }]
  })
  if (!limits.length) return everything
  const { sql, values } = joined(limits, ' AND ')
  // The limits apply to the sum over all linked incidents, hence HAVING and not WHERE. Offenders
  // without linked products form no group, so either limit confines the list to those who have
  // some.
  const losses = `SELECT record_id FROM record_links JOIN incident_products ON incident_id = other_id
    WHERE module = ${modules.offender} AND other_module = ${modules.incidentReport} GROUP BY record_id HAVING ${sql}`
  return { sql: `id IN (${losses})`, values }
}

function fittingOf(store: Store, user: SignedIn, search: Search): Clause {
  // Unlike other choices this one has a key 0.
  const types = Array.isArray(search.offender_type) ? search.offender_type.flat().map(Number) : []
  // All of these conditions must hold together. Keys of marks are replaced by the names from their
  // choices, and a key without a name, like those of `markers`, is looked for as it is.
  return all(
    searched(store, user, search, modules.offender),
    ...columns.map(([column, ...filters]) => among(column, sent(search, filters))),
    ...marks.map(([kind, choices, ...filters]) =>
      marked(
        kind,
        sent(search, filters).map((key) => choices?.[key] ?? key),
      ),
    ),
    types.length
      ? { sql: 'type IN (SELECT value FROM json_each(?))', values: [JSON.stringify(types)] }
      : everything,
    withOffenderWords(search.text || search.name, search.first_name, search.last_name),
    withLoss(search),
  )
}

/** An offender as the table has them. */
export interface StoredOffender {
  id: number
  updated: string
  first_name: string
  last_name: string
  gender: number | null
  ethnicity: number | null
  height: number | null
  build: number | null
  hair_colour: number | null
  facial_hair: number | null
  venue_id: number | null
  /** JSON: a `StoredDetails`. */
  record: string
}

/** An offender of the person's organisation; nothing for others. */
export const storedOffender = (store: Store, user: SignedIn, id: unknown) =>
  store.one<StoredOffender>('SELECT * FROM offenders WHERE id = ? AND org_id = ?', [
    Number(id) || 0,
    user.organisation,
  ])

/** Everything that no list is filtered by, under the names of the record's fields. */
interface StoredDetails {
  /**
   * These five lists leave the record in the details route and are answered under keys of their
   * own.
   */
  tattoo?: object[]
  piercing?: object[]
  scar?: object[]
  form_identity?: object[]
  offender_statement?: object[]
  markers?: number[]
  slider_height_value?: number
  slider_weight_value?: number
}

/** The choices of a record by key, and in words where screens expect these. */
function choicesOf(offender: StoredOffender, { slider_height_value, slider_weight_value }: StoredDetails) {
  const { gender, ethnicity, height, build, hair_colour, facial_hair, venue_id } = offender
  // A null key is looked up as 0, and a key without a choice gives an empty text.
  const word = (choices: Record<number, string>, key: number | null) => choices[key ?? 0] ?? ''
  return {
    // The record's venue goes by this name.
    id: venue_id,
    sex_usr: gender,
    gender_title: word(offenderChoices.gender, gender),
    ethnicity_usr: ethnicity,
    ethnicity: word(offenderChoices.ethnicity, ethnicity),
    height_type_usr: height,
    height_title: `${slider_height_value ?? 0}cm`,
    weight_usr: build,
    weight_title: `${slider_weight_value ?? 0}kg`,
    hair_color_usr: hair_colour,
    facial_hair_usr: facial_hair,
    facial_hair_title: word(offenderChoices.facialhair, facial_hair),
  }
}

export default function routes(app: Service): void {
  const { store } = app

  app.route({
    method: ['GET', 'POST'],
    url: '/api/v1/ListOffenders',
    async handler(request, reply) {
      // The first count is that of "All", so it says whether anything fits, whichever tab is
      // selected.
      const { category_count: count, ...page } = list(request)
      // Only a search by name that finds nothing is refused. An empty register, or other filters
      // without a hit, still answers with a page and its counts.
      if (count[0].count || !request.input.search?.name) return { ...page, category_count: count }
      return reply.code(404).send({ error: 'No offender fits this.', count })
    },
  })
  app.route<OwnedList>({
    method: ['GET', 'POST'],
    url: '/api/v1/ListOffenders/:owner/:id',
    handler: async (request) => list(request, ownedBy(store, request.user, request.params)),
  })

  function list(request: Asked, ...others: Clause[]) {
    const { user, input } = request
    user.must(modules.offender, 'view')
    // Only `my_offenders` names a creator; other lists pass 0.
    const own = input.type === 'my_offenders' ? user.id : 0
    // Where both searches name the same filter, the one in `search` wins.
    const search = { ...input.adavancesearch, ...input.search } as Search
    // The selected tab is left out here on purpose of the counts: they describe every tab, not
    // just the open one.
    const fitting = all(
      ofOrganisation(user),
      fittingOf(store, user, search),
      among('created_by', own),
      ...others,
    )
    // One grouped query serves all the tabs. With 4 rows of type 3 and 1 of type 0, all in
    // category 2, "All" shows 5, "Known" 4, "Unknown" 1 and the tab of category 2 shows 5.
    const counted = store.all<{ type: number; category: number | null; rows: number }>(
      `SELECT type, category, count(*) AS rows FROM offenders WHERE ${fitting.sql} GROUP BY type, category`,
      fitting.values,
    )
    const count = (fits: (row: (typeof counted)[number]) => boolean) =>
      counted.filter(fits).reduce((sum, { rows }) => sum + rows, 0)
    // "All" has to stay first, because the handler above reads it by position.
    const category_count = [
      { id_uct: 0, title_uct: 'All', count: count(() => true) },
      ...tabs.map(({ id, title, column, value }) => ({
        id_uct: id,
        title_uct: title,
        count: count((row) => row[column] === value),
      })),
    ]
    // A missing or unknown selection finds no tab. The page then has no further condition and
    // takes its total from "All".
    const tab = tabs.find(({ id }) => id === Number(input.selection_id))
    const page = registerPage<Shown>(store, request, {
      table: 'offenders',
      select: shown,
      where: tab ? all(fitting, { sql: `${tab.column} = ?`, values: [tab.value] }) : fitting,
      total: category_count.find(({ id_uct }) => id_uct === (tab?.id ?? 0))!.count,
    })
    return { ...page, data: page.data.map((row) => told(user, row)), category_count }
  }

  /** What a row doesn't say itself. */
  function told(user: SignedIn, { category, markers, ...row }: Shown) {
    // Records without markers give null here, which counts as an empty list.
    const ids = idsOf(JSON.parse(markers ?? '[]'))
    // Only the part after FROM, since `store.count` takes a table together with its condition.
    const bookmark = "bookmarks WHERE user_id = ? AND kind = 'offender' AND record_id = ?"
    return {
      ...row,
      offender_category: (offenderChoices.category as Record<number, string>)[category ?? 0] ?? null,
      assigned_markers: warningMarkers.filter(({ id_marker }) => ids.includes(id_marker)),
      add_comm: Number(user.may(modules.comms, 'open')),
      bookmark: store.count(bookmark, [user.id, row.id_usr]),
    }
  }

  app.get<With<'id'>>('/api/v1/GetOffenderDetails/:id', async (request) => {
    const { user, params } = request
    user.must(modules.offender, 'view')
    // This lookup keeps to the person's organisation, so the query by number alone further down
    // can rely on it and on finding a row.
    const offender = storedOffender(store, user, params.id)
    if (!offender) throw new Refusal(404, 'This offender no longer exists.')
    const { id } = offender
    const named = [modules.offender, id] as const
    const row = told(user, store.one<Shown>(`SELECT ${shown} FROM offenders WHERE id = ?`, [id])!)
    const details = JSON.parse(offender.record) as StoredDetails
    // What remains in `record` goes out field by field with the offender. `form_identity` is sent
    // twice, inside the offender and beside it.
    const { tattoo, piercing, scar, form_identity = [], offender_statement = [], ...record } = details
    // Marks are numbered from 1 by their position, but one that brings its own `id_ppc` keeps it,
    // as it is spread last.
    const numbered = (list: object[] = []) => list.map((mark, index) => ({ id_ppc: index + 1, ...mark }))
    // Fetched before the answer is put together because the linked products are found through the
    // ids of these incidents.
    const incident = linkedIncidents(store, user, named)
    // Later spreads win in `offender_detail`: columns replace fields of the same name in the JSON
    // record, and `choicesOf` replaces both. Its `id` is the venue's, so the offender's own number
    // is found in `id_usr`.
    return {
      data: {
        offender_detail: [{ ...record, ...row, ...choicesOf(offender, details), form_identity }],
        tattoo: numbered(tattoo),
        piercing: numbered(piercing),
        scar: numbered(scar),
        form_identity,
        offender_statement,
        assigned_markers: row.assigned_markers,
        bans: toldBans(store, user, id),
        linked_images: linkedImages(store, 'Offender', id, originOf(request)),
        linked_offender: linkedPeople(store, user, named),
        vehicle: linkedVehicles(store, user, named),
        incident,
        linked_locations: placesOf(store, user, named),
        linked_products: {
          products: linkedProducts(
            store,
            incident.map(({ id }) => id),
          ),
        },
        link: neighbours(store, 'offenders', ofOrganisation(user), offender),
      },
    }
  })
}
