import { presentDay, readMoment, type Moment } from '@/core/dates'
import type { Tone } from '@/ui/tones'

/** How near the day is on which something has to be done. */
export function dueOf(date: Moment, now: Moment = presentDay()): { label: string; tone: Tone } {
  const day = readMoment(date)?.startOf('day')
  if (!day) return { label: '', tone: 'neutral' }
  const days = day.diff(readMoment(now)!.startOf('day'), 'day')
  if (days < 0) return { label: 'Overdue', tone: 'danger' }
  if (days === 0) return { label: 'Today', tone: 'warning' }
  return { label: days === 1 ? 'Tomorrow' : day.format(days < 7 ? 'dddd' : 'D MMM'), tone: 'neutral' }
}
