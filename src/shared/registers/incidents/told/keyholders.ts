/*
 * Lays out keyholders against their kinds of phone: `phones` has the headings, and `calls` has one
 * place for each heading in the same order.
 */
import { listOf } from '@/core/compare'
import type { CalledNumber, IncidentDetailRecord } from '../details'
import type { Wording } from './wording'

/** Who holds the keys of the venue, with each of their numbers and what came of calling it. */
export function keyholdersOf({ keyholder }: IncidentDetailRecord, { label, when }: Wording) {
  // The headings and the calls are both mapped from this list, which keeps them aligned.
  const phones = [
    ['personal_mobile', label('staff', 2251, 'Personal mobile')],
    ['work_mobile', label('staff', 16, 'Work mobile')],
    ['home_phone', label('staff', 15, 'Telephone at home')],
    ['work_extension', label('staff', 2303, 'Extension')],
  ] as const
  const timeOf = ({ call_log_datetime: time }: CalledNumber) => when(time) || time
  return {
    phones: phones.map(([, name]) => name),
    keyholders: listOf(keyholder).map((one) => ({
      name: one.user_name,
      job: one.job_profile,
      calls: phones.map(([phone]) => {
        const call = one[phone]
        // A number without a call or a call without a number is enough. Otherwise the place stays,
        // as undefined, or later calls would move under the wrong heading.
        return call?.number || call?.call_log_outcome
          ? {
              number: call.number,
              outcome: call.call_log_outcome,
              time: call.call_log_outcome ? timeOf(call) : undefined,
              note: call.call_log_note,
            }
          : undefined
      }),
    })),
  }
}
