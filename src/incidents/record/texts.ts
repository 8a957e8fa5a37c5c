import { friendlyTime, readMoment } from '@/core/dates'
import { label, labelGroup } from '@/core/labels'
import type { IncidentDetails } from '@/shared/registers/incidents/details'
import type { Wording } from '@/shared/registers/incidents/told/wording'

/** When it happened: "Yesterday 16:42 to 17:10", or a whole second time where it ended on another day. */
export function periodOf({ date, finish_date }: IncidentDetails): string {
  const [began, ended] = [readMoment(date), readMoment(finish_date)]
  if (!began) return ''
  if (!ended || ended.isSame(began)) return momentText(date)
  return `${momentText(date)} to ${ended.isSame(began, 'day') ? ended.format('HH:mm') : momentText(finish_date)}`
}

/** Old incidents need their time of day too. */
function momentText(value: Parameters<typeof friendlyTime>[0]): string {
  const text = friendlyTime(value)
  return !text || /\d:\d/.test(text) ? text : `${text}, ${readMoment(value)!.format('HH:mm')}`
}

/** How the page tells an incident. */
export const words: Wording = { label, labelGroup, when: momentText }
