import { beforeEach, expect, test } from 'vitest'
import { service, signIn } from '../../../../tests/support/service'
import { IncidentReport } from '@/shared/registers/incidents/incidentReport'
import { NewTask } from './newTask'
import { tasksOfIncident, timeSpent, toneOf, type IncidentTask } from './tasks'

beforeEach(() => signIn())

test('a task about an incident needs a group and somebody to do it, and is added once', async () => {
  const task = new NewTask(600)
  expect(task.status).toMatchObject({ label: 'Assigned' })
  task.subject = 'Ask the café for its footage'
  expect(await task.save()).toBe(false)
  expect(Object.keys(task.wrong)).toEqual(['tcl_task_group', 'assigned_to'])

  task.group = task.groups[0]
  task.person = { id_usr: 3 } as NewTask['person']
  service.loseNextAnswer('insert-task-checklist')
  expect(await task.save()).toBe(false)
  // The answer got lost, and somebody wrote on.
  task.description = 'From four to five'
  expect(await task.save()).toBe(true)
  const added = (await tasksOfIncident(600)).filter(({ content }) => content === task.subject)
  const [description, status] = [task.description, 'Assigned']
  expect(added).toMatchObject([{ description, status, date: expect.stringMatching(/^\d\d-\d\d-\d{4}$/) }])
})

test.each([
  [3, 'Read Only', true],
  [6, 'Add Only', true],
  [4, 'No Access', false],
])('with the permission %i (%s) somebody sees the tasks of an incident: %s', async (code, _name, sees) => {
  const { record_id } = service.store.one<{ record_id: number }>(
    'SELECT min(record_id) AS record_id FROM record_links WHERE module = 213 AND other_module = 204',
  )!
  service.store.run("UPDATE users SET permissions = json_set(permissions, '$.204', ?) WHERE id = 1", [code])
  const seen = await tasksOfIncident(record_id).catch(() => [])
  expect(seen.length > 0).toBe(sees)
  const { linked_tasks = [] } = await IncidentReport.getIncidentReportDetail(record_id)
  expect(linked_tasks).toEqual(seen)
})

test.each<[Partial<IncidentTask>, string | undefined, string]>([
  [
    { status: 'Completed', date: '01-02-2020', total_time_spent: '02:05 hrs' },
    'success',
    '2 hours 5 minutes',
  ],
  [{ status: 'Assigned', date: '01-02-2020', total_time_spent: '0:30' }, 'danger', '30 minutes'],
  [{ status: 'Assigned', date: '00-00-0000', total_time_spent: '01:01' }, 'info', '1 hour 1 minute'],
  [{ status: 'Archived', date: '01-02-2020', total_time_spent: '' }, undefined, ''],
])('%j is %s and took "%s"', (task, tone, time) => {
  expect([toneOf(task as IncidentTask), timeSpent(task as IncidentTask)]).toEqual([tone, time])
})
