import { statusOf } from '../../../src/shared/time/timeOff/statuses'
import { timeOffBetween, type StoredTimeOff } from '../../data/timeOff'
import type { Store } from '../../store'

/** When people are away as far as the rota is concerned: on approved holidays, and with every absence. */
export const daysOff = (
  store: Store,
  staff: readonly number[],
  first: string,
  last: string,
): StoredTimeOff[] =>
  timeOffBetween(store, staff, first, last).filter(
    ({ kind, status }) => kind === 'absence' || statusOf(kind, status).name === 'Approved',
  )
