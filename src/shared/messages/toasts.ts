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
}

/** The toasts on the page now; each goes by itself. */
export const toasts = shallowReactive<Toast[]>([])

export function showToast(toast: Omit<Toast, 'id'>): void {
  toasts.push({ id: getUniqueId(), ...toast })
}

export function closeToast({ id }: Toast): void {
  const place = toasts.findIndex((toast) => toast.id === id)
  if (place >= 0) toasts.splice(place, 1)
}
