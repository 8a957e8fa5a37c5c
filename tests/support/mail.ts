import { sendMessage, type NewMessage } from '../../service/data/messages/send'
import type { Store } from '../../service/store'

/** Sends people an in-mail from a colleague, or another message; answers its id. */
export const sendMail = (store: Store, to: number[], message: Partial<NewMessage> = {}): number =>
  sendMessage(
    store,
    {
      org_id: 655,
      type: 'inmail',
      sender_id: 2,
      date: '2027-01-01 09:00:00',
      subject: 'Keys',
      content: '<p>Who has them?</p>',
      ...message,
    },
    to,
  )
