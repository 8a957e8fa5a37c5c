import { same } from '../compare'
import { keys } from '../keys'
import { platform } from './platform'
import { secureStorage } from './secureStorage'

/** The PIN that the server accepted last, for comparing without a network. Only a salted hash is kept. */
interface LastPin {
  userId: string
  salt: string
  hash: string
  /** How many wrong ones were compared with it since the last right one. */
  tries: number
}

const MOST_TRIES = 5

/** What a PIN is found to be; nothing where the device has none of this person to compare it with. */
export type Compared = 'right' | 'wrong' | 'tried too often' | undefined

export async function keepPin(pin: string): Promise<void> {
  // A browser keeps nothing, and away from https it can't hash either.
  if (platform.name === 'browser') return
  const salt = crypto.randomUUID()
  await write({ userId: keys.get('userId'), salt, hash: await hash(pin, salt), tries: 0 })
}

const write = (last: LastPin) => secureStorage.set('pin', JSON.stringify(last))

/** That of the person who was here last. Until 2.0 nothing said whose it was, which proves nothing. */
async function lastPin(): Promise<LastPin | undefined> {
  try {
    const last = JSON.parse(await secureStorage.get('pin')) as LastPin
    return same(last.userId, keys.get('userId')) ? last : undefined
  } catch {
    return undefined
  }
}

export const hasLastPin = async () => (await lastPin()) !== undefined

/** Each try is counted before it is compared: closing the application in between gains nobody another. */
export async function comparePin(pin: string): Promise<Compared> {
  const last = await lastPin()
  if (!last) return undefined
  if (!(last.tries < MOST_TRIES)) return 'tried too often'
  const tries = last.tries + 1
  await write({ ...last, tries })
  // What can't be counted isn't compared.
  if ((await lastPin())?.tries !== tries) return undefined
  if (last.hash !== (await hash(pin, last.salt))) return 'wrong'
  await write({ ...last, tries: 0 })
  return 'right'
}

/** The server let the person in, by whatever means. */
export async function forgiveTries(): Promise<void> {
  const last = await lastPin()
  if (last) await write({ ...last, tries: 0 })
}

/** The server refused a PIN: if it was the last one, that one is no longer right here either. */
export async function forgetPin(pin: string): Promise<void> {
  const last = await lastPin()
  if (last && last.hash === (await hash(pin, last.salt))) await secureStorage.remove('pin')
}

async function hash(pin: string, salt: string): Promise<string> {
  const bytes = (text: string) => new TextEncoder().encode(text)
  const key = await crypto.subtle.importKey('raw', bytes(pin), 'PBKDF2', false, ['deriveBits'])
  const method = { name: 'PBKDF2', hash: 'SHA-256', salt: bytes(salt), iterations: 200_000 }
  return new Uint8Array(await crypto.subtle.deriveBits(method, key, 256)).join()
}
