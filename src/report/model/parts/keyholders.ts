import { listOf } from '@/core/compare'
import type { Id } from '@/core/ids'
import { fields } from '@/shared/questions/formFields'
import { definePart, type ReportState } from '../reportPart'

/** A row of `KeyholderData`: somebody who has the venue's keys. */
export interface Keyholder {
  staff_id: Id
  staff_name: string
  job_profile?: string
  work_mobile?: string
  personal_mobile?: string
  home_number?: string
  work_extension?: string
}

/** By the names that the call log has for them: the numbers of a keyholder. */
export const phoneNumbers = {
  work_mobile: 'work_mobile',
  personal_mobile: 'personal_mobile',
  home_phone: 'home_number',
  work_extension: 'work_extension',
} as const satisfies Record<string, keyof Keyholder>

export type Phone = keyof typeof phoneNumbers

/** All three are null while nobody called. */
export interface KeyholderCall {
  call_log_outcome: string | null
  call_log_note: string | null
  /** D/M/YYYY H:m by the server's clock */
  call_log_datetime: string | null
}

/** The calls to the keyholder who stands at the same place of the other list. */
export type KeyholderCalls = { user_id: Id } & Record<Phone, KeyholderCall>

/** A stored incident brings names, numbers and calls in one. */
export type StoredKeyholder = { user_id: Id; user_name: string; job_profile?: string } & Record<
  Phone,
  KeyholderCall & { number?: string }
>

declare module '../reportPart' {
  interface ReportState {
    /** Without any, both are empty records. */
    KeyholderData: Keyholder[] | Record<string, never>
    keyholder: KeyholderCalls[] | Record<string, never>
  }
  interface StoredReport {
    keyholder?: StoredKeyholder[] | Record<string, never>
  }
}

const phones = Object.keys(phoneNumbers) as Phone[]

const eachPhone = <Value>(work: (phone: Phone) => Value) =>
  Object.fromEntries(phones.map((phone) => [phone, work(phone)])) as Record<Phone, Value>

export const noCall = (): KeyholderCall => ({
  call_log_outcome: null,
  call_log_note: null,
  call_log_datetime: null,
})

/** The log of somebody whom nobody has called yet. */
export const noCalls = ({ staff_id }: Keyholder): KeyholderCalls => ({
  user_id: staff_id,
  ...eachPhone(noCall),
})

const venueOf = ({ venue }: ReportState) => venue.id

export default definePart({
  together: true,
  // Both have everybody at the same place.
  lists: [
    {
      of: ({ KeyholderData }) => listOf(KeyholderData),
      put: (report, people) => void (report.KeyholderData = people),
      namesOf: ({ staff_id }) => [staff_id],
      within: venueOf,
    },
    {
      of: ({ keyholder }) => listOf(keyholder),
      put: (report, calls) => void (report.keyholder = calls),
      namesOf: ({ user_id }) => [user_id],
      within: venueOf,
    },
  ],
  askedBy: [fields.keyholders],
  start: () => ({ KeyholderData: {}, keyholder: {} }),
  send: ({ KeyholderData, keyholder }) => ({ KeyholderData, keyholder }),
  restore: {
    keyholder(stored, report) {
      const entries = listOf(stored as StoredKeyholder[])
      if (!entries.length) return false
      report.KeyholderData = entries.map((entry) => ({
        staff_id: entry.user_id,
        staff_name: entry.user_name,
        job_profile: entry.job_profile,
        ...Object.fromEntries(phones.map((phone) => [phoneNumbers[phone], entry[phone]?.number])),
      }))
      report.keyholder = entries.map((entry) => ({
        user_id: entry.user_id,
        ...eachPhone((phone) => {
          const { number: _, ...call } = { ...noCall(), ...entry[phone] }
          return call
        }),
      }))
    },
  },
  // The venue may have lost its keyholders since, which takes nobody's calls away.
  sentAs: { keyholder: [] },
})
