/*
 * Describes the task list to the shared register: how rows are loaded, which columns and tabs
 * there are and how they are labelled. `load` picks one of three sources, and `query` is asked
 * anew at each use, so tabs and `found` follow a search that begins or ends.
 */
import { isOn } from '@/core/compare'
import { keys } from '@/core/keys'
import { constanObject } from '@/core/addresses'
import type { Id } from '@/core/ids'
import { noneFound } from '@/shared/records/pages'
import type { Register } from '@/shared/records/register'
import { findPage } from '@/shared/search/engine/find'
import type { SearchQuery } from '@/shared/search/engine/query'
import { listInState, listTasks, stateLists, type StateList, type TaskRow } from './requests'

export const OWN = 'own'
const ALL = 'all'

const isState = (type?: string): type is StateList => !!type && type in stateLists

/** Tasks page by page, one's own or everybody's; those in a certain state; or what a query finds while there is one. */
export const taskRegister = (query: () => SearchQuery | undefined): Register<TaskRow> => ({
  role: 'taskCheckLists',
  family: 'tasks',
  without: ['type', 'by_venu_details'],
  rowKey: 'task_id',
  async load({ tab, part, search: { name, ...places } }, at, signal) {
    const wanted = query()
    // Spreading `false` adds nothing, so without a name there is no `task_search` key, and
    // `listTasks` asks for its first page by GET. A `user_id` of 0 stands for everybody's tasks.
    const filter = {
      ...places,
      ...(!!name && { task_search: name }),
      user_id: tab === OWN ? keys.get('userId') : 0,
    }
    try {
      // A query wins over tab, state and places: none of `filter` reaches this search.
      if (wanted) {
        const found = await findPage<TaskRow & { id: Id }>(constanObject.advancedSearchTask, wanted, at, {
          signal,
        })
        // Found rows carry their key as `id`, while `rowKey` needs `task_id`.
        return { ...found, rows: found.rows.map((row) => ({ ...row, task_id: row.id })) }
      }
      // The `await` matters: a bare returned promise would reject outside this `try`, past
      // `noneFound`.
      if (isState(part.type)) return await listInState(part.type, filter, signal)
      return await listTasks(filter, at, signal)
    } catch (failure) {
      return noneFound(failure)
    }
  },
  columns: [
    { name: 'content', label: 'Task', sorts: ['content'] },
    { name: 'task_refernce', label: 'Reference', sorts: ['task_refernce'], optional: true },
    { name: 'assigned_to', label: 'Assigned to', sorts: ['assigned_to'] },
    { name: 'venue', label: 'Venue', sorts: ['venue'], optional: true },
    { name: 'date', label: 'Due' },
    {
      name: 'is_mandatory',
      label: 'Mandatory',
      value: (row) => (isOn(row.is_mandatory) ? 'Mandatory' : ''),
      optional: true,
    },
    { name: 'type', label: 'Status', sorts: ['type'] },
  ],
  tabs: () =>
    query()
      ? []
      : [
          { name: OWN, label: `${keys.get('loginUsername')}'s Tasks` },
          { name: ALL, label: 'All Tasks' },
        ],
  words: 'Title or reference',
  searchedTab: ALL,
  parts: Object.fromEntries(Object.entries(stateLists).map(([state, { title }]) => [state, title])),
  numbered: true,
  // A getter, because a plain value would be fixed when the register is made.
  get found() {
    return !!query()
  },
})
