import { constanObject } from '@/core/addresses'
import { same } from '@/core/compare'
import { isLocated, locate } from '@/core/device/location'
import type { Id } from '@/core/ids'
import { keys } from '@/core/keys'
import { Loaded } from '@/core/loaded'
import { modules } from '@/core/modules'
import { inTime } from '@/core/patience'
import { webRequestObject } from '@/core/requests'
import { WebRequestType } from '@/core/requestTypes'
import { Screen } from '@/core/screen'
import { toggleBookmark } from '@/shared/records/bookmarks/bookmarks'
import type { RecordNotes } from '@/shared/records/notes/recordNotes'
import { PagedRows } from '@/shared/records/pages'
import { familyFilters } from '@/shared/search/filters/families'
import type { SavedFilters } from '@/shared/search/filters/filters'
import { bring } from '@/ui/bring'
import { confirm } from '@/ui/dialogs'
import { tell, tellFailure } from '@/ui/notices'
import { IncidentLooks } from './incidentLooks'
import { urgentItems, urgentTabs, wallPage, type WallItem } from './items'
import { noteReload, Renewals } from './reloaded'

/** In key-value storage. */
const SEEN = 'seenOnWall'

/** What goes on in the organisation: what is urgent by kind, and beside it everything that fits a filter. */
export class ActivityWall extends Screen {
  tab = 'all'
  /** The note that is being written about an item. */
  notes?: RecordNotes
  readonly tabs = new Loaded(urgentTabs)
  readonly renewals = new Renewals()
  readonly urgentLooks = new IncidentLooks(50)
  readonly looks = new IncidentLooks(200)
  readonly urgent = new Loaded((signal) => this.loadUrgent(signal))
  readonly pages = new PagedRows<WallItem, { search: Record<string, unknown> } | undefined>(
    async (search, at, signal) => {
      if (search?.search.by_radius && !isLocated() && !(await locate()))
        throw new Error('This device doesn’t say where it is, so nothing around it can be found.')
      const page = await wallPage(search, at, signal)
      void this.looks.follow(page.rows)
      return page
    },
    'unique_id',
  )
  /** The wall begins with everything; the person's own places are chosen once they open the filter. */
  readonly filters = familyFilters('activitywall', () => this.search(), { placesOffered: true })
  /** The latest item that somebody has looked at; what came since stands out. */
  private seen = Number(keys.get(SEEN)) || Infinity
  /** What the service said to be the latest of the tab. */
  private last?: Id

  async open(saved?: SavedFilters): Promise<void> {
    const filtered = this.filters.start(saved)
    void this.urgent.refresh()
    void this.tabs.refresh()
    if (saved) await filtered
    await this.pages.ask(saved && { search: this.filters.values })
  }

  isNew({ unique_id }: WallItem): boolean {
    return Number(unique_id) > this.seen
  }

  /** Somebody has seen what is there: they pressed something, or leave. */
  look(): void {
    const shown = [...(this.urgent.value ?? []), ...(this.pages.value ?? [])]
    if (!shown.length) return
    const ids = shown.map(({ unique_id }) => Number(unique_id))
    this.seen = Math.max(Number(keys.get(SEEN)), ...ids)
    keys.set(SEEN, this.seen)
  }

  async turnTo(tab: string): Promise<void> {
    this.tab = tab
    this.urgent.value = undefined
    await this.renewUrgent()
  }

  /** Brings what is new, unseen by whoever reads; further pages stay as they are. */
  async renew(): Promise<void> {
    const isFirst = !this.pages.shown.previous
    // Their numbers change with the items.
    if (this.tabs.state === 'failed') void this.tabs.refresh()
    const renewed = await inTime(Promise.all([this.urgent.renew(), !isFirst || this.pages.renew()]))
    this.renewals.hear(renewed?.every(Boolean))
  }

  /** Begins again at the first page, with the same filter. */
  async reload(): Promise<void> {
    void this.tabs.refresh()
    await Promise.all([this.renewUrgent(), this.pages.goTo(1)])
    if (this.pages.state !== 'there') return
    noteReload()
    this.renewals.hear(this.urgent.state === 'there')
  }

  async remove({ inmail_id, type, title }: WallItem): Promise<void> {
    if (type === 'alert' && !(await isSure(title))) return
    try {
      await webRequestObject.postRequest(
        'POST',
        constanObject.MESSAGES_DELETE,
        { id: [inmail_id] },
        WebRequestType.DELETE_INMAIL_MESSAGE,
        { progress: true },
      )
      tell('The conversation has been moved to the Trash.', 'success')
      const others = (item: WallItem) => !same(item.inmail_id, inmail_id)
      this.urgent.value = this.urgent.value?.filter(others)
      this.pages.value = this.pages.value?.filter(others)
    } catch (failure) {
      tellFailure(failure)
    }
    // Those behind it move up, also where only the answer got lost.
    this.last = undefined
    await Promise.all([this.tabs.renew(), this.urgent.renew(), this.pages.renew()])
  }

  async bookmark({ inmail_id, message_starred }: WallItem): Promise<void> {
    await toggleBookmark('inmail', inmail_id, !!Number(message_starred), (starred) => {
      for (const item of [...(this.urgent.value ?? []), ...(this.pages.value ?? [])]) {
        if (same(item.inmail_id, inmail_id)) item.message_starred = Number(starred)
      }
    })
  }

  async addNote({ id_nwsltr, title }: WallItem): Promise<void> {
    try {
      const { RecordNotes } = await bring(() => import('@/shared/records/notes/recordNotes'))
      this.notes = new RecordNotes({ module: modules.inMail, record: id_nwsltr }, { name: title })
      await this.notes.add()
    } catch (failure) {
      tellFailure(failure)
    }
  }

  private async search(): Promise<void> {
    await this.pages.ask({ search: this.filters.values })
  }

  private async renewUrgent(): Promise<void> {
    this.last = undefined
    await this.urgent.refresh()
  }

  private async loadUrgent(signal: AbortSignal): Promise<WallItem[]> {
    const { data, last_id, update } = await urgentItems(this.tab, this.last, signal)
    signal.throwIfAborted()
    const isSeen = this.last !== undefined && !update
    if (this.last !== undefined && update) void this.tabs.renew()
    this.last = last_id
    const items = isSeen ? this.urgent.value! : (data ?? [])
    void this.urgentLooks.follow(items)
    return items
  }
}

const isSure = (alert: string) =>
  confirm({
    title: 'Delete this alert?',
    text: `“${alert}” will be moved to the Trash.`,
    ...{ yes: 'Delete', no: 'Cancel', danger: true },
  })
