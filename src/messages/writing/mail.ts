import type { Id } from '@/core/ids'
import type { StaffRecord } from '@/shared/directory/staff'
import type { MediaItem } from '@/shared/media/items'
import type { MailType } from './requests'

export interface ComposedMail {
  ToStaffIds: StaffRecord[]
  ccStaffIds: StaffRecord[]
  bccStaffIds: StaffRecord[]
  emailSubject: string
  /** Formatted text. */
  messageBody: string
}

/** A file of the message: picked here, or stored with its draft. */
export interface MailFile extends MediaItem {
  /** How much of it has gone out, from 0 to 1, or what became of it. */
  sending?: number | 'done' | 'failed'
  /** The key under which it went out, which names it from then on. */
  upload?: string
}

/** What a form begins with. */
export interface Writing {
  composeMail: ComposedMail
  attachments: MailFile[]
  messageType: MailType
  messageId: Id
  /** What the server said last of the state of the draft, which may change on another device. */
  seen?: string
  /** Keys of uploads without an answer: the message may have these files. */
  unheard: string[]
  /** The files that the server heard of last, as they were named to it. */
  told?: string
}

export const emptyMail = (): ComposedMail => ({
  ToStaffIds: [],
  ccStaffIds: [],
  bccStaffIds: [],
  emailSubject: '',
  messageBody: '',
})

export const newMail = (): Writing => ({
  composeMail: emptyMail(),
  attachments: [],
  messageType: 'new',
  messageId: 0,
  seen: undefined,
  unheard: [],
  told: undefined,
})
