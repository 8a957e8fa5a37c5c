import { isOn, same } from '@/core/compare'
import type { Id } from '@/core/ids'
import { joinedList, listChange } from '@/core/listChanges'
import { Loaded } from '@/core/loaded'
import { staffService } from '@/shared/directory/staff'
import { Entry } from '@/shared/forms/entries/entry'
import type { SavedForm } from '@/ui/SavingDialog.vue'
import type { Dashboard } from './dashboard'

interface Written {
  title: string
  users: Id[]
  levels: Id[]
}

/** With whom a dashboard is shared. */
export class ShareForm extends Entry<Written> implements SavedForm {
  readonly title = 'Share dashboard'
  readonly success = 'The sharing is saved.'
  readonly about: string
  /** The access levels that may open dashboards, once it is known with whom this one is shared now. */
  readonly levels = new Loaded(async () => {
    const [levels] = await Promise.all([staffService.getStaffAccessLevels(), this.dashboard.item.renew()])
    return levels.filter(({ dashboards = true }) => isOn(dashboards))
  })
  written: Written

  constructor(private readonly dashboard: Dashboard) {
    super()
    this.about = `sharing of ${dashboard.key}`
    this.written = this.stored
  }

  private get stored(): Written {
    const { users = [], accessLevels = [] } = this.dashboard.item.value?.share ?? {}
    return { title: this.dashboard.ownTitle, users: [...users], levels: [...accessLevels] }
  }

  /** Others tell it from their own by its title. */
  get needsTitle(): boolean {
    return !this.dashboard.ownTitle
  }

  /** Without the levels it can't be seen with whom it is shared. */
  get ready(): boolean {
    return this.levels.state === 'there' && !!this.written.title.trim()
  }

  override async show(): Promise<void> {
    await this.levels.refresh()
    this.written = this.stored
    await this.open(true)
  }

  async save(): Promise<boolean> {
    const { title, users, levels } = this.written
    // A level that is gone is shared with nobody.
    const known = levels.filter((id) => this.levels.value?.some(({ id_ulv }) => same(id_ulv, id)))
    const before = this.known ?? this.stored
    const isSaved = await this.submit(async () => {
      if (this.needsTitle) await this.dashboard.rename(title)
      await this.dashboard.share((now) => ({
        users: joinedList(now.users, users.map(String), listChange(users, before.users)),
        accessLevels: joinedList(now.accessLevels, known.map(String), listChange(known, before.levels)),
      }))
      return true
    })
    return !!isSaved
  }
}
