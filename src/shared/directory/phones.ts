import { listOf } from '@/core/compare'
import { configuration } from '@/core/configuration'
import { label } from '@/core/labels'
import type { StaffRow } from './staff'

export interface PhoneNumber {
  label: string
  number: string
  /** What dials it; an extension is dialled within the house. */
  href?: string
}

/** The numbers of a colleague that the organisation lets people see, in the order in which to try them. */
export function phoneNumbersOf(row: StaffRow): PhoneNumber[] {
  const shown = listOf(configuration.get('userInfo')?.display_phone_numbers_staff).map(String)
  const numbers = [
    ['1', label('staff', 16, 'Work mobile'), row.work_mobile],
    ['2', label('staff', 2251, 'Personal mobile'), row.personal_mobile],
    ['3', 'Home number', row.home_number],
    ['4', label('staff', 2303, 'Work extension'), row.work_extension],
  ] as const
  return numbers.flatMap(([code, label, number]) =>
    number && shown.includes(code)
      ? { label, number, href: code === '4' ? undefined : `tel:${number.replace(/\s/g, '')}` }
      : [],
  )
}
