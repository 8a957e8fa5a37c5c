import { same } from '@/core/compare'
import { shownByServer, shownTime, type Moment } from '@/core/dates'
import type { Cell } from './column'
import { unpacked } from './filters'

/** A value in words; nothing for what counts as none, a zero among them. */
export function words({ value }: Cell): string {
  if (!value) return ''
  return Array.isArray(value) ? value.join(', ') : unpacked(String(value)).label
}

export const time = ({ value }: Cell) => shownTime(value as Moment)

/** Files are read anywhere, so they have the times of the venues. */
export const filedTime = ({ value }: Cell) => shownByServer(value as Moment)

export const yesNo = ({ value }: Cell) => (value && !same(value, 0) ? 'Yes' : 'No')
