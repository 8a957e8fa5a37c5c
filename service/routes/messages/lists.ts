/*
 * Builds one page of a message folder for a user. Each folder pairs the message types that it may
 * hold with an SQL condition; `messagePage` drops the types that the user has no right to, adds
 * the filters of the request and has `registerPage` query the user's `mailbox`. The rows are then
 * renamed to the fields that the answer carries.
 */
import { shownTime } from '../../../src/core/dates'
import { everything, names, withWords } from '../../clauses'
import type { MessageType } from '../../data/messages/send'
import { Refusal } from '../../refusal'
import { all, registerPage } from '../../registers'
import type { Asked } from '../../server'
import type { Store } from '../../store'
import { moduleOf } from '../../data/messages/send'
import { fullName, plain } from '../../texts'
import { mailbox, readText, stillSeen, type OwnMessage } from './detail'

const received = "role <> 'from' AND is_draft = 0 AND deleted = 0"

interface Folder {
  /** Any of these; people see those that they may look at. */
  types: MessageType[]
  /**
   * SQL over the columns of `mailbox`. It is put without brackets before another AND, so an OR
   * needs brackets of its own, as in `listallmessages`. It brings no values along, so it can't
   * contain a `?`.
   */
  holds: string
}

/**
 * Reports are left out here; of the folders below, only the trash lists them.
 */
const kinds: MessageType[] = ['inmail', 'alert', 'notification', 'comms']

/** The folders by the ends of their addresses. */
export const folders: Record<string, Folder> = {
  listallmessages: {
    types: kinds,
    holds: "deleted = 0 AND is_draft = 0 AND (role <> 'from' OR type = 'inmail')",
  },
  listmessages: { types: kinds, holds: `${received} AND read = 0` },
  listInmail: { types: ['inmail'], holds: received },
  listsent: { types: ['inmail'], holds: 'is_own = 1 AND is_draft = 0 AND deleted = 0' },
  listdraft: { types: ['inmail'], holds: 'is_draft = 1 AND deleted = 0' },
  listtrash: { types: ['inmail', 'alert', 'notification', 'report'], holds: 'deleted = 1' },
  listalerts: { types: ['alert'], holds: received },
  listnotifications: { types: ['notification'], holds: received },
  listcomms: { types: ['comms'], holds: received },
}

const PREVIEW = 160

type Row = OwnMessage & { sender: string; recipients: string; files: number }

/** A page of a folder, the newest first. */
export function messagePage(store: Store, request: Asked, { types, holds }: Folder) {
  const { user, input } = request
  // Reports have no right checked here, since `stillSeen` judges them by their incidents in the
  // query. Somebody who may view only alerts gets `['alert']` from `listallmessages`; the trash
  // keeps at least `report` and so never ends in the refusal below.
  const visible = types.filter((type) => type === 'report' || user.may(moduleOf[type], 'view'))
  if (!visible.length) throw new Refusal(403, 'You are not allowed to do this.')
  // `files` adds attachments that weren't taken out to the documents named in `details`: two
  // attachments and documents `[4, 9]` make 4. `recipients` is filled only for messages that the
  // user sent.
  const page = registerPage<Row>(store, request, {
    table: mailbox(user),
    select: `*, (SELECT ${fullName} FROM users WHERE id = sender_id) AS sender,
      (SELECT group_concat(${fullName}, ', ') FROM message_copies JOIN users ON users.id = message_copies.user_id
        WHERE message_id = mail.id AND message_copies.role = 'to' AND is_own = 1) AS recipients,
      (SELECT count(*) FROM message_files WHERE message_id = mail.id AND NOT taken_out)
        + coalesce(json_array_length(details, '$.documents'), 0) AS files`,
    where: all(
      {
        sql: `${holds} AND type IN (SELECT value FROM json_each(?))`,
        values: [JSON.stringify(visible)],
      },
      types.includes('report') ? stillSeen(store, user) : everything,
      input.type === 'mandatory' ? { sql: 'is_open', values: [] } : everything,
      withWords(input.search, ['subject', readText, ['sender_id', 'users', names(fullName)]]),
    ),
    newest: 'date',
  })
  // `is_confirm_mandatory` carries `is_open`, not the column of that name, so it is 0 once the
  // message is confirmed.
  return {
    ...page,
    data: page.data.map((message) => ({
      message_id: message.id,
      message_type: message.type,
      message_subject: message.subject,
      message_from: message.sender,
      message_from_id: message.sender_id,
      message_to: message.recipients,
      message_date: shownTime(message.date),
      message_preview: plain(message.content).slice(0, PREVIEW),
      message_starred: message.starred,
      message_read: message.read,
      is_confirm_mandatory: message.is_open,
      attachments: message.files,
    })),
  }
}
