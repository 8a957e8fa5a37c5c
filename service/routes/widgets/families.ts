import type { Id } from '../../../src/core/ids'
import { modules } from '../../../src/core/modules'
import { allows } from '../../../src/core/permissions'
import { apostrophes } from '../../../src/shared/questions/question'
import type { SearchQuery } from '../../../src/shared/search/engine/query'
import { incidentEngine, taskEngine, type Engine } from '../../../src/shared/search/query/translate'
import type { DashboardWidget, WidgetColumn } from '../../../src/shared/widgets/widget'
import { joined, type Clause } from '../../clauses'
import { categoriesOf } from '../../data/categories'
import { dropdowns, incidentStatuses, priorities, severities } from '../../data/fixed/choices'
import { urgency } from '../../data/tasks'
import { categoryPermission, visibleIncidentsOrRefuse, visibleVenues } from '../../rights'
import type { SignedIn } from '../../sessions'
import type { Store } from '../../store'
import { fullName } from '../../texts'
import { questionsInLists } from '../configuration/columns'
import { askedIncidents, incidentsThat } from '../incidents/search'
import { taskState, taskWords } from '../records/tasks'
import { tasksThat, visibleTasks } from '../tasks/lists'
import { askedTasks } from '../tasks/search'

export interface Option {
  id: Id
  name: string
  /** What it answers. */
  question?: string
}

/** What records are counted by. */
export interface Category {
  name: string
  /** The search engine's name for it. */
  field: string
  /** Counts all options at once. Without it each is counted by itself, since a record may have several. */
  column?: string
  /** The column with all that a record has, as a list, where it has several. */
  several?: string
  /** Its options are the days that somebody picked, and no others. */
  isDay?: true
  /** Its options have no order of their own: the most frequent comes first. */
  byCount?: true
  /** Those that there are, or only some of them. */
  options?(store: Store, user: SignedIn, ids?: Id[]): Option[]
}

/** A kind of record that widgets are about. */
export interface Family {
  module: DashboardWidget['filter_type']
  name: string
  /** When they came up, by the search engine's name. */
  date: string
  /** The filter that leaves out nothing. */
  all: { id: number; name: string }
  engine: Engine
  table: string
  /** How its lists are sorted. */
  order: string
  /** What a query finds of all that somebody may see. */
  found(store: Store, user: SignedIn, query: SearchQuery): Clause
  /** Some of those that fit, by the search engine's names. */
  rows: typeof incidentsThat | typeof tasksThat
  /** What lists can show, by the search engine's names. */
  columns: Record<string, string>
  categories: Record<Id, Category>
}

const fixed = (options: Option[]) => () => options
const texts = (names: Record<number, string>) =>
  fixed(Object.entries(names).map(([id, name]) => ({ id: Number(id), name })))
const labelled = (entries: { id: number; label: string }[]) =>
  fixed(entries.map(({ id, label: name }) => ({ id, name })))

const stored =
  (table: string, visible: (store: Store, user: SignedIn) => Clause, name = 'name') =>
  (store: Store, user: SignedIn, ids?: Id[]) => {
    const { sql, values } = visible(store, user)
    return store.all<Option & Record<string, never>>(
      `SELECT id, ${name} AS name FROM ${table} WHERE ${sql}
       ${ids ? 'AND id IN (SELECT CAST(value AS INTEGER) FROM json_each(?))' : ''} ORDER BY 2 COLLATE NOCASE, id`,
      ids ? [...values, JSON.stringify(ids)] : values,
    )
  }
const own = (_store: Store, user: SignedIn): Clause => ({ sql: 'org_id = ?', values: [user.organisation] })
const staff = stored('users', own, fullName)

const venue: Category = {
  name: 'Venue',
  field: 'siteId',
  byCount: true,
  options: stored('venues', visibleVenues),
}

/** The ids of categories are the same for all families where they mean the same. */
export const incidents: Family = {
  module: modules.incidentReport,
  name: 'Incidents',
  date: 'incidentDate',
  all: { id: -1, name: 'All incidents' },
  engine: incidentEngine,
  table: 'incidents',
  order: 'date DESC',
  found: (store, user, query) =>
    joined([visibleIncidentsOrRefuse(store, user), askedIncidents(store, user, query)], ' AND '),
  rows: incidentsThat,
  columns: {
    incidentReference: 'Reference',
    incidentDate: 'Date',
    incidentCategory: 'Category',
    incidentType: 'Type',
    incidentOutcome: 'Outcome',
    siteName: 'Venue',
    incidentReporter: 'Reported by',
    incidentStatus: 'Status',
    incidentPriority: 'Priority',
    incidentSeverity: 'Severity',
    incidentScore: 'Score',
    organisationName: 'Organisation',
  },
  categories: {
    1: {
      name: 'Type',
      field: 'incidentTypeId',
      column: 'type_id',
      byCount: true,
      options: stored('types', own),
    },
    2: {
      name: 'Status',
      field: 'incidentStatusId',
      column: 'status',
      options: fixed(incidentStatuses.map(({ id_it: id, name_it: name }) => ({ id, name }))),
    },
    3: {
      name: 'Category',
      field: 'incidentCategoryId',
      column: 'category_id',
      options: (store, user) =>
        categoriesOf(store, user.organisation)
          .filter(({ pk_incident_category: id }) => allows(categoryPermission(user, id), 'view'))
          .map(({ pk_incident_category: id, name }) => ({ id, name })),
    },
    4: {
      name: 'Outcome',
      field: 'incidentOutcomeId',
      column: 'outcome_id',
      byCount: true,
      options: stored('outcomes', own),
    },
    5: { name: 'Priority', field: 'incidentPriorityId', column: 'priority', options: texts(priorities) },
    6: { name: 'Severity', field: 'incidentSeverityId', column: 'severity', options: texts(severities) },
    10: {
      name: 'Reported by',
      field: 'incidentReporterId',
      column: 'reporter_id',
      byCount: true,
      options: staff,
    },
    37: { ...venue, several: 'venue_ids' },
    47: { name: 'Date', field: 'incidentDate', column: 'substr(date, 1, 10)', isDay: true },
  },
}

export const tasks: Family = {
  module: modules.taskCheckLists,
  name: 'Tasks',
  date: 'taskDateCreated',
  all: { id: -2, name: 'All tasks' },
  engine: taskEngine,
  table: 'tasks',
  order: `${urgency} DESC`,
  found: (_store, user, query) => joined([visibleTasks(user), askedTasks(query)], ' AND '),
  rows: tasksThat,
  columns: {
    task_refernce: 'Reference',
    content: 'Title',
    type: 'Status',
    date: 'Due',
    assigned_to: 'Assigned to',
    venue: 'Venue',
    task_type_label: 'Group',
  },
  categories: {
    7: {
      name: 'Status',
      field: 'taskStatusId',
      column: taskState,
      options: texts(taskWords),
    },
    8: { name: 'Group', field: 'taskGroupId', column: 'group_id', options: labelled(dropdowns.taskGroups) },
    46: {
      name: 'Assigned to',
      field: 'taskAssignedToId',
      column: 'assigned_to',
      byCount: true,
      options: staff,
    },
    37: venue,
    16: { name: 'Due', field: 'taskDateRequired', column: 'deadline', isDay: true },
  },
}

/** Those that somebody may look at. */
export const familiesOf = (user: SignedIn): Family[] =>
  [incidents, tasks].filter(({ module }) => user.may(module, 'view'))

export const familyOf = (module: Id): Family | undefined =>
  [incidents, tasks].find((family) => family.module === Number(module))

/** The options of a category of any family. */
export function optionsOf(store: Store, user: SignedIn, category: Id): Option[] {
  const known = familiesOf(user).find(({ categories }) => Object.hasOwn(categories, category))
  return known?.categories[category].options?.(store, user) ?? []
}

export function columnsOf(store: Store, user: SignedIn, { module, columns }: Family): WidgetColumn[] {
  const questions = module === modules.incidentReport ? questionsInLists(store, user) : []
  return [
    ...Object.entries(columns).map(([id, name]): WidgetColumn => ({ id, type: 'static', name })),
    ...questions.map(asked),
  ]
}

const asked = ({
  question_id: id,
  question_title,
}: {
  question_id: Id
  question_title: string
}): WidgetColumn => ({
  id,
  type: 'dynamic',
  name: apostrophes(question_title),
})

/** The questions with answers to choose from are categories too. */
export function categoriesIn(store: Store, user: SignedIn, { module, categories }: Family): WidgetColumn[] {
  const questions = module === modules.incidentReport ? questionsInLists(store, user) : []
  return [
    ...Object.entries(categories).map(([id, { name }]): WidgetColumn => ({
      id: Number(id),
      type: 'static',
      name,
    })),
    ...questions.filter(({ questionoptions }) => answersIn(questionoptions).length).map(asked),
  ]
}

const answersIn = (options: string) => JSON.parse(options) as string[]

/** What people may answer to a question; an answer's id is its place. */
export function answersTo(store: Store, user: SignedIn, question: Id): Option[] {
  const known = questionsInLists(store, user).find(({ question_id }) => question_id === Number(question))
  if (!known) return []
  const { name } = asked(known)
  const answers = answersIn(known.questionoptions)
  return answers.map((text, place) => ({ id: String(place), name: apostrophes(text), question: name }))
}
