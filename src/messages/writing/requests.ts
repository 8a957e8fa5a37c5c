import { address, constanObject } from '@/core/addresses'
import type { Id } from '@/core/ids'
import { webRequestObject } from '@/core/requests'
import { WebRequestType } from '@/core/requestTypes'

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
  is_draft: 0 | 1
  /** By this the server knows the message again when its answer got lost. */
  form_key: string
  /** Ids of the files that were taken out of a draft. */
  removed_files: Id[]
}

const FILE_KEY = 'image_users'

export const compossMail = {
  /** Sends a message or saves it as a draft. Resolves with its id, under which its files follow. */
  async compossMailData(mail: SentMail): Promise<Id> {
    const { data } = await webRequestObject.postRequest<{ data: { id: Id } }>(
      'POST',
      constanObject.COMPOSS_MAIL,
      mail,
      WebRequestType.COMPOSS_MAIL,
    )
    return data.id
  },

  /** However often a file comes, its key makes it one. */
  async sendAttachmentToServer(
    mail: Id,
    file: File,
    form_key: Id,
    onProgress: (part: number) => void,
  ): Promise<void> {
    await webRequestObject.postRequestBinary(
      'POST',
      address(constanObject.COMPOSS_MAIL_ATTACHMENT, mail),
      FILE_KEY,
      file,
      WebRequestType.COMPOSS_MAIL_ATTACHMENT,
      { form_key },
      { onProgress },
    )
  },
}
