import { readMoment, type Moment } from '../src/core/dates'

/** A moment as the database keeps it, by the clocks of the organisation's venues: "2026-12-01 16:42:00". */
export const sentTime = (value: Moment) => readMoment(value)?.format('YYYY-MM-DD HH:mm:ss') ?? ''
