/*
 * Plays through requests about tasks as several people with different rights, from giving a task
 * to searching for it. The tests share one store that is filled once, so what one of them adds or
 * changes is still there for the next. Requests go through `ask`, which hands back a refusal as an
 * answer with its status in `refused` instead of throwing. Where a test needs a situation
 * ready-made, such as a colleague's change in between, it writes straight into the store.
 */
import { expect, test } from 'vitest'
import { firstVenue } from '../data/tasks'
import { blankOperand, builderQuery, type SearchColumn } from '@/shared/search/query/builderQuery'
import { taskEngine, translate } from '@/shared/search/query/translate'
import { everybodySignedIn } from '../../tests/support/everybody'
import { sessionOf } from '../sessions'
import { arrived } from './header/ahead'

const DANA = 'dana.whitlow@example.org'
const RAVI = 'ravi.imlay@example.org'
const LENA = 'lena.marsh@example.org'
const TOM = 'tom.brandt@example.org'
const MARA = 'mara.osei@example.org'
const ELIN = 'elin.varga@example.org'

const { store, tokens, ask } = await everybodySignedIn()

const list = (path = '', search: object = {}) =>
  ask(DANA, `list-tasks-checklists${path}`, { search: { country: 0, user_id: 0, ...search } })
const detail = async (id: number) => (await ask(DANA, `tasks-checklists-detail/${id}`)).data
const trail = async (id: number) =>
  (await ask(DANA, `GetAuditDetails/204/${id}`)).data.map(
    ({ status, user }: Record<string, string>) => `${status}, ${user}`,
  )

/**
 * Person 6 is Mara. The deadline lies far ahead so that the task is listed as pending and not as
 * overdue, and with no incident linked its venue comes from whoever has to do it.
 */
const task = {
  title_task: 'Count the radios',
  tcl_task_group: 1,
  assigned_to: 6,
  date_deadline: '31-12-2099',
  incident_link: [] as number[],
}
const incident = store.one<{ id: number; reference: string; venue: string }>(
  `SELECT incidents.id, reference, venues.name AS venue FROM incidents JOIN venues ON venues.id = venue_id
   WHERE incidents.org_id = 655 AND status = 1 ORDER BY date DESC`,
)!
/**
 * Gives undefined when nothing fits, since the answer to an empty list is a refusal that has no
 * `data`.
 */
const found = async (text: string) => (await list('', { task_search: text })).data?.[0]

test('a task is given, found, changed and put away by those who may', async () => {
  const choices = await ask(DANA, `searchIncidentListByReference?ref=${incident.reference}`)
  expect(choices).toEqual([expect.objectContaining({ inc_id: incident.id, reference: incident.reference })])
  expect(await ask(DANA, 'insert-task-checklist', { ...task, incident_link: [incident.id] })).toEqual({
    msg: 'The task was added.',
  })
  const row = await found('count radios')
  expect(row).toMatchObject({
    type: 'Pending',
    assigned_to: 'Mara Osei',
    date: '31-12-2099',
    venue: incident.venue,
  })
  const id = row.task_id

  // Zeros clear the deadline, 2 puts the task in progress, and the empty `incident_link` that
  // comes with `task` takes the incident off again.
  const later = { ...task, date_deadline: '00-00-0000', tcl_status: 2 }
  // Lena, Tom and Mara lack the right to edit. Elin gets 404 even from the status route, which
  // asks for that right before it looks for the task, so she has the right but this task is out of
  // her reach.
  for (const person of [LENA, TOM, MARA, ELIN]) {
    for (const path of ['edit-task-checklist', 'updateTasksChecklistsStatus']) {
      expect((await ask(person, `${path}/${id}`, later)).refused).toBe(person === ELIN ? 404 : 403)
    }
  }
  await ask(DANA, `edit-task-checklist/${id}`, later)
  expect((await detail(id)).overview).toMatchObject({
    date_required: '00-00-0000',
    status: 'In progress',
    linked_incidents: [],
  })
  // Somebody else gave it to Mara meanwhile.
  const named = { ...later, title_task: 'Count radios and lamps', unchanged: 'assigned_to' }
  // The form below still carries 6 for `assigned_to` but names that field in `unchanged`, so the 2
  // written here must survive while the new title is taken.
  store.run('UPDATE tasks SET assigned_to = 2 WHERE id = ?', [id])
  await ask(DANA, `edit-task-checklist/${id}`, named)
  expect(store.one('SELECT title, assigned_to FROM tasks WHERE id = ?', [id])).toEqual({
    title: 'Count radios and lamps',
    assigned_to: 2,
  })
  const [other, third] = store.all<{ id: number }>(
    'SELECT id FROM incidents WHERE org_id = 655 AND status = 1 AND id <> ? LIMIT 2',
    [incident.id],
  )
  // Incidents that a colleague linked stay, and so does the place where the task belongs.
  const links = (added: number[], removed: number[] = []) =>
    JSON.stringify({ incident_link: { added: added.map(String), removed: removed.map(String) } })
  // `incident_link` is the list as the sender's form has it, while `list_changes` tells what they
  // did to it. The links grow from the first incident to the first and `other`; then `third` comes
  // and the first goes, which leaves `other` and `third`.
  const linked = { incident_link: [incident.id], list_changes: links([incident.id]) }
  await ask(DANA, `edit-task-checklist/${id}`, linked)
  await ask(DANA, `edit-task-checklist/${id}`, { incident_link: [other.id], list_changes: links([other.id]) })
  const swapped = { incident_link: [third.id], list_changes: links([third.id], [incident.id]) }
  await ask(DANA, `edit-task-checklist/${id}`, swapped)
  store.run('UPDATE tasks SET venue_id = 3 WHERE id = ?', [id])
  // Every field of `task` is named as unchanged, so its old title 'Count the radios' must not come
  // back, and only the description is new.
  const described = { ...task, description_task: 'All of them', unchanged: Object.keys(task).join() }
  await ask(DANA, `edit-task-checklist/${id}`, described)
  expect(store.one('SELECT title, venue_id FROM tasks WHERE id = ?', [id])).toEqual({
    title: 'Count radios and lamps',
    venue_id: 3,
  })
  const { linked_incidents } = (await detail(id)).overview
  expect(new Set(linked_incidents.map(({ inc_id }: { inc_id: number }) => inc_id))).toEqual(
    new Set([other.id, third.id]),
  )
  // Newest first. The edit with `later` makes two entries, for the deadline and the status, while
  // neither the changed links nor what was written straight into the store appears.
  expect(await trail(id)).toEqual([
    'Changed: description, Dana Whitlow',
    'Changed: title, Dana Whitlow',
    'In progress, Dana Whitlow',
    'Changed: deadline, Dana Whitlow',
    'Added, Dana Whitlow',
  ])
  const archived = { id: '4', label: 'Archived' }
  await ask(DANA, `updateTasksChecklistsStatus/${id}`, archived)
  expect((await detail(id)).overview).toMatchObject({ type: 'Archived', date_completed: '' })
  expect(await found('count radios')).toBeUndefined()
  expect((await ask(DANA, 'insert-task-checklist', { ...task, tcl_status: 4 })).refused).toBe(422)
  expect(await ask(ELIN, 'getMandatoryDetails')).toEqual({ data: 1 })
  expect((await ask(ELIN, 'insert-task-checklist', { ...task, assigned_to: 9 })).error).toMatch(/^Link the/)
})

test('each list has what it says, and says so when that is nothing', async () => {
  const all = await list()
  const second = await ask(DANA, 'list-tasks-checklists?page=2', { search: {} })
  expect(second).toMatchObject({ count: all.count, current_page: 2 })
  expect(second.data[0].task_id).not.toBe(all.data[0].task_id)

  // This time the filter is JSON text that makes up the whole address after the question mark. The
  // `&_=1` behind it has to be cut off before the text can be parsed.
  const asked = encodeURIComponent(JSON.stringify({ search: { country: 0, user_id: 6 } }))
  for (const [name, type] of Object.entries({
    pending: 'Pending',
    completed: 'Completed',
    overdue: 'Overdue',
  })) {
    const own = await ask(DANA, `list-tasks-checklists/${name}?${asked}&_=1`)
    const everybody = await list(`/${name}`)
    expect(new Set(everybody.data.map((row: { type: string }) => row.type))).toEqual(new Set([type]))
    expect(everybody).toMatchObject({ next_page_url: null, last_page: 1 })
    // Mara may have nothing in one of these lists. The answer is then a refusal without `data` but
    // with a `count` of 0, so the comparison below still works.
    for (const row of own.data ?? []) expect(row).toMatchObject({ type, assigned_to: 'Mara Osei' })
    expect(own.count).toBeLessThan(everybody.count)
  }
  expect(await list('', { task_search: 'nothing is called so' })).toEqual({
    error: 'No Results Found.',
    count: 0,
    refused: 404,
  })
  expect((await ask(TOM, 'list-tasks-checklists?country=0&user_id=4')).count).toBeGreaterThan(0)
})

test('a task that is handed on stays where it is to be done, and one that is nowhere goes along', async () => {
  const title_task = 'Check the shutters'
  await ask(DANA, 'insert-task-checklist', { ...task, title_task })
  const { task_id: id } = await found(title_task)
  const [own, other] = [6, 7].map((user) => firstVenue(store, user))
  const venue = () =>
    store.one<{ venue_id: number }>('SELECT venue_id FROM tasks WHERE id = ?', [id])!.venue_id
  // With no incident linked, a new task belongs to the first venue of its assignee.
  expect(venue()).toBe(own)
  store.run('UPDATE tasks SET venue_id = 3 WHERE id = ?', [id])
  await ask(DANA, `edit-task-checklist/${id}`, { assigned_to: 7 })
  expect(venue()).toBe(3)
  // Giving it back to 6 makes the next edit a real change of person, and without a venue the task
  // takes that of 7.
  store.run('UPDATE tasks SET venue_id = NULL, assigned_to = 6 WHERE id = ?', [id])
  await ask(DANA, `edit-task-checklist/${id}`, { assigned_to: 7 })
  expect(venue()).toBe(other)
})

test('nobody who has left gets a task, and others can still change what they had', async () => {
  await ask(DANA, 'insert-task-checklist', { ...task, title_task: 'Oil the gate' })
  const { task_id: id } = await found('oil the gate')
  store.run('UPDATE users SET active = 0 WHERE id IN (6, 7)')
  const edit = async (fields: object) => (await ask(DANA, `edit-task-checklist/${id}`, fields)).refused
  expect((await ask(DANA, 'insert-task-checklist', task)).refused).toBe(422)
  // Person 7 is refused. The second edit also sends 6, who has left too, but as 6 had the task
  // before, the new title is accepted.
  expect([await edit({ assigned_to: 7 }), await edit({ ...task, title_task: 'Oil it' })]).toEqual([
    422,
    undefined,
  ])
  // Mara sends requests in later tests, so she has to be back.
  store.run('UPDATE users SET active = 1 WHERE id IN (6, 7)')
})

test('a checklist keeps its answers, and is completed once it is signed', async () => {
  const { id } = store.one<{ id: number }>(
    'SELECT id FROM tasks WHERE org_id = 655 AND checklist_id = 1 AND status = 1 LIMIT 1',
  )!
  const { online_form, ...shown } = await detail(id)
  expect(shown).toMatchObject({
    display_form: 1,
    display_signature: 1,
    signature_mandatory: 1,
    signature: '',
  })
  const field = (type: string) =>
    online_form.fields.find(({ field_type }: { field_type: string }) => field_type === type)
  const [words, radio, boxes] = ['input', 'radio', 'checkbox'].map(field)
  const ticked = [boxes.options[2], boxes.options[0]]
  // The radio answer is made up, and it must be missing from the answers that are kept at the end.
  const form_response = [
    { field_id: words.field_id, answer: '06:50' },
    { field_id: radio.field_id, answer: { keyval: '9', label: 'Made up' } },
    { field_id: boxes.field_id, answer: ticked },
  ]
  const answer = (form_status: string, more = {}) =>
    ask(TOM, `update-tasks-checklists/${id}`, { task_id: id, form_status, form_response, ...more })

  expect((await answer('in progress')).overview.status).toBe('In progress')
  expect(await answer('completed')).toMatchObject({
    refused: 422,
    error: expect.stringMatching('please sign'),
  })
  // Nobody signs for others, nor around the pad.
  const signature = 'data:image/png;base64,AAAA'
  // Mara's picture goes in first, with the task still in progress. Tom cannot complete the task
  // with the same one later, only with another.
  await ask(MARA, `update-tasks-checklists/${id}`, { form_status: 'in progress', signature })
  // A colleague's later answer stands beneath it in their own name.
  for (const [person, answer] of [
    [MARA, '07:00'],
    [TOM, '07:10'],
  ]) {
    const form_response = [{ field_id: words.field_id, answer }]
    await ask(person, `update-tasks-checklists/${id}`, { form_status: 'in progress', form_response })
  }
  // Mara changed an answer after her signature too, but only the change by somebody else is named.
  expect((await detail(id)).changed_since).toEqual([{ name: 'Tom Brandt', time: expect.any(String) }])
  const { overview } = await detail(id)
  const edited = { ...task, assigned_to: overview.assigned_to_id, tcl_status: 3 }
  for (const refused of [
    await answer('completed', { signature }),
    await ask(DANA, `updateTasksChecklistsStatus/${id}`, { id: 3 }),
    await ask(DANA, `edit-task-checklist/${id}`, edited),
  ])
    expect(refused).toMatchObject({ refused: 422, error: expect.stringMatching('please sign') })
  const own = 'data:image/png;base64,BBBB'
  const done = await answer('completed', { signature: own })
  expect(done).toMatchObject({
    signature: own,
    signed_by: { id_usr: 4, name: 'Tom Brandt' },
    overview: { status: 'Completed' },
  })
  // Tom's last request sends 06:50 again, which replaces the 07:10 from in between.
  expect(done.online_form.fields.filter(({ answer }: { answer?: unknown }) => answer)).toMatchObject([
    { answer: '06:50' },
    { answer: ticked },
  ])
  // The answer got lost.
  expect((await answer('completed', { signature: own })).overview.status).toBe('Completed')
  expect((await answer('in progress')).refused).toBe(409)
  expect(await trail(id)).toHaveLength(6)
})

test('whoever gets a task from somebody else hears of it, however it comes to them', async () => {
  const sent = { ...task, title_task: 'Look after the tills', form_key: 'Tills' }
  // Names those who have news of the task, in the order of this array. Afterwards all tasks are
  // dated 1999, before the window that starts in 2000, so the next call finds only what has
  // happened since.
  const heard = () => {
    const names = [DANA, RAVI, TOM, MARA].filter((person) => {
      const user = sessionOf(store, `Bearer ${tokens[person]}`)!
      const { data } = arrived(store, user, '2000-01-01 00:00:00', '2099-01-01 00:00:00')
      return data.some(({ message }) => message === sent.title_task)
    })
    // Some time goes by.
    store.run("UPDATE tasks SET created = '1999-01-01 09:00:00', given = '1999-01-01 09:00:00'")
    return names
  }
  await ask(DANA, 'insert-task-checklist', { ...sent, form_sent: 1 })
  const { task_id: id } = await found(sent.title_task)
  const edit = (person: string, fields: object) => ask(person, `edit-task-checklist/${id}`, fields)
  // Each step stands with those who must hear of it. The first does nothing, as the task has just
  // been added. The second sends the same form again under its `form_key`, with Tom instead of
  // Mara, so only Tom hears. Person 1 is Dana, who gets no news of what she takes herself, but
  // does when Ravi gives it to her.
  const steps: [step: () => unknown, ...told: string[]][] = [
    [() => {}, MARA],
    [() => ask(DANA, 'insert-task-checklist', { ...sent, assigned_to: 4, form_sent: 2 }), TOM],
    [() => edit(DANA, { date_deadline: '30-12-2099' })],
    [() => edit(DANA, { assigned_to: 1 })],
    [() => edit(DANA, { assigned_to: 6 }), MARA],
    [() => edit(RAVI, { assigned_to: 1 }), DANA],
    // Somebody has done it before its new owner looks.
    [() => edit(RAVI, { assigned_to: 6, tcl_status: 3 })],
  ]
  for (const [step, ...told] of steps) {
    await step()
    expect(heard()).toEqual(told)
  }
})

test('people are reminded of their tasks', async () => {
  const notice = store.one<{ id: number; record_id: number }>(
    `SELECT id, record_id FROM messages JOIN message_copies ON message_id = id AND user_id = 6 AND role = 'to'
     WHERE module = 204 AND type = 'notification'`,
  )!
  const { data } = await ask(MARA, `GetIncidentNotifications/${notice.record_id}?module=204`)
  expect(data.notifications).toMatchObject([{ id: notice.id }])
  expect((await ask(MARA, `GetNotificationDetail/${notice.id}`)).data.message).toMatch(/ is mandatory/)
  expect((await ask(ELIN, `GetIncidentNotifications/${notice.record_id}?module=204`)).refused).toBe(404)

  // Once it is done nobody needs that. Other news stay, such as what somebody wanted to be reminded of.
  const note = { note_type_jnt: 3, note_jnt: 'Ring the supplier', remind_me_date: '01-01-2020' }
  await ask(MARA, 'insertComms', { module_id: 204, id_jno_jnt: notice.record_id, ...note })
  const unread = async () =>
    (await ask(MARA, 'list-notification-alerts')).data.map((row: { unique_id: number }) => row.unique_id)
  const others = (await unread()).filter((id: number) => id !== notice.id)
  // A checklist may need a signature, which would stop the plain change of status below. The
  // notice is still there afterwards, so it goes because of the status and not with the checklist.
  store.run('UPDATE tasks SET checklist_id = NULL WHERE id = ?', [notice.record_id])
  expect(await unread()).toContain(notice.id)
  await ask(DANA, `updateTasksChecklistsStatus/${notice.record_id}`, { id: 3 })
  expect(await unread()).toEqual(others)
})

test('whatever is offered can be searched for', async () => {
  const { data: columns } = await ask(DANA, 'elasticSearchTaskConfig')
  const texts = { taskReference: 'TK-1', taskTitle: 'centre', taskDescription: 'list' }
  const counts: Record<string, number> = {}
  for (const { column: colName, fieldtype, operator, values } of columns as SearchColumn[]) {
    const [question] = (values ?? []) as { id: number; label: string }[]
    for (const operation of operator) {
      // Text columns have a word from `texts`, type 2 takes its first choice, or 6 where none is
      // offered, and type 7 has a value of its own. The others fall back to the date in 1990.
      const value = texts[colName as keyof typeof texts] ?? { 2: question?.id ?? 6, 7: '0:01' }[fieldtype]
      const operand = {
        ...blankOperand(),
        colName,
        fieldtype: Number(fieldtype),
        operation,
        value: value ?? '1990-01-01T00:00:00+01:00',
        value1: '2200-01-01T23:59:59+01:00',
        question,
        answer: '06:45',
      }
      const data = translate(builderQuery([{ operand, join: 'AND' }]), taskEngine)
      const { hits } = await ask(DANA, 'elasticSearchTask', { data })
      // A refused search has no `hits`, so reading `total` fails the test for any operator that
      // the service cannot answer.
      counts[`${colName} ${fieldtype} ${operation}`] = hits.total
    }
  }
  const all = (await list()).count
  for (const column of ['taskStatusId 2', 'taskAssignedToId 2', 'taskQuestions 6']) {
    expect(counts[`${column} ==`]).toBeGreaterThan(0)
    // What equals and what differs must add up to all tasks: if 20 of 50 match, `!=` has to find
    // the other 30, including those without a value.
    expect(counts[`${column} ==`] + counts[`${column} !=`]).toBe(all)
  }
  // The value is the start of 1990, earlier even than the 1999 that a test above gave the tasks.
  expect(counts['taskDateCreated 3 >=']).toBe(all)
  expect(counts['taskQuestions 5 ==']).toBeGreaterThan(0)
  expect(counts['taskQuestions 5 ==']).toBeLessThan(counts['taskQuestions 6 =='])
  expect(counts['taskTitle 1 contains']).toBeGreaterThan(0)
})
