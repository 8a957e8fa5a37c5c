import type { FastifyReply } from 'fastify'
import { createHash } from 'node:crypto'
import type { Store } from './store'

const answers = new WeakMap<Store, Map<string, { version: number; text: string }>>()

/** A large answer as JSON text, made anew only after something changed in the organisation. */
export function cached(store: Store, organisation: number, name: string, make: () => string): string {
  const known = answers.get(store) ?? new Map<string, { version: number; text: string }>()
  answers.set(store, known)
  const { version } = store.one<{ version: number }>('SELECT version FROM organisations WHERE id = ?', [
    organisation,
  ])!
  const key = `${organisation}/${name}`
  const answer = known.get(key)
  if (answer?.version === version) return answer.text
  const text = make()
  known.set(key, { version, text })
  return text
}

/** A JSON document put together from members that are JSON texts already. */
export function jsonOf(members: Record<string, string>): string {
  return `{${Object.entries(members)
    .map(([name, text]) => `${JSON.stringify(name)}:${text}`)
    .join()}}`
}

/** Answers with a document that is JSON text already, or says that a browser which kept it has the latest. */
export function sendJson(reply: FastifyReply, text: string) {
  const tag = `"${createHash('sha1').update(text).digest('base64url')}"`
  reply.headers({ ETag: tag, 'Cache-Control': 'private, no-cache' })
  if (reply.request.headers['if-none-match'] === tag) return reply.code(304).send()
  return reply.type('application/json; charset=utf-8').send(text)
}
