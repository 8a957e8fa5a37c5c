import dayjs, { type Dayjs } from 'dayjs'
import { serverTime } from '@/core/dates'

type Span = [from: Dayjs, to: Dayjs]

const hours = { 3: 1, 4: 2, 5: 4, 6: 8, 7: 16, 8: 24, 9: 24, 10: 48 }

/** The organisation's periods by their keys, as they lie at a moment. Any other means any time. */
const periods: Record<string, (now: Dayjs) => Span> = {
  2: (now) => [now, now],
  ...Object.fromEntries(
    Object.entries(hours).map(([key, count]) => [
      key,
      (now: Dayjs): Span => [now.subtract(count, 'hour'), now],
    ]),
  ),
  11: (now) => [now.subtract(1, 'day'), now.subtract(1, 'day')],
  12: (now) => [now.subtract(7, 'day'), now],
  13: (now) => [now.subtract(30, 'day'), now],
  14: (now) => [now.startOf('month'), now.endOf('month')],
  15: (now) => [now.subtract(1, 'month').startOf('month'), now.subtract(1, 'month').endOf('month')],
  16: (now) => [now.startOf('year'), now],
}

/** Whether a period is one of some hours, for which lists that take whole days show too much. */
export const isOfHours = (period: unknown) => Object.hasOwn(hours, String(period))

/** The first and the last day of a period by the server's clock, such as "2027-01-31". */
export const daysOf = (period: string, now?: Date): string[] | undefined =>
  periods[period]?.(dayjs(serverTime(now))).map((day) => day.format('YYYY-MM-DD'))
