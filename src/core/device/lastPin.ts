import { platform } from './platform'
import { secureStorage } from './secureStorage'

/** Remembers the PIN that the server accepted last, for comparing without a network. Only a salted hash is kept. */
export async function keepPin(pin: string): Promise<void> {
  // A browser keeps nothing, and away from https it can't hash either.
  if (platform.name === 'browser') return
  const salt = crypto.randomUUID()
  await secureStorage.set('pin', `${salt} ${await hash(pin, salt)}`)
}

export async function isLastPin(pin: string): Promise<boolean> {
  const [salt = '', kept] = (await secureStorage.get('pin')).split(' ')
  return kept !== undefined && kept === (await hash(pin, salt))
}

async function hash(pin: string, salt: string): Promise<string> {
  const bytes = (text: string) => new TextEncoder().encode(text)
  const key = await crypto.subtle.importKey('raw', bytes(pin), 'PBKDF2', false, ['deriveBits'])
  const method = { name: 'PBKDF2', hash: 'SHA-256', salt: bytes(salt), iterations: 200_000 }
  return new Uint8Array(await crypto.subtle.deriveBits(method, key, 256)).join()
}
