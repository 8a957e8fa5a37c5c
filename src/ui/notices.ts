import { shallowReactive } from 'vue'
import { failureText } from '@/core/failure'

export interface Notice {
  id: symbol
  text: string
  kind: 'success' | 'failure' | 'info'
}

/** The short messages that stand on the page now; they go by themselves. */
export const notices = shallowReactive<Notice[]>([])

export function tell(text: string, kind: Notice['kind'] = 'info'): void {
  if (kind === 'failure') endGoodNews()
  // Several requests often fail for one reason.
  if (!notices.some((notice) => notice.text === text)) notices.push({ id: Symbol(), text, kind })
}

/** What went well before would seem to be said of the attempt that follows. */
export function endGoodNews(): void {
  const others = notices.filter((notice) => notice.kind !== 'success')
  if (others.length < notices.length) notices.splice(0, notices.length, ...others)
}

export function tellFailure(failure: unknown): void {
  if (failure instanceof DOMException && failure.name === 'AbortError') return
  tell(failureText(failure), 'failure')
}
