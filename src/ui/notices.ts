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
  // Several requests often fail for one reason.
  if (!notices.some((notice) => notice.text === text)) notices.push({ id: Symbol(), text, kind })
}

export function tellFailure(failure: unknown): void {
  if (failure instanceof DOMException && failure.name === 'AbortError') return
  tell(failureText(failure), 'failure')
}
