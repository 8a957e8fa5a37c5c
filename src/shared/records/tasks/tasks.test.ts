/*
 * Tries the form of a task and the lists of tasks against the test service, whose store some tests
 * also read or change directly. It covers what a form needs before it saves, saving again after an
 * answer was lost, the count in the header, what permissions let people see, and how tasks are
 * shown. Helpers sign in anew before each test.
 */
import { beforeEach, expect, test } from 'vitest'
import { modules } from '@/core/modules'
import { linkRecords } from '../../../../service/data/links'
import { service, signIn } from '../../../../tests/support/service'
import { getNotificationCount, inComimgMsg } from '@/shared/application/feeds/counts'
import { IncidentReport } from '@/shared/registers/incidents/incidentReport'
import { RecordForm } from '@/shared/forms/recordForm/recordForm'
import { loadTask } from './detail'
import { taskForm } from './taskForm'
import { tasksOfIncident, timeSpent, toneOf, type IncidentTask } from './tasks'

beforeEach(() => signIn())

test('a task about an incident needs a group and somebody to do it, and is added once', async () => {
  const task = new RecordForm(taskForm({ inc_id: 600, reference: 'IR-600' }))
  await task.show()
  task.fields.title_task = 'Ask the café for its footage'
  // `save` gives `undefined` when nothing was saved, here since the group and the person are
  // missing.
  expect(await task.save()).toBeUndefined()
  expect(Object.keys(task.wrong)).toEqual(['tcl_task_group', 'assigned_to'])

  Object.assign(task.fields, { tcl_task_group: 1, assigned_to: 3 })
  // The service does add the task, but the form never hears of it. To the form this looks like a
  // failure, so the next save could add a second one.
  service.loseNextAnswer('insert-task-checklist')
  expect(await task.save()).toBeUndefined()
  // The answer got lost, and somebody wrote on.
  task.fields.description_task = 'From four to five'
  expect(await task.save()).toBeDefined()
  const { title_task, description_task: description } = task.fields
  const added = (await tasksOfIncident(600)).filter(({ content }) => content === title_task)
  // An array must match in length too, so one task is expected, with the description written after
  // the first try.
  expect(added).toMatchObject([
    { description, status: 'Assigned', date: expect.stringMatching(/^\d\d-\d\d-\d{4}$/) },
  ])
})

test('a new task that is saved again takes back only the links that its form had made', async () => {
  const form = new RecordForm(taskForm())
  await form.show()
  const link = (...ids: number[]) =>
    (form.fields.incident_link = ids.map((inc_id) => ({ inc_id, reference: '' })))
  Object.assign(form.fields, { title_task: 'Count the keys', tcl_task_group: 1, assigned_to: 3 })
  // The first try links 598 and 599, and its answer is lost as well.
  link(598, 599)
  service.loseNextAnswer('insert-task-checklist')
  await form.save()
  // The form doesn't know the number of its task, so the newest in the store is taken.
  const { id } = service.store.one<{ id: number }>('SELECT max(id) AS id FROM tasks')!
  // Stands for a link that somebody else made in the meantime, of which the form knows nothing.
  linkRecords(service.store, [modules.taskCheckLists, id], [modules.incidentReport, 600])
  link(598, 597)
  expect(await form.save()).toBeDefined()
  const { overview } = await loadTask(id)
  // 599 was the form's own and is gone, 597 is new, 598 stays, and 600 is kept as the form hadn't
  // made it.
  expect(overview.linked_incidents!.map(({ inc_id }) => inc_id).sort()).toEqual([597, 598, 600])
})

test('whoever gives themselves a task sees one more in the header', async () => {
  await getNotificationCount()
  // The count so far is the measure, so the test doesn't depend on how many tasks the data has.
  const { task_count = 0 } = inComimgMsg.value
  const task = new RecordForm(taskForm())
  await task.show()
  Object.assign(task.fields, { title_task: 'Lock the gate', tcl_task_group: 1, assigned_to: 1 })
  await task.save()
  // Nothing here asks for the count again: saving has to bring it up to date by itself, a little
  // later.
  await expect.poll(() => inComimgMsg.value.task_count).toBe(task_count + 1)
})

test.each([
  [3, 'Read Only', true],
  [6, 'Add Only', true],
  [4, 'No Access', false],
])('with the permission %i (%s) somebody sees the tasks of an incident: %s', async (code, _name, sees) => {
  // Picks an incident that surely has a linked task; otherwise an empty list would prove nothing
  // about permissions.
  const { record_id } = service.store.one<{ record_id: number }>(
    'SELECT min(record_id) AS record_id FROM record_links WHERE module = 213 AND other_module = 204',
  )!
  service.store.run("UPDATE users SET permissions = json_set(permissions, '$.204', ?) WHERE id = 1", [code])
  // A refusal counts as seeing nothing, the same as an empty list.
  const seen = await tasksOfIncident(record_id).catch(() => [])
  expect(seen.length > 0).toBe(sees)
  const { linked_tasks = [] } = await IncidentReport.getIncidentReportDetail(record_id)
  // The incident's own detail has to keep to the same permission and must not show tasks that the
  // list withholds.
  expect(linked_tasks).toEqual(seen)
})

// All days given are long past, yet only the task still assigned is "danger": a completed one is
// "success", an archived one has no tone. "00-00-0000" is no day and so can't be overdue. In the
// times, "0:30" leaves out the hours and "01:01" takes the singular.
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
