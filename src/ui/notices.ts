import { shallowReactive } from 'vue'
import { failureText } from '@/core/failure'
import { offlineText } from '@/core/labels'
import type { Tone } from './tones'

/** A short message that lies over the page and goes by itself. */
export interface Notice {
  id: symbol
  /** What became of something that somebody did, or news from outside. */
  kind: 'success' | 'failure' | 'info' | 'news'
  title?: string
  text: string
  /** Of news; the others have that of their kind. */
  tone?: Tone
  /** What it is about; a tap opens it. */
  open?: () => void
  /** The header says the same in a bar, so it is only shown while something covers that. */
  barred?: () => boolean
  /** It stays until somebody closes it. */
  stays?: boolean
  /** Something else must not be covered now. */
  waits?: () => boolean
}

/** Of what somebody saves over a slow network. */
export const UNHEARD = 'No answer yet; it may have arrived.'

/** What stands over the page now: news first, the newest in front, and below them what the application has to say. */
export const notices = shallowReactive<Notice[]>([])

export function tell(text: string, kind: Exclude<Notice['kind'], 'news'> = 'info', open?: () => void): void {
  if (kind === 'failure') endGoodNews()
  if (kind === 'success') endOfflineNews()
  // Several requests often fail for one reason.
  if (!notices.some((notice) => notice.text === text)) notices.push({ id: Symbol(), text, kind, open })
}

/** More that pass by at the same time would cover a phone's page; what they tell is in the header's lists too. */
export const MOST_NEWS = 3

export function announce({ text = '', ...news }: Partial<Notice>): Notice {
  const shown: Notice = { ...news, id: Symbol(), kind: 'news', text }
  notices.unshift(shown)
  notices
    .filter((notice) => notice.kind === 'news' && !notice.stays)
    // What comes later doesn't push aside what people must see.
    .sort((a, b) => Number(b.tone === 'danger') - Number(a.tone === 'danger'))
    .slice(MOST_NEWS)
    .forEach(closeNotice)
  return shown
}

export const closeNotice = ({ id }: Notice) => end((notice) => notice.id === id)

/** What went well before would seem to be said of the attempt that follows. */
export const endGoodNews = () => end(({ kind }) => kind === 'success')

/** That there was no connection is no news once something worked. */
export const endOfflineNews = () => end(({ text }) => text === offlineText())

/** Somebody has got an answer after all. */
export const endWaiting = () => end(({ text }) => text === UNHEARD)

function end(isOver: (notice: Notice) => boolean): void {
  const others = notices.filter((notice) => !isOver(notice))
  if (others.length < notices.length) notices.splice(0, notices.length, ...others)
}

export function tellFailure(failure: unknown): void {
  if (failure instanceof DOMException && failure.name === 'AbortError') return
  tell(failureText(failure), 'failure')
}
