import { createHash, randomBytes } from 'node:crypto'
import { allows, type Action } from '../src/core/permissions'
import { homePageRights } from './data/fixed/menu'
import { towns } from './data/fixed/towns'
import { Refusal } from './refusal'
import type { Asked } from './server'
import type { Store } from './store'
import { NOW } from './texts'

/** The person behind a request. */
export class SignedIn {
  constructor(
    readonly id: number,
    readonly organisation: number,
    readonly name: string,
    readonly accessLevel: number,
    /** Permission codes by module and home page. */
    readonly permissions: Record<string, number>,
  ) {}

  may(module: number, action: Action): boolean {
    return allows(this.permissions[module], action, module)
  }

  /** Refuses the request unless its sender may do this. */
  must(module: number, action: Action): void {
    if (!this.may(module, action)) throw new Refusal(403, 'You are not allowed to do this.')
  }
}

const digest = (token: string) => createHash('sha256').update(token).digest('base64url')
const digestOf = (authorization: string) => digest(authorization.replace(/^Bearer /, ''))

/** What devices say of themselves, and what people call them. */
const devices: [sign: RegExp, name: string][] = [
  [/ipad/i, 'iPad'],
  [/iphone/i, 'iPhone'],
  [/android/i, 'Android device'],
  [/windows/i, 'Windows computer'],
  [/mac os/i, 'Mac'],
  [/linux|x11/i, 'Linux computer'],
]

/** About a degree: whoever is further from every town that we know is nowhere in particular. */
const NEAR = 1

function townAt(latitude: unknown, longitude: unknown): string {
  const [north, east] = [latitude, longitude].map(Number)
  if (!north || !east) return ''
  const away = ([, , , , lat, lng]: (typeof towns)[number]) => Math.hypot(lat - north, (lng - east) * 0.6)
  const nearest = towns.reduce((one, other) => (away(other) < away(one) ? other : one))
  return away(nearest) < NEAR ? nearest[0] : ''
}

/** Starts a session, with a token of somebody else's making on request; only a digest of it is kept. */
export function startSession(
  store: Store,
  user: number,
  device: string,
  { headers, ip, input }: Pick<Asked, 'headers' | 'ip' | 'input'>,
  ownToken = randomBytes(24).toString('base64url'),
): string {
  const token = digest(ownToken)
  const now = Date.now()
  store.insert('sessions', { token, user_id: user, device, started: now, used: now })
  store.insert('sign_ins', {
    token,
    user_id: user,
    device: devices.find(([sign]) => sign.test(headers['user-agent'] ?? ''))?.[1] ?? '',
    ip,
    place: townAt(input.current_latitude, input.current_longitude),
  })
  return ownToken
}

/** What browsers say in place of an id: other computers of the person say the same. */
const BROWSER = 'web'

function endSessions(store: Store, which: string, values: unknown[]): void {
  store.run(
    `UPDATE sign_ins SET ended = ${NOW} WHERE token IN (SELECT token FROM sessions WHERE ${which})`,
    values,
  )
  store.run(`DELETE FROM sessions WHERE ${which}`, values)
}

/** Signs somebody out where they are: ends this session, and those that their phone had before. */
export function endSession(store: Store, user: number, device: string, authorization = ''): void {
  endSessions(store, 'token = ?', [digestOf(authorization)])
  if (device && device !== BROWSER) endSessions(store, 'user_id = ? AND device = ?', [user, device])
}

/** Whoever knew the old password of somebody is out; the session that changed it goes on. */
export function endOtherSessions(store: Store, user: number, authorization = ''): void {
  endSessions(store, 'user_id = ? AND token <> ?', [user, digestOf(authorization)])
}

/** Whether somebody in `users` is there: few sign out, and sessions last. */
export const isOnline =
  "users.id IN (SELECT user_id FROM sessions WHERE used > (unixepoch('now', 'subsec') - 8 * 3600) * 1000)"

/** How exactly the use of a session is kept, in milliseconds. */
const NOTED = 5 * 60_000

export function sessionOf(store: Store, authorization = ''): SignedIn | undefined {
  const token = digestOf(authorization)
  const row = store.one<{
    id: number
    org_id: number
    first_name: string
    last_name: string
    access_level: number
    permissions: string
    used: number
  }>(
    `SELECT users.id, users.org_id, first_name, last_name, access_level, permissions, used FROM sessions
     JOIN users ON users.id = sessions.user_id WHERE token = ? AND users.active = 1`,
    [token],
  )
  if (!row) return undefined
  const now = Date.now()
  if (now - row.used > NOTED) store.run('UPDATE sessions SET used = ? WHERE token = ?', [now, token])
  const permissions = JSON.parse(row.permissions)
  return new SignedIn(row.id, row.org_id, `${row.first_name} ${row.last_name}`, row.access_level, {
    ...permissions,
    ...homePageRights(permissions),
  })
}
