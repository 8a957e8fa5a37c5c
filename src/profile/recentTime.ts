import { shownDate, type Moment } from '@/core/dates'

const DAY = 86_400_000

/** "17-05-2024 09:30" as "Today 09:30" or "Yesterday 09:30"; other days, and words in place of a time, stay as they are. */
export function recentTime(text = '', now: Moment = new Date()): string {
  const [day, ...time] = text.split(' ')
  const names = { [shownDate(now)]: 'Today', [shownDate(Number(now) - DAY)]: 'Yesterday' }
  return [names[day] ?? day, ...time].join(' ')
}
