import { constanObject } from '@/core/addresses'
import { isOn, same } from '@/core/compare'
import { failureText } from '@/core/failure'
import type { Id } from '@/core/ids'
import { mayBeDone, webRequestObject } from '@/core/requests'
import { WebRequestType, type RequestType } from '@/core/requestTypes'
import { Screen } from '@/core/screen'
import { getNotificationCount } from '@/shared/application/feeds/counts'
import { familyFilters } from '@/shared/search/filters/families'
import { loadPage, noneFound, PagedRows } from '@/shared/records/pages'
import { tell } from '@/ui/notices'
import { folderOf, type FolderName } from './folders'
import type { MessagePlace, MessageType } from './message'
import { OpenMessage } from './openMessage'

/** A message as its folder lists it. */
export interface MessageRow {
  message_id: Id
  message_type: MessageType
  message_subject: string
  message_from: string
  message_from_id: Id
  /** Names, of a message that the reader wrote. */
  message_to?: string | null
  message_date: string
  /** How it begins. */
  message_preview?: string
  message_starred: Id
  message_read?: Id
  is_confirm_mandatory?: Id
  /** How many files it has. */
  attachments?: Id
}

interface Asked {
  folder: FolderName
  /** Words are looked for in all folders. */
  words: string
  filter: object
}

/** The folders that the filter's kinds of message stand for. */
const filtered: Record<string, FolderName | undefined> = {
  1: 'alert',
  2: 'notification',
  3: 'inbox',
  4: 'comms',
}

/** What the list can be sorted by, beside the order in which messages came. */
export const sortings = [
  { name: 'sender', label: 'Sender', sorts: ['message_from', 'message_subject'] },
  { name: 'subject', label: 'Subject', sorts: ['message_subject'] },
]

/** A folder while somebody looks through it, with the message that they read. */
export class MessageList extends Screen {
  words = ''
  chosen: readonly MessageRow[] = []
  /** How far down the list somebody is, where it scrolls by itself. */
  scrolled = 0
  open?: OpenMessage
  readonly pages = new PagedRows<MessageRow, Asked>(({ folder, words, filter }, at, signal) => {
    const { url, parameters } = folderOf(folder)
    return loadPage<MessageRow>(words ? constanObject.GET_ALL_MESSAGE : url, at, {
      parameters: words ? { search: words } : { ...filter, ...parameters },
      requestType: WebRequestType.COMMS_AND_TASK,
      signal,
    }).catch(noneFound)
  }, 'message_id')
  readonly filters = familyFilters('alertNotificatin', () => this.applyFilter())

  private begun = false

  constructor(public folder: FolderName) {
    super()
  }

  /** Fetches the list when it is first shown, and what is new whenever somebody comes back to it. */
  async begin(): Promise<void> {
    void getNotificationCount()
    if (this.begun) return this.renew()
    this.begun = true
    await this.ask()
  }

  /** Whoever opened a message by its address has no list yet. */
  async renew(): Promise<void> {
    if (!this.begun) return
    const before = this.pages.value ?? []
    await this.pages.refresh()
    // Those of the page may all be gone.
    if (!this.pages.value?.length) await this.pages.previous()
    this.keepOpen(before)
  }

  /** A message that is read stays in its place, also among those that are unread, so that one can go on from there. */
  private keepOpen(before: MessageRow[]): void {
    const { open, pages } = this
    const place = before.findIndex((row) => same(row.message_id, open?.id))
    if (!open || place < 0 || !pages.value || this.holds(open.id)) return
    const later = before.slice(place + 1).map(({ message_id }) => message_id)
    const next = pages.value.findIndex(({ message_id }) => later.includes(message_id))
    const rows = [...pages.value]
    rows.splice(next < 0 ? rows.length : next, 0, before[place])
    pages.value = rows
  }

  get searching(): boolean {
    return this.words !== ''
  }

  async turnTo(folder: FolderName): Promise<void> {
    this.filters.reset()
    this.filters.applied = this.filters.draft
    await this.show(folder)
  }

  async search(words: string): Promise<void> {
    this.words = words.trim()
    await this.ask()
  }

  /** Shows the order in which messages came again, or the other way round what is sorted already. */
  async sortBy(sorting?: (typeof sortings)[number]): Promise<void> {
    if (sorting) return this.pages.sortBy(sorting)
    this.pages.sorting = undefined
    await this.pages.refresh()
  }

  /** Where a listed message is read. */
  placeOf({ message_type }: MessageRow): MessagePlace {
    const place = this.searching ? undefined : folderOf(this.folder).place
    return message_type === 'inmail' || place === 'trash' ? (place ?? 'inbox') : message_type
  }

  read(place: MessagePlace, id: Id): void {
    if (this.open?.place === place && same(this.open.id, id)) return
    this.close()
    this.open = new OpenMessage(place, id, (changes) => this.change(id, changes))
    void this.open.load()
  }

  /** Whoever goes on before a message is there hasn't read it. */
  close(): void {
    this.open?.record.stop()
    this.open = undefined
  }

  holds(id: Id): boolean {
    return !!this.pages.value?.some((row) => same(row.message_id, id))
  }

  /** The messages of the page around one; none for a message that isn't there. */
  around(id: Id): { previous?: MessageRow; next?: MessageRow } {
    const rows = this.pages.value ?? []
    const place = rows.findIndex((row) => same(row.message_id, id))
    return place < 0 ? {} : { previous: rows[place - 1], next: rows[place + 1] }
  }

  /** In-mail can be put into the trash, but nothing that still has to be confirmed; all that lies there can be restored. */
  readonly mayChoose = (row: MessageRow) =>
    this.placeOf(row) === 'trash' || (row.message_type === 'inmail' && !isOn(row.is_confirm_mandatory))

  /** Puts messages into the trash; answers whether that was done. */
  remove(ids: readonly Id[]): Promise<boolean> {
    const done = 'The conversation has been moved to the Trash.'
    const failed = 'The conversation cannot be moved to the Trash.'
    const unheard = 'The conversation may have been deleted.'
    const type = WebRequestType.DELETE_INMAIL_MESSAGE
    return this.move(ids, constanObject.MESSAGES_DELETE, type, [done, failed, unheard])
  }

  restore(ids: readonly Id[]): Promise<boolean> {
    const done = 'The conversation has been restored.'
    const failed = 'The conversation cannot be restored.'
    const unheard = 'The conversation may have been restored.'
    const type = WebRequestType.RESTORE_INMAIL_MESSAGE
    return this.move(ids, constanObject.RESTORE_DELETE, type, [done, failed, unheard])
  }

  private async move(
    ids: readonly Id[],
    url: string,
    requestType: RequestType,
    [done, failed, unheard]: [done: string, failed: string, unheard: string],
  ): Promise<boolean> {
    try {
      await webRequestObject.postRequestJSON('POST', url, { id: ids }, requestType, { progress: true })
    } catch (failure) {
      tell(`${mayBeDone(failure) ? unheard : failed} ${failureText(failure)}`, 'failure')
      void this.renew()
      return false
    }
    tell(done, 'success')
    this.chosen = []
    this.pages.remove((row) => ids.some((id) => same(id, row.message_id)))
    void getNotificationCount()
    // Those of the next page move up.
    void this.renew()
    return true
  }

  private change(id: Id, changes: Partial<MessageRow>): void {
    const { pages, folder, searching } = this
    const before = pages.value?.find((row) => same(row.message_id, id))
    if (!before) return
    pages.replace((row) => same(row.message_id, id), changes)
    const isDone = searching ? undefined : folderOf(folder).isDone
    // Those of the next page move up to this one: whoever goes on would never see them.
    if (pages.shown.next && isDone?.({ ...before, ...changes }) && !isDone(before))
      pages.shown.next = pages.at
  }

  private async applyFilter(): Promise<void> {
    const [type] = [this.filters.values.type].flat()
    await this.show(filtered[String(type)] ?? this.folder)
  }

  private async show(folder: FolderName): Promise<void> {
    this.folder = folder
    this.words = ''
    this.close()
    this.pages.sorting = undefined
    // Nobody opens or chooses what lies in the folder before, however long the answer takes.
    this.pages.value = undefined
    await this.ask()
  }

  private async ask(): Promise<void> {
    const { folder, words, filters } = this
    this.chosen = []
    this.scrolled = 0
    await this.pages.ask({ folder, words, filter: filters.values })
  }
}

let shownLast: MessageList | undefined

/**
 * The list of a folder for a screen that opens. A message that somebody picked from a list, and that has a screen for
 * itself, goes on with that list.
 */
export function listFor(folder: FolderName, message?: Id): MessageList {
  const isListed = message && shownLast?.folder === folder && shownLast.holds(message)
  // What was open there may have changed since, such as the place of whoever calls for help.
  if (isListed) shownLast!.close()
  return (shownLast = isListed ? shownLast! : new MessageList(folder))
}
