/*
 * Defines what tasks can be searched by and runs such searches. When the module loads, the active
 * questions of the checklists become SQL expressions that read answers out of a task's record. The
 * field names in taskColumns, which people choose from, must match the keys of fields, which
 * askedTasks uses to turn a query into a clause. searchTasks then has tasksThat fetch the page
 * that the input asks for.
 */
import type { HVLCondition, HVLConditionList } from '../../../src/shared/search/conditions/conditions'
import {
  onlineFormActive,
  optionLabel,
  type FormField,
} from '../../../src/shared/forms/onlineForm/onlineForm'
import type { SearchQuery } from '../../../src/shared/search/engine/query'
import type { SearchColumn, SearchValue } from '../../../src/shared/search/query/builderQuery'
import type { Clause } from '../../clauses'
import { number, where, type ListField, type ListFields } from '../../conditions'
import { checklists } from '../../data/fixed/checklists'
import { dropdowns } from '../../data/fixed/choices'
import { comparisons, foundPage, searchClause, searchColumn, type ColumnEntry } from '../../search'
import type { SignedIn } from '../../sessions'
import type { Store } from '../../store'
import { taskState, taskStates, timeSpent } from '../records/tasks'
import { tasksThat } from './lists'

/**
 * Worked out once, when the module loads, and shared by the expressions, the choices offered and
 * the check for options.
 */
const questions = checklists.flatMap(onlineFormActive)

/** What somebody answered, as a text. */
function answerTo({ field_id, field_type, options }: FormField): string {
  // The quotes make the whole id one key of the JSON path. It becomes part of the SQL text and not
  // a bound value, so ids must come from the checklists and not from a request.
  const path = `$.answers."${field_id}"`
  // Ticked boxes are stored as a list, so their labels are joined, as in "Gloves, Helmet". With
  // nothing ticked, group_concat gives NULL and not an empty text.
  if (field_type === 'checkbox')
    return `(SELECT group_concat(value ->> 'label', ', ') FROM json_each(tasks.record, '${path}'))`
  // A choice is stored as an object whose label is compared; other answers are compared as they
  // are. Question 12 with options reads '$.answers."12".label', and without them '$.answers."12"'.
  return `record ->> '${path}${options ? '.label' : ''}'`
}

/**
 * Keyed by the id as text, the way a condition about a question has to name it.
 */
const answers: ListFields = Object.fromEntries(
  questions.map((field) => [String(field.field_id), answerTo(field)]),
)

const date = (column: string): ListField => ({ column, type: 'date' })

/** What tasks are searched by, by the search engine's names. */
const fields: ListFields = {
  taskReference: 'reference',
  taskTitle: 'title',
  taskDescription: 'description',
  taskStatusId: number(taskState),
  taskGroupId: number('group_id'),
  taskMandatory: number('is_mandatory'),
  taskAssignedToId: number('assigned_to'),
  taskAssignedById: number('created_by'),
  taskDateRequired: date('deadline'),
  taskDateCreated: date('created'),
  taskDateCompleted: date('completed'),
  taskTimeSpent: timeSpent,
  siteId: number('venue_id'),
  // The value of this condition is itself a list of conditions, which are resolved against the
  // questions' expressions instead of the fields here.
  taskQuestions: ({ value }: HVLCondition) => where(value as HVLConditionList, answers),
}

/** What people put searches for tasks together from. Staff and venues are chosen from their directories. */
export function taskColumns(): SearchColumn[] {
  // Questions with options also carry their labels, so that an answer can be picked instead of
  // typed.
  const asked = questions.map((field): SearchValue => {
    const { field_id, label, options } = field
    return { id: field_id!, label, ...(options && { options: options.map(optionLabel) }) }
  })
  // The ids are the numbers that is_mandatory is compared with.
  const yesNo = [
    { id: 1, label: 'Yes' },
    { id: 0, label: 'No' },
  ]
  // A field may stand here twice with different comparisons, as the deadline does: once against a
  // single day and once between two. The second entry in a row has to be a key of fields.
  const columns: ColumnEntry[] = [
    ['Status', 'taskStatusId', 2, comparisons.choice, taskStates],
    ['Assigned to', 'taskAssignedToId', 2, comparisons.choice],
    ['Assigned by', 'taskAssignedById', 2, comparisons.choice],
    ['Due', 'taskDateRequired', 3, comparisons.order],
    ['Due from and to', 'taskDateRequired', 4, ['between']],
    ['Group', 'taskGroupId', 2, comparisons.choice, dropdowns.taskGroups],
    ['Mandatory', 'taskMandatory', 2, ['=='], yesNo],
    ['Venue', 'siteId', 2, comparisons.choice],
    ['Title', 'taskTitle', 1, comparisons.text],
    ['Description', 'taskDescription', 1, ['contains']],
    ['Reference', 'taskReference', 1, comparisons.text],
    ['Added', 'taskDateCreated', 3, comparisons.order],
    ['Completed', 'taskDateCompleted', 3, comparisons.order],
    ['Time spent', 'taskTimeSpent', 7, comparisons.order],
    ['Answer to', 'taskQuestions', 5, ['=='], asked],
    ['Question', 'taskQuestions', 6, comparisons.choice, asked],
  ]
  return columns.map(searchColumn)
}

/** What a query finds, of all tasks there are. */
export function askedTasks(query?: SearchQuery): Clause {
  // Ids are compared as text, since a query may carry 12 or "12". An unknown question counts as
  // one without options.
  const offersChoice = (question: unknown) =>
    !!questions.find(({ field_id }) => String(field_id) === String(question))?.options
  return searchClause(query, fields, offersChoice)
}

/** A page of the tasks that a query finds. */
export function searchTasks(store: Store, user: SignedIn, input: Record<string, unknown>) {
  // The clause says nothing about who is asking; the user goes to tasksThat separately, so
  // askedTasks alone must not be taken for what a person may see.
  const clause = askedTasks(input.data as SearchQuery | undefined)
  return foundPage(input, (range) => tasksThat(store, user, clause, range))
}
