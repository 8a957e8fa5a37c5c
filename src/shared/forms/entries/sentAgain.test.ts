import { beforeEach, expect, test } from 'vitest'
import { MailForm } from '@/messages/writing/mailForm'
import { staffUtilService } from '@/shared/directory/staff'
import { InjuryQuestionnaire } from '@/shared/questions/injuries/questionnaire'
import { RecordForm } from '@/shared/forms/recordForm/recordForm'
import { subjectOf } from '@/shared/records/notes/note'
import { NoteForm } from '@/shared/records/notes/noteForm'
import { taskForm } from '@/shared/records/tasks/taskForm'
import { IncidentReport } from '@/shared/registers/incidents/incidentReport'
import { ratingsOf } from '@/shared/registers/incidents/rating'
import { StatusReason } from '@/shared/registers/incidents/statusReason'
import { TitleForm } from '@/shared/registers/titles/titleForm'
import { builderQuery } from '@/shared/search/query/builderQuery'
import { FilterTitle } from '@/shared/search/query/filterTitle'
import { incidentSearch } from '@/shared/search/query/kinds'
import { service, signIn } from '../../../../tests/support/service'

beforeEach(() => signIn())

const incident = () =>
  service.store.one<{ id: number }>(
    'SELECT max(id) AS id FROM incidents WHERE org_id = 655 AND category_id = 1 AND status = 1',
  )!.id

type Save = () => Promise<unknown>

/** Each begins a form and answers how it is saved; then the path that it takes, and where the service keeps it. */
test.each<[string, begin: (text: string) => Promise<Save>, path: string, stored: string]>([
  [
    'a note',
    async (text) => {
      const form = new NoteForm(subjectOf('incidentReport', incident()))
      await form.show()
      form.content.text = text
      return () => form.save()
    },
    'insertComms',
    'comms_notes WHERE text',
  ],
  [
    'a task',
    async (title_task) => {
      const form = new RecordForm(taskForm({ inc_id: incident(), reference: '' }))
      await form.show()
      Object.assign(form.fields, { title_task, tcl_task_group: 1, assigned_to: 3 })
      return () => form.save()
    },
    'insert-task-checklist',
    'tasks WHERE title',
  ],
  [
    'the reason of a status',
    async (text) => {
      const [status] = ratingsOf(await IncidentReport.getIncidentReportDetail(incident()))
      const form = new StatusReason(status, 3)
      await form.show()
      form.text = text
      return () => form.save()
    },
    'insertComms',
    'comms_notes WHERE text',
  ],
  [
    'how somebody was hurt',
    async (text) => {
      const form = new InjuryQuestionnaire({ person: -1, incident: 1_800_000_000_009 })
      await form.show()
      form.answers.whoadministered = text
      form.page = form.questions.length
      return () => form.next()
    },
    'addinjury',
    'report_injuries WHERE answers',
  ],
  [
    'the title of a search',
    async (title) => {
      const form = new FilterTitle(incidentSearch, undefined, builderQuery())
      await form.show()
      form.title = title
      return () => form.save()
    },
    'saveFilter',
    'saved_filters WHERE name',
  ],
  [
    'a message',
    async (emailSubject) => {
      const form = new MailForm((markup) => markup)
      await form.show()
      Object.assign(form.composeMail, { emailSubject, ToStaffIds: await staffUtilService.getStaffsById([2]) })
      return () => form.sendMail()
    },
    'SendMail',
    'messages WHERE subject',
  ],
  [
    'a title to look for in the web',
    async (searchTerm) => {
      const form = new TitleForm({ incident: incident(), renew: () => {} })
      await form.show()
      Object.assign(form.written, { searchTerm, type: 16 })
      return () => form.save()
    },
    'monitoring/create',
    'monitored_titles JOIN incident_titles ON title_id = id WHERE term',
  ],
])('%s whose answer got lost is sent again and there once', async (name, begin, path, stored) => {
  const text = `Again: ${name}`
  const save = await begin(text)
  service.loseNextAnswer(path)
  expect(await save()).toBeFalsy()
  expect(await save()).toBeTruthy()
  expect(service.store.count(`${stored} LIKE ?`, [`%${text}%`])).toBe(1)
})
