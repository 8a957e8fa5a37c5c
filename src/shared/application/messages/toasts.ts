import { shallowReactive } from 'vue'
import { getUniqueId } from '@/core/ids'
import type { Tone } from '@/ui/tones'

/** A message that came while somebody was at work. */
export interface Toast {
  id: number
  title?: string
  text?: string
  tone: Tone
  /** What it is about; a tap on the toast opens it. */
  open?: () => void
  /** It stays until somebody closes it. */
  stays?: boolean
}

/** The toasts on the page now, the newest first; most go by themselves. */
export const toasts = shallowReactive<Toast[]>([])

/** More that pass by at the same time would cover a phone's page; what they tell is in the header's lists too. */
export const MOST = 3

export function showToast(toast: Omit<Toast, 'id'>): Toast {
  const shown = { id: getUniqueId(), ...toast }
  toasts.unshift(shown)
  toasts
    .filter(({ stays }) => !stays)
    .slice(MOST)
    .forEach(closeToast)
  return shown
}

export function closeToast({ id }: Toast): void {
  const place = toasts.findIndex((toast) => toast.id === id)
  if (place >= 0) toasts.splice(place, 1)
}
