import { shallowReactive } from 'vue'
import { failureText } from '@/core/failure'
import { offlineText } from '@/core/labels'

export interface Notice {
  id: symbol
  text: string
  kind: 'success' | 'failure' | 'info'
}

/** The short messages that stand on the page now; they go by themselves. */
export const notices = shallowReactive<Notice[]>([])

export function tell(text: string, kind: Notice['kind'] = 'info'): void {
  if (kind === 'failure') endGoodNews()
  if (kind === 'success') endOfflineNews()
  // Several requests often fail for one reason.
  if (!notices.some((notice) => notice.text === text)) notices.push({ id: Symbol(), text, kind })
}

/** What went well before would seem to be said of the attempt that follows. */
export const endGoodNews = () => end(({ kind }) => kind === 'success')

/** That there was no connection is no news once something worked. */
export const endOfflineNews = () => end(({ text }) => text === offlineText())

function end(isOver: (notice: Notice) => boolean): void {
  const others = notices.filter((notice) => !isOver(notice))
  if (others.length < notices.length) notices.splice(0, notices.length, ...others)
}

export function tellFailure(failure: unknown): void {
  if (failure instanceof DOMException && failure.name === 'AbortError') return
  tell(failureText(failure), 'failure')
}
