import { configuration } from '@/core/configuration'
import { shownDate } from '@/core/dates'
import { getUniqueId, type Id } from '@/core/ids'
import { today } from '@/shared/time/calendar/days'
import type { Person } from '@/shared/directory/pickers/staffByLevel'
import { Form } from '@/shared/forms/form'
import type { SavedForm } from '@/ui/SavingDialog.vue'
import { addTask } from './tasks'

interface Choice {
  id: Id
  label: string
}

/** A task about an incident, while somebody writes it. */
export class NewTask extends Form implements SavedForm {
  readonly title = 'Add task'
  readonly saveLabel = 'Add task'
  readonly ready = true
  success = ''
  name = ''
  description = ''
  group?: Choice
  status?: Choice
  person?: Person
  /** "2027-01-31" */
  deadline = today()
  /** However often it is sent, it becomes one task. */
  private readonly key = String(getUniqueId())

  constructor(private readonly incident: Id) {
    super()
    this.status = this.statuses.find(({ label }) => label === 'Assigned') ?? this.statuses[0]
  }

  get about(): string {
    return `task about incident ${this.incident}`
  }

  get groups(): Choice[] {
    return this.lists?.taskGroups ?? []
  }
  get statuses(): Choice[] {
    return this.lists?.taskStatuses ?? []
  }
  private get lists() {
    return configuration.get<{ taskGroups?: Choice[]; taskStatuses?: Choice[] }>('DropdownLists')
  }

  get changed(): boolean {
    return !!(this.name || this.description || this.group || this.person)
  }

  async save(): Promise<boolean> {
    if (this.busy) return false
    this.forgive()
    if (!this.name.trim()) this.wrong.title_task = 'Say what is to be done.'
    if (!this.group) this.wrong.tcl_task_group = 'Choose a group.'
    if (!this.person) this.wrong.assigned_to = 'Choose who does it.'
    if (this.deadline && this.deadline < today()) this.wrong.date_deadline = 'This day has passed.'
    if (Object.keys(this.wrong).length) return false
    const refused = await this.send(async () => {
      this.success = await addTask({
        title_task: this.name.trim(),
        description_task: this.description.trim(),
        tcl_task_group: this.group!.id,
        tcl_status: this.status?.id,
        assigned_to: this.person?.id_usr,
        date_deadline: shownDate(this.deadline || today()),
        incident_link: [this.incident],
        form_key: this.key,
      })
    })
    return !refused
  }
}
