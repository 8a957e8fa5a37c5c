import { Refusal } from '../refusal'
import { open, type Service, type With } from '../server'
import { handOut, type KeptFile } from '../uploads'
import { detailOf, ownMessage } from './messages/detail'
import { documentOf } from './messages/documents'
import sending from './messages/sending'

/** The message centre. */
export default function routes(app: Service): void {
  const { store, files: folder } = app
  sending(app)

  app.get<With<'place' | 'id'>>('/api/v1/Readmessage/:place/:id', async (request) => {
    const { user, params } = request
    const message = ownMessage(store, user, params.id, params.place)
    const own = [user.id, message.id]
    store.run('UPDATE message_copies SET read = 1 WHERE user_id = ? AND message_id = ?', own)
    return { data: [detailOf(store, request, message)] }
  })

  app.get<With<'id'>>('/api/v1/getMessageFile/:id', open, async ({ params, query }, reply) => {
    const file = store.one<KeptFile>('SELECT * FROM message_files WHERE id = ?', [Number(params.id) || 0])
    if (!file || (query as { key?: string }).key !== file.content) {
      throw new Refusal(404, 'This file no longer exists.')
    }
    return handOut(reply, folder, file)
  })

  app.get<With<'message' | 'id'>>(
    '/api/v1/getMessageDocument/:message/:id',
    async ({ user, params }, reply) =>
      reply
        .type('application/pdf')
        .send(documentOf(store, user, ownMessage(store, user, params.message), params.id)),
  )
}
