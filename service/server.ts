import multipart from '@fastify/multipart'
import Fastify, { type FastifyInstance, type FastifyRequest } from 'fastify'
import qs from 'qs'
import { checkIncoming } from './incoming'
import { partsOf } from './parts'
import { Refusal } from './refusal'
import { sessionOf, type SignedIn } from './sessions'
import type { Store } from './store'

export type Service = FastifyInstance
export type Asked = FastifyRequest
/** A request whose address names these, as ":id" does in "/GetCommDetail/:id". */
export interface With<Names extends string> {
  Params: Record<Names, string>
}
type Mail = (address: string, text: string) => void

declare module 'fastify' {
  interface FastifyInstance {
    store: Store
    /** Folder of uploaded files. */
    files: string
    /** No mail leaves the service: whoever started it is told instead. */
    mail: Mail
  }
  interface FastifyRequest {
    /** Who asks. Only routes marked `open` answer without. */
    user: SignedIn
    /** The parameters, whether they came in the address, as a form or as JSON. */
    // eslint-disable-next-line @typescript-eslint/no-explicit-any -- each route knows its own
    input: Record<string, any>
  }
  interface FastifyContextConfig {
    open?: boolean
    /** Devices send it from their queue, where a refusal is final. */
    queued?: boolean
  }
}

/** Where whoever asks reaches this service. */
export const originOf = ({ protocol, host }: Asked) => `${protocol}://${host}`

/** Marks a route that answers without a session; all others of routes/ need one, wherever their addresses lie. */
export const open = { config: { open: true } }

/** What exceeds these limits is dropped without a word, and a large organisation names all its staff at once. */
const parse = (text: string) => qs.parse(text, { depth: 20, arrayLimit: 100_000, parameterLimit: 200_000 })

/** The service with the routes of every file in routes/. */
export async function createServer(store: Store, files: string, mail: Mail = () => {}): Promise<Service> {
  const app = Fastify({
    forceCloseConnections: true,
    bodyLimit: 64 * 1024 * 1024,
    routerOptions: { ignoreTrailingSlash: true, querystringParser: parse, maxParamLength: 500 },
  })
  app.decorate('store', store)
  app.decorate('files', files)
  app.decorate('mail', mail)
  app.decorateRequest('user', null as unknown as SignedIn)
  app.decorateRequest('input', null as unknown as FastifyRequest['input'])
  app.addContentTypeParser(
    'application/x-www-form-urlencoded',
    { parseAs: 'string' },
    (_request, body, done) => done(null, parse(body as string)),
  )
  await app.register(multipart, { limits: { fileSize: 200 * 1024 * 1024 } })

  app.addHook('preHandler', async (request) => {
    const body = typeof request.body === 'object' && !Array.isArray(request.body) ? request.body : {}
    checkIncoming(request)
    request.input = { ...(request.query as object), ...body }
  })
  app.setErrorHandler((failure: Error & { statusCode?: number }, request, reply) => {
    if (failure instanceof Refusal) {
      const { status, error, msg, more } = failure
      return reply.status(status).send({ error, msg, ...more })
    }
    const status = failure.statusCode === 400 ? 422 : (failure.statusCode ?? 500)
    if (status >= 500) console.error(`${request.method} ${request.url.split('?')[0]}`, failure)
    return reply
      .status(status)
      .send({ error: status < 500 ? failure.message : 'The service could not do this.' })
  })
  app.setNotFoundHandler((_request, reply) => reply.status(404).send({ error: 'There is nothing here.' }))

  const parts = await partsOf<{ default(app: Service): void }>(new URL('./routes/', import.meta.url))
  await app.register(async (guarded) => {
    guarded.addHook('onRequest', async (request) => {
      if (request.routeOptions.config.open) return
      const user = sessionOf(store, request.headers.authorization)
      if (!user) throw new Refusal(401, 'Your session has ended. Please sign in again.')
      request.user = user
    })
    for (const { default: routes } of parts.values()) routes(guarded)
  })
  return app
}
