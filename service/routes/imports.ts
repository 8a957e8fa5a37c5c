import { randomUUID } from 'node:crypto'
import { textOf } from '../../src/shared/records/csvImport/sheet'
import { isReceived, receiveForm } from '../receivedForms'
import { Refusal } from '../refusal'
import { open, originOf, type Asked, type Service, type With } from '../server'
import type { SignedIn } from '../sessions'
import { Filing } from './imports/filing'
import { checkedRecords, headerOf } from './imports/importCsv'
import { kinds } from './imports/kinds'

interface Expected {
  user: SignedIn
  /** A name of `kinds`. */
  name: string
  /** What its sender calls the file, by which it is known however often it is announced. */
  form_key: string
  until: number
}

const MINUTES = 60_000

/** The storage service's way to bring in records: it names the columns, then an address for the file. */
export default function routes(app: Service): void {
  const { store } = app
  const filing = new Filing(app)
  /** Files that were announced, by the word that only the person who may send them knows. */
  const expected = new Map<string, Expected>()

  app.addContentTypeParser('text/csv', { parseAs: 'buffer' }, (_request, body, done) =>
    done(null, textOf(body as Buffer)),
  )

  app.get('/storage/V1/:kind/import/csv', async (request) => headerOf(kinds[wanted(request).name]!))

  app.post('/storage/V1/:kind/import/csv', async (request) => {
    const now = Date.now()
    for (const [word, { until }] of expected) if (until < now) expected.delete(word)
    const word = randomUUID()
    const { form_key = word } = request.input
    expected.set(word, { ...wanted(request), form_key: `${form_key} as csv`, until: now + 10 * MINUTES })
    return { url: `${originOf(request)}/storage/V1/files/${word}` }
  })

  // Whoever sends a long file hears that it has arrived, and others are served while it is filed.
  app.put<With<'word'>>('/storage/V1/files/:word', open, async (request) => {
    const { params, body, socket } = request
    const file = expected.get(params.word)
    if (!file || file.until < Date.now())
      throw new Refusal(404, 'This file came too late. Please send it again.')
    const { user, name, form_key } = file
    const csv = String(body ?? '')
    const sent = { user, url: name, input: { form_key, csv } }
    if (isReceived(store, sent)) return ''
    await checkedRecords({ store, user }, kinds[name]!, csv)
    // Whoever has gone meanwhile takes it for failed.
    if (!socket.destroyed) receiveForm(store, sent, undefined, () => filing.take(user, name, csv))
    return ''
  })

  function wanted({ user, params }: Asked) {
    const { kind: name } = params as { kind: string }
    const kind = Object.hasOwn(kinds, name) ? kinds[name] : undefined
    if (!kind) throw new Refusal(404, 'There is nothing here.')
    user.must(kind.module, 'add')
    return { user, name }
  }
}
