import type { TimetableDay } from './answers'

const times = ['startH', 'startM', 'endH', 'endM', 'how'] as const

/** The days of a weekly timetable of which somebody said something; devices send the others too. */
export const filledDays = (answer: unknown): Partial<TimetableDay>[] =>
  Array.isArray(answer) ? answer.filter((day) => times.some((time) => day?.[time])) : []

/** When something happens on a day: "16:30 - 18:00", or what is known of that. */
export function hoursOf({ startH, startM, endH, endM }: Partial<TimetableDay>): string {
  const [start, end] = [
    [startH, startM],
    [endH, endM],
  ].map(([hour, minute]) => (hour ? `${hour}:${minute || '00'}` : ''))
  if (start && end) return `${start} - ${end}`
  return start ? `From ${start}` : end && `Until ${end}`
}
