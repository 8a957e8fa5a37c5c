import { shownDate } from '../../../src/core/dates'
import { joined, withWords, type Clause } from '../../clauses'
import { columns } from '../../conditions'
import { visibleIncidents } from '../../rights'
import type { SignedIn } from '../../sessions'
import type { Store } from '../../store'
import { incidentFields, typeIcon } from './list'

const PAGE = 20

const shown = {
  inc_id: 'id',
  reference: 'reference',
  date: 'date',
  category: incidentFields.category,
  name_otc: incidentFields.outcome,
  type: incidentFields.type,
  type_icon: typeIcon,
  reported_by: incidentFields.reportedBy,
  venue: incidentFields.venues,
  status: incidentFields.status,
  priority: incidentFields.priority,
  severity: incidentFields.severity,
  score: 'score',
}

/** A page of the incidents that fit a text, the newest first, for the list without filters and columns. */
export function classicPage(
  store: Store,
  user: SignedIn,
  origin: string,
  text: unknown,
  page = 1,
  among: Clause = visibleIncidents(store, user),
) {
  const words = withWords(text, [
    'reference',
    ['type_id', 'types'],
    ['outcome_id', 'outcomes'],
    ['venue_id', 'venues'],
    ['reporter_id', 'users', "first_name || ' ' || last_name"],
    ['incidents.id', 'incidents', 'title'],
  ])
  const { sql, values } = joined([among, words], ' AND ')
  const count = store.count(`incidents WHERE ${sql}`, values)
  const ids = `SELECT id FROM incidents WHERE ${sql} ORDER BY date DESC, id LIMIT ${PAGE} OFFSET ?`
  const rows = store.all<{ date: string; type_icon: string | null }>(
    `SELECT ${columns(shown)},
       EXISTS (SELECT 1 FROM bookmarks WHERE user_id = ? AND kind = 'incident' AND record_id = incidents.id) AS bookmark
     FROM incidents WHERE id IN (${ids}) ORDER BY date DESC, id`,
    [user.id, ...values, (page - 1) * PAGE],
  )
  return {
    data: rows.map((row) => ({
      ...row,
      date: shownDate(row.date),
      type_icon: row.type_icon ? `${origin}/api/${row.type_icon}` : '',
    })),
    count,
    current_page: page,
    last_page: Math.max(1, Math.ceil(count / PAGE)),
  }
}
