import { constanObject } from '@/core/addresses'
import { isOn } from '@/core/compare'
import type { Id } from '@/core/ids'
import { keys } from '@/core/keys'
import { PATIENCE } from '@/core/patience'
import { webRequestObject } from '@/core/requests'
import { WebRequestType } from '@/core/requestTypes'
import { Sent } from '@/shared/forms/entries/entry'
import { tell, tellFailure } from '@/ui/notices'

/** What people can bookmark, as the list in their profile names it. */
const kinds = {
  inmail: [constanObject.InBoxBookmarked, WebRequestType.INMAIL_BOOKMARKED],
  incident: [constanObject.IncidentBookmarked, WebRequestType.INCIDENT_BOOKMARKED],
  offender: [constanObject.OffenderBookmarked, WebRequestType.OFFENDER_BOOKMARKED],
  document: [constanObject.DocumentBookmarked, WebRequestType.DOCUMENT_BOOKMARKED],
  faq: [constanObject.FAQBookmarked, WebRequestType.DOCUMENT_BOOKMARKED],
  news: [constanObject.NewsBookmarked, WebRequestType.DOCUMENT_BOOKMARKED],
  video: [constanObject.VideosBookmarked, WebRequestType.DOCUMENT_BOOKMARKED],
  link: [constanObject.LinksBookmarked, WebRequestType.DOCUMENT_BOOKMARKED],
} as const

export type BookmarkKind = keyof typeof kinds
export const isBookmarkKind = (kind: string): kind is BookmarkKind => Object.hasOwn(kinds, kind)

interface BookmarkAnswer {
  data: {
    message_starred: number | string
    /** How many bookmarks the person has now. */
    bookmark_data: number | string
    value: string
  }
}

/** What the service is working on: a second press at once would undo the first. */
const underway = new Set<string>()

/**
 * Bookmarks something, or removes its bookmark. `show` hears of the new state at once, and of the old one again when
 * the service refuses.
 */
export async function toggleBookmark(
  kind: BookmarkKind,
  id: Id,
  bookmarked: boolean,
  show: (bookmarked: boolean) => void,
): Promise<void> {
  const [url, requestType] = kinds[kind]
  const name = `${kind} ${id}`
  if (underway.has(name)) return
  underway.add(name)
  show(!bookmarked)
  try {
    // The address alone would switch it back where another device did the same before.
    const fields = { id, message_starred: Number(!bookmarked), ...Sent.once() }
    // Without an answer it can be pressed again.
    const { data } = await webRequestObject.postRequest<BookmarkAnswer>('POST', url, fields, requestType, {
      timeOut: PATIENCE,
    })
    show(isOn(data.message_starred))
    keys.set('bookmarkOnVOD', data.bookmark_data)
    tell(data.value, 'success')
  } catch (failure) {
    show(bookmarked)
    tellFailure(failure)
  } finally {
    underway.delete(name)
  }
}
