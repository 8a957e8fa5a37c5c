import { readMoment } from '@/core/dates'
import { addMonths, isDay, today } from '@/shared/time/calendar/days'

/** The days of which incidents are compared, by the server's clock: "2027-01-31". */
export interface Period {
  from: string
  to: string
  /** One day, of which an endpoint of its own tells. */
  daily?: boolean
}

/** Whole days, as lists of incidents are filtered by them too. */
export const lastMonths = (): Period => ({ from: addMonths(today(), -6), to: today() })

/** The day that a text names; nothing for any other text. */
export const dayOf = (text: unknown) =>
  typeof text === 'string' && /^(19|20)/.test(text) && isDay(text) ? text : undefined

/** The period as the services take it, from its first second to its last. */
export const limitsOf = ({ from, to }: Period) => ({
  dateFrom: readMoment(`${from} 00:00:00`)!.toISOString(),
  dateTo: readMoment(`${to} 23:59:59`)!.toISOString(),
})
