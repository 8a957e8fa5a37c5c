import { createHmac, randomBytes } from 'node:crypto'
import { open, originOf, type Asked, type Service } from '../server'
import { startSession } from '../sessions'
import { loginPage } from './hosted/loginPage'
import { whoKnows, type UserRow } from './signIn'

/** How long a code waits to be exchanged. */
const PATIENCE = 5 * 60_000

interface Grant {
  user: UserRow
  client: unknown
  page: unknown
  until: number
}

/** Plays the identity service at which the people of some organisations sign in: its login page and its tokens. */
export default function routes(app: Service): void {
  const { store } = app
  const grants = new Map<string, Grant>()
  const secret = randomBytes(32)

  app.get('/identity/login', open, async (request, reply) => {
    if (!isOurs(request)) return reply.status(403).send('This application is not registered here.')
    return reply.type('text/html').send(loginPage())
  })

  app.post('/identity/login', open, async (request, reply) => {
    if (!isOurs(request)) return reply.status(403).send('This application is not registered here.')
    const { email = '', password = '', client_id, redirect_uri } = request.input
    const user = whoKnows(store, email, password)
    // Whoever must answer questions as well signs in where they are asked.
    if (!user || JSON.parse(user.user_config).questions_at_sign_in) {
      return reply
        .status(403)
        .type('text/html')
        .send(loginPage(String(email), true))
    }
    const code = randomBytes(24).toString('base64url')
    grants.set(code, { user, client: client_id, page: redirect_uri, until: Date.now() + PATIENCE })
    const page = new URL(redirect_uri)
    page.searchParams.set('code', code)
    return reply.redirect(page.href, 303)
  })

  app.post('/identity/oauth2/token', open, async (request, reply) => {
    const { grant_type, client_id, code, redirect_uri } = request.input
    const grant = grants.get(code)
    grants.delete(code)
    const fitting = grant && grant.client === client_id && grant.page === redirect_uri
    if (grant_type !== 'authorization_code' || !fitting || grant.until < Date.now()) {
      return reply.status(400).send({ error: 'invalid_grant' })
    }
    const { user } = grant
    const id_token = signed(secret, {
      jti: randomBytes(12).toString('base64url'),
      email: user.email,
      'custom:organisation': String(user.org_id),
      'custom:x-api-key': `organisation-${user.org_id}`,
      'custom:userid': String(user.id),
      'custom:user-name': `${user.first_name} ${user.last_name}`,
      'custom:access-level': String(user.access_level),
    })
    // The other services know people by the identity token.
    startSession(store, user.id, 'web', request, id_token)
    return { id_token, access_token: randomBytes(24).toString('base64url'), token_type: 'Bearer' }
  })
}

/** Codes go to the pages that this service serves, and nowhere else. */
const isOurs = (request: Asked) => request.input.redirect_uri === `${originOf(request)}/auth.html`

/** A JSON Web Token. */
function signed(secret: Buffer, claims: object): string {
  const part = (value: object) => Buffer.from(JSON.stringify(value)).toString('base64url')
  const text = `${part({ alg: 'HS256', typ: 'JWT' })}.${part(claims)}`
  return `${text}.${createHmac('sha256', secret).update(text).digest('base64url')}`
}
