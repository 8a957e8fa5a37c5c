/*
 * Takes the web requests about tasks and checklists: it lists, searches and shows them, and lets
 * people add, change and answer them. The handlers check rights, fetch a task through `taskOf`
 * where its id is given, and leave the rules to the functions under `./tasks`. Adding, editing and
 * answering run inside `receiveForm`, whose `making` writes the row or is told which one it was.
 */
import { modules } from '../../src/core/modules'
import { typedText } from '../../src/core/plainText'
import { withWords } from '../clauses'
import { settings } from '../data/fixed/settings'
import { receiveForm } from '../receivedForms'
import { nothingFound, Refusal } from '../refusal'
import { incidentOf, mustSee } from '../rights'
import type { Service, With } from '../server'
import { incidentWords } from './incidents/list'
import { countOpenTasks } from './header/feeds'
import { seesTasksOfIncidents, tasksOfIncident } from './records/tasks'
import { taskPage } from './tasks/lists'
import {
  answerTask,
  changeStatus,
  changeTask,
  filledColumns,
  linkedIncidents,
  linkIncidents,
  noteGiven,
} from './tasks/receive'
import { searchTasks, taskColumns } from './tasks/search'
import { namedIncidents, taskDetail, taskOf, type StoredTask } from './tasks/task'

/** What is to be done, by whom and until when, and whether it was. */
export default function routes(app: Service): void {
  const { store } = app

  for (const path of ['list-tasks-checklists', 'list-tasks-checklists/:list']) {
    app.route<{ Params: { list?: string } }>({
      // Searches are posted.
      method: ['GET', 'POST'],
      url: `/api/v1/${path}`,
      async handler(request, reply) {
        request.user.must(modules.taskCheckLists, 'view')
        const page = taskPage(store, request, request.params.list)
        // `count` is the total for the filter and not the rows on this page, so 404 means that
        // nothing fits at all.
        return page.count ? page : reply.status(404).send(nothingFound)
      },
    })
  }

  app.get('/api/v1/elasticSearchTaskConfig', async ({ user }) => {
    user.must(modules.taskCheckLists, 'view')
    return { data: taskColumns() }
  })
  app.post('/api/v1/elasticSearchTask', async ({ user, input }) => {
    user.must(modules.taskCheckLists, 'view')
    return searchTasks(store, user, input)
  })

  app.get('/api/v1/get-task-checklist-count', async ({ user }) => {
    user.must(modules.taskCheckLists, 'view')
    return { count: countOpenTasks(store, user) }
  })

  app.get<With<'id'>>('/api/v1/tasks-checklists-detail/:id', async ({ user, params }) => ({
    data: taskDetail(store, user, taskOf(store, user, params.id)),
  }))

  app.get<With<'id'>>('/api/v1/list-incident-tasks-checklists/:id/:kind', async ({ user, params }) => {
    const incident = incidentOf(store, user, params.id)
    mustSee(store, user, incident)
    // Seeing the incident is not enough, as its tasks need a right of their own.
    if (!seesTasksOfIncidents(user)) throw new Refusal(403, 'You are not allowed to do this.')
    return { data: tasksOfIncident(store, user, incident.id) }
  })

  /** Whether a new task must be about an incident. */
  app.get('/api/v1/getMandatoryDetails', async ({ user }) => ({
    data: Number(settings[user.organisation].tasksNeedIncident),
  }))
  // Without any text the answer is an empty list and not every incident.
  app.get('/api/v1/searchIncidentListByReference', async ({ user, input }) =>
    typedText(input.ref) ? namedIncidents(store, user, withWords(input.ref, [incidentWords]), 50) : [],
  )

  app.post('/api/v1/insert-task-checklist', async (request) => {
    const { user, input } = request
    return receiveForm(store, request, 'tasks', (making) => {
      user.must(modules.taskCheckLists, 'add')
      const { columns, incidents } = filledColumns(store, user, input)
      // Whoever sends the form again may have corrected who does it.
      const before = store.one<StoredTask>('SELECT * FROM tasks WHERE id = ?', [making.known ?? 0])
      // An empty table gives 1 and so TK-1001; with 41 as the highest id the next is 42 and
      // TK-1042. What follows uses the id that `put` returns, as a form sent again has its row
      // already.
      const { next } = store.one<{ next: number }>('SELECT ifnull(max(id), 0) + 1 AS next FROM tasks')!
      const id = making.put(columns, {
        id: next,
        org_id: user.organisation,
        reference: `TK-${1000 + next}`,
        created_by: user.id,
      })
      // `before` was read ahead of `put`, which may replace the assignee, so the old row is still
      // at hand here. A first sending has none.
      if (before) noteGiven(store, user, before)
      linkIncidents(store, user, id, making.linked('incidents', incidents, linkedIncidents(store, id)))
      return { msg: 'The task was added.' }
    })
  })

  app.post<With<'id'>>('/api/v1/edit-task-checklist/:id', async (request) => {
    const { user, params, input } = request
    return receiveForm(store, request, 'tasks', (making) => {
      const task = taskOf(store, user, params.id)
      making.mustChange(user, modules.taskCheckLists, task.id)
      // The stored task goes along so that what is sent can be judged against it: somebody who has
      // left may stay the assignee but not become it.
      const { columns, incidents } = filledColumns(store, user, input, task)
      changeTask(store, user, task, columns, (changed) => making.change(task.id, changed))
      linkIncidents(store, user, task.id, incidents)
      return { msg: 'The task was changed.' }
    })
  })

  app.post<With<'id'>>('/api/v1/updateTasksChecklistsStatus/:id', async ({ user, params, input }) => {
    user.must(modules.taskCheckLists, 'edit')
    const task = taskOf(store, user, params.id)
    // One transaction holds what the change of status writes, so a refusal on the way leaves none
    // of it.
    return { msg: store.transaction(() => changeStatus(store, user, task, input.id)) }
  })

  /** Whoever sees a task may do it. */
  app.post<With<'id'>>('/api/v1/update-tasks-checklists/:id', async (request) => {
    const { user, params, input } = request
    return receiveForm(store, request, 'tasks', (making) => {
      const task = taskOf(store, user, params.id)
      answerTask(store, user, task, input)
      // No row is put or changed through `making` here, so it has to be told which task the form
      // was about.
      making.record = task.id
      // Read again, because `task` still holds the row from before the answer.
      return taskDetail(store, user, taskOf(store, user, task.id))
    })
  })
}
