import { isOn } from '../../../src/core/compare'
import { readMoment, shownTime } from '../../../src/core/dates'
import { plainText } from '../../../src/core/plainText'
import { everything, names, withWords, type Clause, type Column } from '../../clauses'
import { columns, pageOf } from '../../conditions'
import { incidentStatus, priorities, severities } from '../../data/fixed/choices'
import { Refusal } from '../../refusal'
import {
  all,
  among,
  happened,
  madeOnLevels,
  ownWithoutVenue,
  placed,
  venuesAt,
  type Search,
} from '../../registers'
import { colleagueId, ownDrafts, visibleIncidentsOrRefuse } from '../../rights'
import { originOf, type Asked } from '../../server'
import type { SignedIn } from '../../sessions'
import type { Store } from '../../store'
import { fullName } from '../../texts'
import { incidentFields, incidentVenue, incidentWords, statuses, typeIcon, venueNames } from './list'

const PAGE = 20
const FEW = 10_000

const shown = {
  inc_id: 'id',
  title: 'title',
  reference: 'reference',
  date: 'date',
  category: incidentFields.category,
  name_otc: incidentFields.outcome,
  type: incidentFields.type,
  type_icon: typeIcon,
  reported_by: incidentFields.reportedBy,
  venue: venueNames,
  status: incidentFields.status,
  priority: incidentFields.priority,
  severity: incidentFields.severity,
  score: 'score',
}

/** A column of numbers whose texts stand in the code. */
const listed =
  (column: string, texts: Record<number, string>): Column =>
  (word) => {
    const fits = (text: string) => plainText(text).includes(plainText(word))
    const ids = Object.entries(texts).flatMap(([id, text]) => (fits(text) ? Number(id) : []))
    return { sql: `${column} IN (${ids.join()})`, values: [] }
  }
const onDay: Column = (word) => {
  const day = readMoment(word)
  if (!day) return { sql: '0', values: [] }
  return {
    sql: 'date >= ? AND date < ?',
    values: [day, day.add(1, 'day')].map((one) => one.format('YYYY-MM-DD')),
  }
}

const category: Column = ['category_id', 'categories']
const outcome: Column = ['outcome_id', 'outcomes']
const type: Column = ['type_id', 'types']
const reporter: Column = ['reporter_id', 'users', names(fullName)]
const status = listed('status', statuses)

/** What the words over a column of the list are looked for in: all that the column shows. */
const searched: Record<string, Column[]> = {
  name: [incidentWords, type, outcome, incidentVenue, reporter],
  reference: ['reference', onDay],
  category: [category, outcome, type],
  reported_by: [reporter, incidentVenue],
  status: [status, listed('priority', priorities), listed('severity', severities)],
}

/** Incidents at a venue that fits, also those at several. */
const atVenues = (venues: Clause): Clause => ({
  sql: incidentFields.venues_id.within(venues.sql),
  values: venues.values,
})

/** What somebody filtered the list by and typed over its columns. */
function fitting(store: Store, user: SignedIn, search: Search): Clause {
  const { by_category, by_outcome, by_type, by_status, by_priority, by_severity } = search
  const places = venuesAt(search)
  return all(
    placed(
      store,
      user,
      search,
      places === everything ? places : atVenues(places),
      ownWithoutVenue(user, 'reporter_id'),
    ),
    among('category_id', by_category),
    among('outcome_id', by_outcome),
    among('type_id', by_type),
    among('status', by_status),
    among('priority', by_priority),
    among('severity', by_severity),
    among('area_id', search.by_venu_details),
    among('reporter_id', search.by_reporter),
    madeOnLevels('reporter_id', search.by_access_level),
    happened(search),
    ...Object.entries(searched).map(([name, columns]) => withWords(search[name], columns)),
  )
}

/** The part of all incidents that a list is about: one's own, one's drafts, or those of a colleague or venue. */
function partOf(store: Store, user: SignedIn, { mydraft, myincident, staff, venue }: Asked['input']): Clause {
  if (isOn(mydraft)) return ownDrafts(store, user)
  const visible = visibleIncidentsOrRefuse(store, user)
  const submitted = `status <> ${incidentStatus.draft}`
  if (isOn(myincident)) {
    return all(visible, { sql: `reporter_id = ? AND ${submitted}`, values: [user.id] })
  }
  if (staff) {
    const colleague = colleagueId(store, user, staff)
    if (!colleague) throw new Refusal(404, 'There is no such list.')
    return all(visible, { sql: `reporter_id = ? AND ${submitted}`, values: [colleague] })
  }
  return venue ? all(visible, atVenues(among('id', venue))) : visible
}

/** Whether any answer counts in the organisation's reports. */
const hasScores = (store: Store, { organisation }: SignedIn) =>
  !!store.one(
    `SELECT id FROM questions WHERE org_id = ? AND record ->> 'scoring' GLOB '*"value":"[1-9]*' LIMIT 1`,
    [organisation],
  )

/** A page of the incidents that a request asks for, the newest first, for the list without a grid. */
export function classicPage(store: Store, request: Asked, ofCategory?: unknown) {
  const { user, input } = request
  const { sql, values } = all(
    partOf(store, user, input),
    among('category_id', ofCategory),
    fitting(store, user, input.search ?? {}),
  )
  const count = store.countOnce(`incidents WHERE ${sql}`, values)
  const last = Math.max(1, Math.ceil(count / PAGE))
  const page = Math.min(pageOf(input), last)
  // The plus keeps the database from looking through all incidents in order where few are sorted quickly.
  const order = `${count < FEW ? '+' : ''}date DESC, id`
  const ids = `SELECT id FROM incidents WHERE ${sql} ORDER BY ${order} LIMIT ${PAGE} OFFSET ?`
  const rows = store.all<{ date: string; type_icon: string | null }>(
    `SELECT ${columns(shown)},
       EXISTS (SELECT 1 FROM bookmarks WHERE user_id = ? AND kind = 'incident' AND record_id = incidents.id) AS bookmark
     FROM incidents WHERE id IN (${ids}) ORDER BY date DESC, id`,
    [user.id, ...values, (page - 1) * PAGE],
  )
  return {
    data: rows.map((row) => ({
      ...row,
      date: shownTime(row.date),
      type_icon: row.type_icon ? `${originOf(request)}/api/${row.type_icon}` : '',
    })),
    count,
    current_page: page,
    last_page: last,
    list_type: isOn(input.mydraft) ? 'draft' : '',
    enable_score: hasScores(store, user),
  }
}
