import { escaped } from '@/core/escaped'
import type { MessageDetail } from '../message'

/** Room for the person's own words. */
const ROOM = '<div><br/><br/></div>'

/** What an answer quotes of a message. */
export const replyQuote = ({ message_date, message_from, message_content }: MessageDetail) =>
  `${ROOM}<div><b>On ${escaped(message_date)}, ${escaped(message_from)} wrote:</b></div><br/>` +
  `<div>${message_content}</div>`

/** A message as it stands below the words of whoever passes it on. */
export function forwardQuote(message: MessageDetail): string {
  const line = (name: string, text: string) => `<div><b>${name}: </b>${escaped(text)}</div>`
  return [
    ROOM,
    '<div><b>-------- Forwarded Message --------</b></div>',
    line('Subject', message.message_subject),
    line('Date', message.message_date),
    line('From', message.message_from),
    line('To', message.message_to),
    `<br/><div>${message.message_content}</div>`,
  ].join('')
}
