import { same } from '@/core/compare'
import type { Id } from '@/core/ids'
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
  readonly levels = new Loaded(() => staffService.getStaffAccessLevels())
  written: Written

  constructor(private readonly dashboard: Dashboard) {
    super()
    this.about = `sharing of ${dashboard.key}`
    const { users = [], accessLevels = [] } = dashboard.item.value?.share ?? {}
    this.written = { title: dashboard.ownTitle, users: [...users], levels: [...accessLevels] }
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
    await Promise.all([this.levels.refresh(), super.show()])
  }

  async save(): Promise<boolean> {
    const { title, users, levels } = this.written
    // A level that is gone is shared with nobody.
    const known = levels.filter((id) => this.levels.value?.some(({ id_ulv }) => same(id_ulv, id)))
    const isSaved = await this.submit(async () => {
      if (this.needsTitle) await this.dashboard.rename(title)
      await this.dashboard.share(users.map(String), known.map(String))
      return true
    })
    return !!isSaved
  }
}
