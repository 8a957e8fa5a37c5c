import { address, constanObject } from '@/core/addresses'
import type { Id } from '@/core/ids'
import { webRequestObject } from '@/core/requests'
import { WebRequestType } from '@/core/requestTypes'
import type { Sent } from '@/shared/forms/entries/entry'

/** What a message is to the one that its `id` names: an answer, or the same passed on. Drafts taken up again are new. */
export type MailType = 'new' | 'reply' | 'forward'

/** A message as it is sent or saved. */
export interface SentMail {
  type: MailType
  /** Of the message answered or passed on, or of the draft; 0 for a new one. */
  id: Id
  mail_to: Id[]
  mail_cc: Id[]
  mail_bcc: Id[]
  mail_subject: string
  /** Formatted text. */
  mail_message: string
  mail_id: 0
  /** What was known of the draft that is gone on with. */
  seen?: string
  is_draft: 0 | 1
  /** As JSON, all files that it is to have: ids of stored ones, and keys of uploads that went before or follow. */
  held_files: string
}

export interface StoredMail {
  /** Its files follow under this. */
  id: Id
  /** What was sent before, its answer lost, can't be saved as a draft any more. */
  is_draft?: Id
  /** It had gone out with other words, unknown to its writer. */
  went_before?: Id
  /** The draft was changed elsewhere meanwhile, and stays as it is there. */
  kept_beside?: Id
  /** What the draft says now. */
  seen?: string
}

const FILE_KEY = 'image_users'

export const compossMail = {
  /** Sends a message or saves it as a draft. */
  async compossMailData(mail: SentMail, sent: Sent): Promise<StoredMail> {
    const { data } = await webRequestObject.postRequest<{ data: StoredMail }>(
      'POST',
      constanObject.COMPOSS_MAIL,
      { ...mail, ...sent },
      WebRequestType.COMPOSS_MAIL,
    )
    return data
  },

  async sendAttachmentToServer(
    mail: Id,
    file: File,
    sent: Sent,
    onProgress: (part: number) => void,
  ): Promise<void> {
    await webRequestObject.postRequestBinary(
      'POST',
      address(constanObject.COMPOSS_MAIL_ATTACHMENT, mail),
      FILE_KEY,
      file,
      WebRequestType.COMPOSS_MAIL_ATTACHMENT,
      { ...sent },
      { onProgress },
    )
  },
}
