import { shownDate } from '../../../src/core/dates'
import { modules } from '../../../src/core/modules'
import { everything, joined, names, withWords, type Clause } from '../../clauses'
import { listPage } from '../../conditions'
import { dropdowns, taskStatus } from '../../data/fixed/choices'
import { urgency } from '../../data/tasks'
import { all, ownWithoutVenue, registerPage, searched, type Search } from '../../registers'
import { ofOrganisation } from '../../rights'
import type { Asked } from '../../server'
import type { SignedIn } from '../../sessions'
import type { Store } from '../../store'
import { fullName } from '../../texts'
import { inWords, isOverdue, listedTasks, name, taskType } from '../records/tasks'

const columns = `id AS task_id, reference AS task_refernce, title AS content, ${taskType} AS type,
  ${name('assigned_to')} AS assigned_to, deadline, group_id, is_mandatory, checklist_id IS NOT NULL AS has_form,
  (SELECT name FROM venues WHERE id = venue_id) AS venue`

interface Row {
  task_id: number
  task_refernce: string
  content: string
  type: string
  assigned_to: string
  deadline: string | null
  group_id: number
  is_mandatory: number
  has_form: number
  venue: string | null
}

/** Lists with a name of their own: all there is, as far as one looks. */
const named: Record<string, string | undefined> = {
  pending: `status = ${taskStatus.assigned} AND NOT ${isOverdue}`,
  completed: `status = ${taskStatus.completed}`,
  overdue: isOverdue,
  mandatory: 'is_mandatory = 1',
}
const LONG = 100

/** Tasks that somebody may list. */
export const visibleTasks = (user: SignedIn): Clause =>
  joined([ofOrganisation(user), { sql: listedTasks, values: [] }], ' AND ')

/** What a filter asks for. Whoever is named as `user_id` has to do it. */
const fitting = (store: Store, user: SignedIn, search: Search): Clause =>
  all(
    searched(
      store,
      user,
      search,
      modules.taskCheckLists,
      joined([{ sql: 'assigned_to = ?', values: [user.id] }, ownWithoutVenue(user)], ' OR '),
    ),
    Number(search.user_id) ? { sql: 'assigned_to = ?', values: [Number(search.user_id)] } : everything,
    withWords(search.task_search, [
      'title',
      'reference',
      'description',
      ['assigned_to', 'users', names(fullName)],
      ['venue_id', 'venues'],
    ]),
  )

/** The filter of a request: its `search`, its fields themselves, or JSON text that is all its address asks. */
function searchOf({ url, input }: Asked): Search {
  const text = url.slice(url.indexOf('?') + 1).replace(/&_=\d+$/, '')
  if (/^(\{|%7B)/i.test(text)) {
    try {
      return (JSON.parse(decodeURIComponent(text)) as { search?: Search }).search ?? {}
    } catch {
      // It is no such text.
    }
  }
  return (input.search as Search | undefined) ?? input
}

const shown = ({ deadline, group_id, ...row }: Row) => ({
  ...row,
  date: shownDate(deadline),
  task_type_label: inWords(group_id, dropdowns.taskGroups),
})

/** A page of tasks; of the lists with a name the beginning. */
export function taskPage(store: Store, request: Asked, list = '') {
  const isNamed = Object.hasOwn(named, list)
  const part = isNamed ? named[list]! : Number(list) ? `status = ${Number(list)}` : '1'
  const { user } = request
  const where = all(visibleTasks(user), { sql: part, values: [] }, fitting(store, user, searchOf(request)))
  const { data, total, ...page } = registerPage<Row>(store, request, {
    table: 'tasks',
    select: columns,
    where,
    newest: urgency,
    ...(isNamed && { size: LONG }),
  })
  return {
    data: data.map(shown),
    count: total,
    total,
    ...page,
    ...(isNamed && { current_page: 1, last_page: 1, next_page_url: null, prev_page_url: null }),
  }
}

/** Some of the tasks that fit a search, as lists have them. */
export function tasksThat(
  store: Store,
  user: SignedIn,
  fit: Clause,
  range: { start: number; limit: number },
) {
  const always = all(visibleTasks(user), fit)
  const list = { from: 'tasks', id: 'id', select: columns, fields: {}, order: `${urgency} DESC`, always }
  const { data, totalRowCount } = listPage<Row>(store, list, range)
  return { data: data.map((row) => ({ id: row.task_id, ...shown(row) })), totalRowCount }
}
