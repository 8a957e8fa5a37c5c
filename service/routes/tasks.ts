import { readMoment } from '../../src/core/dates'
import { modules } from '../../src/core/modules'
import { dropdowns, taskStatus } from '../data/fixed/choices'
import { linkRecords } from '../data/links'
import { receiveForm } from '../received'
import { Refusal } from '../refusal'
import { idsOf } from '../registers'
import { colleagueId, incidentOf, mustSee } from '../rights'
import type { Service, With } from '../server'
import { seesTasksOfIncidents, tasksOfIncident } from './records/tasks'

/** Tasks about incidents: what is to be done, and giving somebody more to do. */
export default function routes(app: Service): void {
  const { store } = app

  app.get<With<'id'>>('/api/v1/list-incident-tasks-checklists/:id/:kind', async ({ user, params }) => {
    const incident = incidentOf(store, user, params.id)
    mustSee(store, user, incident)
    if (!seesTasksOfIncidents(user)) throw new Refusal(403, 'You are not allowed to do this.')
    return { data: tasksOfIncident(store, user, incident.id) }
  })

  app.post('/api/v1/insert-task-checklist', async (request) => {
    const { user, input } = request
    user.must(modules.taskCheckLists, 'add')
    const title = String(input.title_task ?? '').trim()
    if (!title) throw new Refusal(422, 'Say what is to be done.')
    const group = dropdowns.taskGroups.find(({ id }) => id === Number(input.tcl_task_group))
    if (!group) throw new Refusal(422, 'Choose a group.')
    const assigned_to = colleagueId(store, user, input.assigned_to)
    if (!assigned_to) throw new Refusal(422, 'Choose who does it.')
    const incidents = idsOf(input.incident_link).map((id) => incidentOf(store, user, id))
    for (const incident of incidents) mustSee(store, user, incident)
    const status = dropdowns.taskStatuses.find(({ id }) => id === Number(input.tcl_status))
    const task = {
      title,
      description: String(input.description_task ?? ''),
      group_id: group.id,
      status: status?.id ?? taskStatus.assigned,
      assigned_to,
      deadline: readMoment(input.date_deadline)?.format('YYYY-MM-DD') ?? null,
      venue_id: incidents[0]?.venue_id,
    }

    receiveForm(store, request, 'tasks', (_put, known) => {
      if (known) {
        store.update('tasks', known, task)
        return known
      }
      const { next } = store.one<{ next: number }>('SELECT ifnull(max(id), 0) + 1 AS next FROM tasks')!
      const id = store.insert('tasks', {
        id: next,
        org_id: user.organisation,
        reference: `TK-${1000 + next}`,
        created_by: user.id,
        ...task,
      })
      for (const incident of incidents) {
        linkRecords(store, [modules.taskCheckLists, id], [modules.incidentReport, incident.id])
      }
      return id
    })
    return { msg: 'The task was added.' }
  })
}
