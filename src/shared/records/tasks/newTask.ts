/*
 * Holds a new task about one incident while it is written, checks it and sends it. The choices
 * come from the configuration's lists; `written` is what can be put aside and brought back. `save`
 * gathers what is wrong, and only sends a task without faults.
 */
import { configuration } from '@/core/configuration'
import { shownDate } from '@/core/dates'
import type { Id } from '@/core/ids'
import { today } from '@/shared/time/calendar/days'
import type { Person } from '@/shared/directory/pickers/staffByLevel'
import { Entry } from '@/shared/forms/entries/entry'
import type { SavedForm } from '@/ui/SavingDialog.vue'
import { addTask } from './tasks'

interface Choice {
  id: Id
  label: string
}

interface Written {
  subject: string
  description: string
  group?: Choice
  status?: Choice
  person?: Person
  /** "2027-01-31" */
  deadline: string
}

/** A task about an incident, while somebody writes it. */
export class NewTask extends Entry<Written> implements SavedForm, Written {
  readonly title = 'Add task'
  readonly saveLabel = 'Add task'
  readonly ready = true
  /**
   * What the server said about the task that was added; empty until then.
   */
  success = ''
  subject = ''
  description = ''
  group?: Choice
  status?: Choice
  person?: Person
  deadline = today()
  readonly about: string

  constructor(
    private readonly incident: Id,
    /** Brings the tasks of the incident up to date. */
    private readonly refresh = () => {},
  ) {
    super()
    this.about = `task about incident ${incident}`
    this.status = this.statuses.find(({ label }) => label === 'Assigned') ?? this.statuses[0]
  }

  /**
   * Read from the configuration whenever it is asked for, and empty while that has no lists.
   */
  get groups(): Choice[] {
    return this.lists?.taskGroups ?? []
  }
  get statuses(): Choice[] {
    return this.lists?.taskStatuses ?? []
  }
  private get lists() {
    return configuration.get<{ taskGroups?: Choice[]; taskStatuses?: Choice[] }>('DropdownLists')
  }

  get written(): Written {
    const { subject, description, group, status, person, deadline } = this
    return { subject, description, group, status, person, deadline }
  }
  /**
   * A draft with the deadline "2027-01-31" that is brought back on 2 February gets that day
   * instead. With the year first, comparing the texts compares the days.
   */
  set written(written: Written) {
    Object.assign(this, written)
    // It may come back days later.
    if (this.deadline && this.deadline < today()) this.deadline = today()
  }

  protected override renew(): void {
    this.refresh()
  }

  async save(): Promise<boolean> {
    // A second press while the first is on its way does nothing, so the task isn't sent twice.
    if (this.busy) return false
    this.forgive()
    if (!this.subject.trim()) this.wrong.title_task = 'Say what is to be done.'
    if (!this.group) this.wrong.tcl_task_group = 'Choose a group.'
    if (!this.person) this.wrong.assigned_to = 'Choose who does it.'
    // An empty deadline is no fault: it is sent as today.
    if (this.deadline && this.deadline < today()) this.wrong.date_deadline = 'This day has passed.'
    // Stops only after all checks, so that everything missing is told at once.
    if (Object.keys(this.wrong).length) return false
    const task = {
      title_task: this.subject.trim(),
      description_task: this.description.trim(),
      tcl_task_group: this.group!.id,
      tcl_status: this.status?.id,
      assigned_to: this.person?.id_usr,
      date_deadline: shownDate(this.deadline || today()),
      incident_link: [this.incident],
    }
    const told = await this.submit((sent) => addTask(task, sent))
    if (told !== undefined) this.success = told
    // Only `undefined` means that it wasn't added; an empty message from the server still counts
    // as success.
    return told !== undefined
  }
}
