/*
 * Registers the message routes under `/api/v1`, after `sending` has added those for writing
 * in-mail. Reading, answering and fetching a document first go through `ownMessage`, which throws
 * before anything is written when the user may not have the message. Folder pages all share
 * `messagePage`, and the trash routes differ only in the mark that they pass to `moveMessages`.
 */
import { Refusal } from '../refusal'
import { open, type Service, type With } from '../server'
import { handOutByKey, type KeptFile } from '../uploads'
import { buttonsOf, detailOf, ownMessage } from './messages/detail'
import { documentOf } from './messages/documents'
import { folders, messagePage } from './messages/lists'
import { moveMessages } from './messages/moving'
import sending from './messages/sending'

/** The message centre. */
export default function routes(app: Service): void {
  const { store, files: folder } = app
  sending(app)

  for (const [path, holding] of Object.entries(folders)) {
    app.get(`/api/v1/${path}`, async (request) => messagePage(store, request, holding))
  }

  app.get<With<'place' | 'id'>>('/api/v1/Readmessage/:place/:id', async (request) => {
    const { user, params } = request
    const message = ownMessage(store, user, params.id, params.place)
    const own = [user.id, message.id]
    // A report that somebody never marked or deleted may have no copy; this then changes no row,
    // and the message is shown all the same.
    store.run('UPDATE message_copies SET read = 1 WHERE user_id = ? AND message_id = ?', own)
    return { data: [detailOf(store, request, message)] }
  })

  app.post('/api/v1/deletemessages', async ({ user, input }) => {
    moveMessages(store, user, input.id, 1)
    return { data: true }
  })
  app.post('/api/v1/restoremessages', async ({ user, input }) => {
    moveMessages(store, user, input.id, 0)
    return { data: true }
  })

  /** Answers a message with one of its buttons, which confirms it. */
  app.post('/api/v1/custom_notification', async ({ user, input }) => {
    const message = ownMessage(store, user, input.row_id)
    // A sender gets no buttons from `buttonsOf`, so they are refused here whatever they send.
    if (!buttonsOf(message).some(({ button_title }) => button_title === input.id)) {
      throw new Refusal(422, 'This message has no such answer.')
    }
    // Setting `confirmed` ends `is_open`, after which `moveMessages` lets the message go into the
    // trash.
    store.run(
      'UPDATE message_copies SET answer = ?, confirmed = 1, read = 1 WHERE user_id = ? AND message_id = ?',
      [input.id, user.id, message.id],
    )
    return { data: `Your answer has been sent: ${input.id}` }
  })

  app.get<With<'id'>>('/api/v1/getMessageFile/:id', open, async ({ params }, reply) => {
    // An id that is no number is looked up as 0.
    const file = store.one<KeptFile>('SELECT * FROM message_files WHERE id = ?', [Number(params.id) || 0])
    return handOutByKey(reply, folder, file)
  })

  app.get<With<'message' | 'id'>>(
    '/api/v1/getMessageDocument/:message/:id',
    async ({ user, params }, reply) =>
      reply
        .type('application/pdf')
        .send(await documentOf(store, user, ownMessage(store, user, params.message), params.id)),
  )
}
