/*
 * Tells the general record form how to show, check, load and save a task. The functions of one
 * form share what `taskForm` keeps for them: whether an incident is required, whether the task is
 * new, and whether it asks something. `prepare` and `load` set these, and `sections` and
 * `completes` read them when called, so the fields have to be asked for again after loading. Days
 * are kept as "2027-01-31" inside and turned into the server's form by `record` on the way out.
 */
import { constanObject } from '@/core/addresses'
import { isOn, listOf, same } from '@/core/compare'
import { configuration } from '@/core/configuration'
import { readDay, shownDate } from '@/core/dates'
import type { Id } from '@/core/ids'
import { webRequestObject } from '@/core/requests'
import { CommsAndTaskWebRequestType as types } from '@/core/requestTypes'
import { withUnchanged } from '@/shared/forms/entries/difference'
import type { Choice } from '@/shared/forms/recordForm/fields'
import type { RecordKind } from '@/shared/forms/recordForm/recordForm'
import { today } from '@/shared/time/calendar/days'
import { asksSomething, type IncidentReference } from '@/shared/records/checklist/checklist'
import { loadTask, NO_DAY } from './detail'
import { addTask, changeTask, isArchive, isCompletion } from './tasks'

export interface TaskFields {
  title_task: string
  description_task: string
  tcl_task_group: Id
  tcl_status: Id
  assigned_to: Id
  /** "2027-01-31", or nothing. */
  date_deadline: string
  incident_link: IncidentReference[]
}

interface Lists {
  taskGroups?: Choice[]
  taskStatuses?: Choice[]
}
/**
 * Asked for at each use, so lists that come later are still found; without any it is an empty
 * object.
 */
const lists = () => configuration.get<Lists>('DropdownLists') ?? {}

/**
 * Prefers the status labelled "Assigned", then the first in the list, and gives an empty text if
 * there is none.
 */
const firstStatus = () => {
  const { taskStatuses = [] } = lists()
  return (taskStatuses.find(({ label }) => label === 'Assigned') ?? taskStatuses[0])?.id ?? ''
}

/** As the server takes it. */
const record = ({ incident_link, date_deadline, ...task }: TaskFields, withoutDay: string) => ({
  ...task,
  title_task: task.title_task.trim(),
  description_task: task.description_task.trim(),
  date_deadline: shownDate(date_deadline) || withoutDay,
  incident_link: incident_link.map(({ inc_id }) => inc_id),
})

interface TaskKind extends RecordKind<TaskFields> {
  /** Whether somebody completes a task that asks something, which its page does. */
  completes: (entered: TaskFields) => boolean
}

/** The form of a task; a new one may begin with the incident that it is about. */
export function taskForm(about?: IncidentReference): TaskKind {
  // These hold for a new task until `load` says otherwise.
  let wantsIncident = false
  let isNew = true
  let asks = false
  // True only if the task asks something and the chosen status is one of completion. For a new
  // task `asks` stays false, so this is never true.
  const completes = ({ tcl_status }: TaskFields) =>
    asks && !!lists().taskStatuses?.some((one) => isCompletion(one) && same(one.id, tcl_status))
  // The form gets this very object, so the message that `insert` writes into it later is seen
  // there too.
  const saved = { added: '', changed: '' }
  return {
    role: 'taskCheckLists',
    name: 'task',
    place: about && `incident ${about.inc_id}`,
    titles: { add: 'Add New', edit: 'Edit Task' },
    saved,
    completes,
    async prepare() {
      const { data } = await webRequestObject.postRequest<{ data: Id }>(
        'GET',
        constanObject.getMandatoryDetails,
        null,
        types.getMandatoryDetails,
      )
      // Whether a task must have an incident is a setting of the server, so it has to be known
      // before the fields are shown.
      wantsIncident = isOn(data)
    },
    // A function, so that a form which begins anew gets its own object and list of incidents.
    blank: () => ({
      title_task: '',
      description_task: '',
      tcl_task_group: '',
      tcl_status: firstStatus(),
      assigned_to: '',
      date_deadline: '',
      incident_link: about ? [about] : [],
    }),
    sections: () => [
      {
        fields: [
          { name: 'title_task', label: 'Title', required: true, wide: true },
          {
            name: 'tcl_task_group',
            label: 'Group',
            as: 'choice',
            options: lists().taskGroups ?? [],
            required: true,
          },
          { name: 'assigned_to', label: 'Assigned to', as: 'staff', required: true },
          {
            name: 'date_deadline',
            label: isNew ? 'Deadline (today if empty)' : 'Deadline',
            as: 'date',
            // Worked out when asked, so a form left open past midnight offers no day that has
            // gone.
            days: () => ({ min: today() }),
          },
          {
            name: 'tcl_status',
            label: 'Status',
            as: 'choice',
            options: (lists().taskStatuses ?? []).filter((status) => !isNew || !isArchive(status)),
            required: true,
          },
          { name: 'description_task', label: 'Description', as: 'lines' },
          {
            name: 'incident_link',
            label: 'Linked incidents',
            as: 'incidents',
            required: wantsIncident,
            wide: true,
          },
        ],
      },
    ],
    // Looks at the day again, beside the picker's limit. An empty day passes, and `undefined`
    // stands for no fault.
    check: ({ date_deadline }) => ({
      date_deadline: date_deadline && date_deadline < today() ? 'This day has passed.' : undefined,
    }),
    async load(id, signal) {
      const detail = await loadTask(id, signal)
      const { title, task_details, overview } = detail
      // A task that exists needs no incident, may be archived, and its empty deadline no longer
      // means today.
      wantsIncident = isNew = false
      // A task that is completed or archived already has nothing left to ask, so its status can be
      // chosen freely.
      asks = asksSomething(detail) && !['Completed', 'Archived'].includes(overview.status)
      const fields = {
        title_task: title,
        description_task: task_details,
        tcl_task_group: overview.group_id,
        tcl_status: overview.status_id,
        assigned_to: overview.assigned_to_id,
        date_deadline: readDay(overview.date_required) ?? '',
        incident_link: listOf(overview.linked_incidents),
      }
      return { fields }
    },
    async insert(entered, sent) {
      // A new task without a day is due today.
      saved.added = await addTask(record(entered, shownDate(today())), sent)
      // The server gives new tasks no number here.
      return 'added'
    },
    update(id, entered, sent, before) {
      // Completing such a task is left to its page, so the status stays as it was while the other
      // changes are saved. If it was "Assigned" and somebody chose a completing status and a new
      // title, only the title changes.
      const tcl_status = completes(entered) ? before.tcl_status : entered.tcl_status
      const task = record({ ...entered, tcl_status }, NO_DAY)
      return changeTask(id, withUnchanged(task, record(before, NO_DAY)), sent)
    },
  }
}
