/*
 * Turns a stored message into the starting values of a compose form. The message is read once and
 * its text cleaned, then the mode picks the function that shapes it: answers and forwards get a
 * prefixed subject and a quote, while a draft gets its own words, files and recipients back.
 * Answers and drafts share one staff lookup that makes picker rows of ids. The results are
 * partial, so the caller lays them over the values of a new mail.
 */
import { listOf, same } from '@/core/compare'
import type { Id } from '@/core/ids'
import { keys } from '@/core/keys'
import { staffUtilService, type StaffRecord } from '@/shared/directory/staff'
import { kindOf } from '@/shared/media/items'
import type { WritingMode } from '../addresses'
import { readMessage, type Attachment, type MessageDetail, type MessagePlace } from '../message'
import { emptyMail, type MailFile, type Writing } from './mail'
import { forwardQuote, replyQuote } from './quotes'
import { allAnswered, answered, recipientsOf, type Recipients } from './recipients'

/** What a form begins with, by what is written. */
const beginnings: Record<WritingMode, (message: MessageDetail) => Promise<Partial<Writing>>> = {
  reply: (message) => answer(message, answered(message, keys.get('userId'))),
  // With user 5, a message from 9 to 5 and 7, copied to 5 and 7, gives 7 and 9 as recipients and 5
  // as the copy.
  replyAll: (message) => answer(message, allAnswered(message, keys.get('userId'))),

  async forward(message) {
    const emailSubject = `Fwd: ${message.message_subject}`
    const messageBody = forwardQuote(message)
    return { messageType: 'forward', composeMail: { ...emptyMail(), emailSubject, messageBody } }
  },

  async draft(message) {
    if (same(message.is_draft, 0)) throw new Error('This message has been sent already.')
    const { message_subject: emailSubject, message_content: messageBody } = message
    const attachments = listOf(message.attachments).map(storedFile)
    // No messageType is given, so the form keeps 'new', while the messageId added below still
    // names the draft.
    return {
      composeMail: { ...(await chosen(recipientsOf(message))), emailSubject, messageBody },
      attachments,
      seen: message.seen,
    }
  },
}

/** Fetches the message that somebody answers, passes on or takes up again, and prepares their form. */
export async function beginning(
  mode: WritingMode,
  [place, id]: [MessagePlace, Id],
  clean: (markup: string) => string,
  signal: AbortSignal,
): Promise<Partial<Writing>> {
  const message = await readMessage(place, id, signal)
  if (!message) throw new Error('This message no longer exists.')
  const { message_subject, message_content } = message
  // The quotes insert the content as markup without escaping it, so it must be cleaned before a
  // function above gets it. Without the empty default, a null subject would read 'Re: null'.
  const shown = {
    ...message,
    message_subject: message_subject ?? '',
    message_content: clean(message_content ?? ''),
  }
  return { messageId: message.message_id, ...(await beginnings[mode](shown)) }
}

async function answer(message: MessageDetail, recipients: Recipients): Promise<Partial<Writing>> {
  const emailSubject = `Re: ${message.message_subject}`
  const messageBody = replyQuote(message)
  return {
    messageType: 'reply',
    composeMail: { ...(await chosen(recipients)), emailSubject, messageBody },
  }
}

/** The colleagues as their pickers hold them. Who is no colleague any more is left out. */
async function chosen({ to, cc, bcc }: Recipients) {
  const found = await staffUtilService.getStaffsById([...to, ...cc, ...bcc])
  const colleagues = found.filter(({ active_usr }) => !same(active_usr, 0))
  const known = new Map(colleagues.map((person) => [String(person.id_usr), person]))
  // Keeps the order of the ids: of 7 and 9, with 9 inactive, only 7 stays.
  const rows = (ids: Id[]) =>
    ids.map((id) => known.get(String(id))).filter((person): person is StaffRecord => !!person)
  return { ToStaffIds: rows(to), ccStaffIds: rows(cc), bccStaffIds: rows(bcc) }
}

/**
 * The form tells its files apart by id, so one without an id goes by its address.
 */
function storedFile({ id, attachment_name: title, attachment_url: src }: Attachment): MailFile {
  const file = { id: id ?? src, title, src }
  return kindOf(file) === 'picture' ? { ...file, dSrc: src } : file
}
