import { presentDay, readMoment, shownDate, shownTime, type Moment } from '@/core/dates'

/** "17-05-2024 09:30" as "Today 09:30" or "Yesterday 09:30"; other days, and words in place of a time, stay as they are. */
export function recentTime(text = '', now: Moment = presentDay()): string {
  const [day, ...time] = (shownTime(text) || text).split(' ')
  const today = readMoment(now)!
  const names = { [shownDate(today)]: 'Today', [shownDate(today.subtract(1, 'day'))]: 'Yesterday' }
  return [names[day] ?? day, ...time].join(' ')
}
