import { isOn } from '../../../src/core/compare'
import { modules } from '../../../src/core/modules'
import { putMessage, type Readers } from '../../data/messages/send'
import { filesIn, receiveFile, receiveForm, saidByFormOf, type Making } from '../../receivedForms'
import { Refusal } from '../../refusal'
import { idsOf } from '../../registers'
import type { Asked, Service, With } from '../../server'
import type { SignedIn } from '../../sessions'
import { textOf } from '../../texts'
import { sentTime } from '../../times'
import type { KeptFile } from '../../uploads'
import { isAsKnown, readersOf, stateOf } from './drafts'
import { giveFiles, hasFiles, ownFiles, wantedFiles } from './files'

/** What somebody wrote, as its columns have it. */
interface Mail {
  subject: string
  content: string
  is_draft: number
}

interface StoredMail extends Mail {
  id: number
}

/** For so many minutes the same message comes from a device that heard no answer, if it names no form. */
const AGAIN = 5

/** Writing in-mail: new messages, answers, what is passed on, and drafts of these. */
export default function routes(app: Service): void {
  const { store } = app

  app.post('/api/v1/SendMail', async (request) => {
    const { user, input } = request
    return receiveForm(store, request, 'messages', (making) => {
      user.must(modules.inMail, 'add')
      const { id, files, ...became } = receiveMail(user, input, making)
      making.record = id
      giveFiles(store, user, id, files)
      const stored = ownMail(user, id)!
      const seen = (making.said.state = stateOf(store, stored))
      making.said.is_draft = String(stored.is_draft)
      return { data: { id, is_draft: stored.is_draft, seen, ...became } }
    })
  })

  app.post<With<'id'>>('/api/v1/AttachMail/:id', async (request) => {
    const { user, params } = request
    user.must(modules.inMail, 'add')
    const mail = ownMail(user, params.id)
    if (!mail) throw new Refusal(404, 'This message no longer exists.')
    const sent = await request.file()
    if (!sent?.filename) throw new Refusal(422, 'There is no file.')
    const add = (kept: KeptFile) => {
      const { value } = (sent.fields.form_key ?? {}) as { value?: unknown }
      if (!mail.is_draft && saidByFormOf(store, user, value).is_draft === '1') {
        throw new Refusal(422, 'This message was sent from another device meanwhile.')
      }
      return store.insert('message_files', { message_id: mail.id, ...kept })
    }
    return receiveFile(app, request, 'message_files', sent, add)
  })

  /**
   * Answers the id of the message that it is or becomes, and whether it had gone out with other words, or is kept beside
   * a draft that was changed elsewhere.
   */
  function receiveMail(user: SignedIn, input: Asked['input'], { known: made, saidBefore }: Making) {
    const readers = readersAmong(user, [input.mail_to, input.mail_cc, input.mail_bcc])
    const mail: Mail = {
      subject: textOf(input.mail_subject),
      content: String(input.mail_message ?? ''),
      is_draft: Number(isOn(input.is_draft)),
    }
    if (!mail.is_draft && !readers.to.length) {
      throw new Refusal(422, 'Please specify at least one recipient.')
    }
    const isNamed = input.form_key || mail.is_draft
    const known = isNamed ? ownMail(user, made) : sentJustNow(user, mail, readers)
    const earlier = known ?? draftOf(user, input)
    const files = wantedFiles(store, user, input, earlier?.id)
    const became = { files, went_before: false, kept_beside: false }
    if (!earlier) return { ...became, id: file(user, mail, readers) }
    const states = [input.seen, saidBefore.state].filter(Boolean).map(String)
    const own = ownFiles(store, user, input)
    const isKnown = !states.length || states.some((state) => isAsKnown(store, earlier, state, own))
    const sentFiles = filesIn(saidBefore, 'held_files')
    const addsFiles = sentFiles && filesIn(input, 'held_files')?.some((name) => !sentFiles.includes(name))
    // Whoever sent it may still take a file out of it, and nobody else. What a draft has in addition was never sent.
    const hasSentIt =
      !!known && !earlier.is_draft && saidBefore.is_draft !== '1' && !(mail.is_draft && addsFiles)
    const isTheirs = isSame(earlier, mail, readers) && (hasSentIt || hasFiles(store, earlier.id, files))
    if (earlier.is_draft && (isKnown || isTheirs)) {
      return { ...became, id: file(user, mail, readers, earlier.id) }
    }
    if (isTheirs) return { ...became, id: earlier.id }
    // What went out or was changed elsewhere, unknown to its writer, stays; theirs becomes a message of its own.
    const id = file(user, mail, readers)
    return { id, files, went_before: !earlier.is_draft, kept_beside: !!earlier.is_draft }
  }

  function file(user: SignedIn, mail: Mail, readers: Readers, draft?: number): number {
    const about = { org_id: user.organisation, type: 'inmail' as const, sender_id: user.id }
    return putMessage(store, { ...about, ...mail, date: sentTime(new Date()) }, readers, draft)
  }

  /** The colleagues among those named, in their order and each only where they come first. */
  function readersAmong(user: SignedIn, named: unknown[]): Readers {
    const known = store.all<{ id: number }>(
      'SELECT id FROM users WHERE org_id = ? AND active = 1 AND id IN (SELECT value FROM json_each(?))',
      [user.organisation, JSON.stringify(named.flatMap(idsOf))],
    )
    const left = new Set(known.map(({ id }) => id))
    const [to, cc, bcc] = named.map((ids) => idsOf(ids).filter((id) => left.delete(id)))
    return { to, cc, bcc }
  }

  const ownMail = (user: SignedIn, id: unknown) =>
    store.one<StoredMail>("SELECT * FROM messages WHERE id = ? AND sender_id = ? AND type = 'inmail'", [
      Number(id) || 0,
      user.id,
    ])

  /** The draft that somebody took up again. One that was deleted for good meanwhile becomes a new message. */
  const draftOf = (user: SignedIn, { type, id }: { type?: unknown; id?: unknown }) =>
    type === 'new' ? ownMail(user, id) : undefined

  const sentJustNow = (user: SignedIn, mail: Mail, readers: Readers) =>
    store
      .all<StoredMail>(
        `SELECT * FROM messages WHERE sender_id = ? AND type = 'inmail' AND is_draft = 0
         AND date > datetime('now', 'localtime', ?) ORDER BY id DESC`,
        [user.id, `-${AGAIN} minutes`],
      )
      .find((sent) => isSame(sent, mail, readers))

  const isSame = (sent: StoredMail, { subject, content }: Mail, readers: Readers) =>
    sent.subject === subject &&
    sent.content === content &&
    (['to', 'cc', 'bcc'] as const).every(
      (role) => readersOf(store, sent.id, role).join() === readers[role].join(),
    )
}
