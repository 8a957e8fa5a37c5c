import { constanObject } from '@/core/addresses'
import { readMoment } from '@/core/dates'
import type { Id } from '@/core/ids'
import { modules } from '@/core/modules'
import { WebRequestType } from '@/core/requestTypes'
import { inTime } from '@/core/patience'
import { Screen } from '@/core/screen'
import { loadPage, PagedRows, type PageQuery } from '@/shared/records/pages'
import { ListFilters, type FilterSection, type SavedFilters } from '@/shared/search/filters/filters'
import type { Column } from '@/ui/columns'
import { noteReload, Renewals } from './reloaded'

/** Something that the person did. */
interface Activity {
  ref: string | null
  item_id: Id
  module_id: Id
  module_name: string
  text: string
  time: string
}

export interface ActivityRow extends Activity {
  key: string
  /** Its time as a number, by which it sorts. */
  moment?: number
}

const sections: FilterSection[] = [
  {
    fields: [
      {
        name: 'moduleSelect',
        label: 'Module',
        options: [
          { id: modules.incidentReport, label: 'Incident' },
          { id: modules.venuesManager, label: 'Venues' },
          { id: modules.staff, label: 'Staff' },
          { id: modules.alertNotification, label: 'Notification' },
        ],
      },
    ],
  },
  { title: 'Location', levels: ['country', 'region', 'zone', 'venue'] },
]

/** The service wants what was chosen as records, by these names and with these fields. */
const recordsOf = {
  moduleSelect: ['moduleSelect', 'Id'],
  country: ['countrySelect', 'id_cnt'],
  region: ['selectedregion', 'id_rgs'],
  zone: ['selectedzone', 'pk_zone'],
  venue: ['selectedvanue', 'id'],
} as const

export const columns: Column<ActivityRow>[] = [
  { name: 'text', label: 'Activity', sorts: ['text'] },
  { name: 'time', label: 'Time', sorts: ['moment'] },
  { name: 'module_name', label: 'Module', sorts: ['module_name'] },
  { name: 'ref', label: 'Reference', sorts: ['ref'] },
  { name: 'item_id', label: 'Item', sorts: ['item_id'], optional: true },
]

/** Its further pages stand below the first. */
class GrowingRows extends PagedRows<ActivityRow, object | undefined> {
  /** Rows are there to be read while more come. */
  get continuing(): boolean {
    return !isFirst(this.at)
  }
}

/** What the person did lately, in one list that grows as they read on. */
export class OwnActivity extends Screen {
  readonly filters = new ListFilters(sections, () => this.search(), { placesOffered: true })
  readonly list = new GrowingRows(async (parameters = {}, at, signal) => {
    const page = await loadPage<Activity>(constanObject.MyAcitivityWallPanel, at, {
      parameters,
      requestType: WebRequestType.MY_ACTIVITY_WALL_PANEL,
      signal,
    })
    const before = isFirst(at) ? [] : this.read
    const known = new Set(before.map(({ key }) => key))
    // What the person did since the first page came has moved others to this one.
    this.read = [...before, ...page.rows.map(rowOf).filter(({ key }) => !known.has(key))]
    return { ...page, rows: this.read }
  })
  readonly renewals = new Renewals()
  /** In the order of the service. */
  private read: ActivityRow[] = []

  async open(saved?: SavedFilters): Promise<void> {
    const filtered = this.filters.start(saved)
    if (saved) await filtered
    await this.search()
  }

  /** Whoever read on keeps what is there. */
  async renew(): Promise<void> {
    if (!this.list.continuing) this.renewals.hear(await inTime(this.list.renew()))
  }

  async more(): Promise<void> {
    if (this.list.state === 'there') await this.list.next()
  }

  async reload(): Promise<void> {
    await this.list.goTo(1)
    if (this.list.state !== 'there') return
    noteReload()
    this.renewals.hear(true)
  }

  private async search(): Promise<void> {
    const chosen = Object.entries(recordsOf).flatMap(([name, [sent, id]]) => {
      const ids = [this.filters.values[name] || []].flat()
      return ids.length ? [[sent, ids.map((one) => ({ [id]: one }))]] : []
    })
    await this.list.ask(chosen.length ? { search: Object.fromEntries(chosen) } : undefined)
  }
}

const isFirst = ({ page = 1 }: PageQuery) => Number(page) === 1

const rowOf = (activity: Activity): ActivityRow => ({
  ...activity,
  key: [activity.module_id, activity.item_id, activity.time, activity.text].join(' '),
  moment: readMoment(activity.time)?.valueOf(),
})
