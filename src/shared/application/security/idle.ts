import { same } from '@/core/compare'
import type { UserRecord } from '@/core/configuration'
import { keys } from '@/core/keys'

const minutes: Record<number, number> = { 1: 5, 2: 10, 3: 20, 4: 30, 5: 60, 6: 120 }

/** How long a device may lie unused, in milliseconds; not a number where nobody set that. */
export function idlePeriod(user: UserRecord | undefined): number {
  const code = parseInt(String(user?.user_config?.idle_time_out_period), 10)
  return (minutes[code] ?? code) * 60_000
}

/** When the idle period ends; never where the organisation wants no lock. */
export function idleEnd(user: UserRecord | undefined): number {
  const touched = Number(keys.get('lastTouchTimeStamp'))
  const on = same(user?.user_config?.idle_time_out, 1) && idlePeriod(user) > 0
  return on && touched ? touched + idlePeriod(user) : Infinity
}
