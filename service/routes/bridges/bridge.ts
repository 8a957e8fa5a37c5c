import { shownTime } from '../../../src/core/dates'
import { modules } from '../../../src/core/modules'
import { checklistOf } from '../../data/fixed/checklists'
import { bridgePriorities, bridgeTemplates, commsTaskTypes } from '../../data/fixed/choices'
import { Refusal } from '../../refusal'
import { all, registerPage, searched } from '../../registers'
import { ofOrganisation } from '../../rights'
import type { Asked } from '../../server'
import type { SignedIn } from '../../sessions'
import type { Store } from '../../store'
import { withWords } from '../../clauses'
import { fullName, NOW } from '../../texts'
import { formOf } from '../records/checklist'
import { name } from '../records/tasks'
import { changesOf } from '../records/trail'
import { incidentsOf } from '../tasks/task'

/** A conference as its table has it. */
export interface StoredBridge {
  id: number
  title: string
  description: string
  start: string
  end: string
  priority: number | null
  type_id: number | null
  template_id: number | null
  friendly_name: string
  voice_greeting: string
  number: string
  access_code: string
  is_recorded: number
  is_mandatory: number
  created_by: number
  created: string
  completed: string | null
  staff: string
  record: string
}

/** Clients know a conference by two numbers: lists name it by that of its task, and notes by its own. */
const TASKS = 1_000_000
export const taskId = (bridge: number) => TASKS + bridge

/** A conference of the person's organisation that they may look at, by either number. */
export function bridgeOf(store: Store, user: SignedIn, id: unknown): StoredBridge {
  const bridge = store.one<StoredBridge>('SELECT * FROM bridges WHERE id = ? AND org_id = ?', [
    (Number(id) || 0) % TASKS,
    user.organisation,
  ])
  if (!bridge) throw new Refusal(404, 'This conference no longer exists.')
  user.must(modules.conferenceBridge, 'view')
  return bridge
}

const isOver = `end < ${NOW}`
const type = `CASE WHEN completed IS NOT NULL THEN 'Completed' WHEN ${isOver} THEN 'Overdue'
  WHEN start <= ${NOW} THEN 'In Progress' ELSE 'Scheduled' END`

/** By the words and the numbers with which clients ask for them, in the order of their tabs. */
const lists = [
  { id: 3, status_name: 'Scheduled', word: 'scheduled', test: `completed IS NULL AND NOT ${isOver}` },
  { id: 2, status_name: 'Overdue', word: 'overdue', test: `completed IS NULL AND ${isOver}` },
  { id: 4, status_name: 'Completed', word: 'completed', test: 'completed IS NOT NULL' },
  { id: 0, status_name: 'All', word: 'all', test: '1' },
]

export const bridgeTabs = lists.map(({ id, status_name }) => ({ id, status_name }))

/** There are no pages. */
const LONG = 200

/** The next conference first, and behind those to come the last one. */
const order = `iif(${isOver}, julianday(start), 1e7 - julianday(start))`

interface Row {
  id: number
  start: string
  end: string
  priority: number | null
}

/** Conferences that fit a search; `list` is a tab's number or word. */
export function bridgeList(store: Store, request: Asked, list: unknown) {
  const { user, input } = request
  const part = lists.find(({ id, word }) => String(list) === String(id) || list === word)
  const { data, total } = registerPage<Row>(store, request, {
    table: 'bridges',
    select: `id, title, start, end, priority, is_mandatory, ${type} AS type, ${name('created_by')} AS assigned_by,
      (SELECT name FROM venues WHERE id = venue_id) AS venue`,
    where: all(
      ofOrganisation(user),
      { sql: part?.test ?? '1', values: [] },
      searched(store, user, input, modules.conferenceBridge),
      withWords(input.task_search, ['title', 'description', ['venue_id', 'venues']]),
    ),
    newest: order,
    size: LONG,
  })
  return {
    data: data.map(({ id, start, end, priority, ...row }) => ({
      task_id: taskId(id),
      ...row,
      date: shownTime(start),
      date_end: shownTime(end),
      priority: priorityOf(priority),
    })),
    count: total,
    total,
  }
}

const priorityOf = (id: number | null) => (bridgePriorities as Record<number, string>)[id ?? 0] ?? ''

/** What is to be filled in after a conference. */
export const checklistFor = ({ template_id }: StoredBridge) =>
  checklistOf(bridgeTemplates.find(({ task_type }) => task_type === template_id)?.checklist_id ?? null)

/** Who did what with a conference; the only status that people set is that it is done. */
export const bridgeTrail = (store: Store, bridge: StoredBridge) =>
  changesOf(store, modules.conferenceBridge, bridge, () => ['Completed', '#17734a'])

/** A conference with all that its page shows. */
export function bridgeDetail(store: Store, user: SignedIn, bridge: StoredBridge) {
  const { id, title, description } = bridge
  const told = store.one<Record<'type' | 'assigned_by' | 'venue', string>>(
    `SELECT ${type} AS type, ${name('created_by')} AS assigned_by,
       (SELECT name FROM venues WHERE id = venue_id) AS venue FROM bridges WHERE id = ?`,
    [id],
  )!
  return {
    title,
    task_details: description,
    overview: {
      task_id: taskId(id),
      conference_id: id,
      ...told,
      is_mandatory: bridge.is_mandatory,
      is_completed: Number(!!bridge.completed),
      date: shownTime(bridge.start),
      date_end: shownTime(bridge.end),
      priority: priorityOf(bridge.priority),
      task_type_label: commsTaskTypes.find(({ id_it }) => id_it === bridge.type_id)?.name_it ?? '',
      friendly_name: bridge.friendly_name,
      voice_greeting: bridge.voice_greeting,
      conference_number: bridge.number,
      conference_access_code: bridge.access_code,
      record: bridge.is_recorded,
      staff: store.all<{ id_usr: number; name: string }>(
        `SELECT id AS id_usr, ${fullName} AS name FROM users WHERE id IN (SELECT value FROM json_each(?))
         ORDER BY first_name, last_name`,
        [bridge.staff],
      ),
      linked_incidents: incidentsOf(store, user, modules.conferenceBridge, id),
      audit: bridgeTrail(store, bridge),
    },
    ...formOf(checklistFor(bridge), JSON.parse(bridge.record)),
    display_comms: Number(user.may(modules.comms, 'open')),
  }
}
