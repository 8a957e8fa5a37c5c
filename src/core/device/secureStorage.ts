import { log } from '../log'
import { platform } from './platform'

/** Names under which devices out there already keep these. */
const entries = {
  email: 'tvliifpi',
  password: 'dgwvrwfk',
  pin: 'LoginPin',
  fingerprint: 'base64encodedUserCredentials',
}

export type Secret = keyof typeof entries

const keychain = () => import('@capgo/capacitor-native-biometric')

/** Credentials, kept by the device's own keychain. A browser has none: there nothing is kept, and reading gives ''. */
export const secureStorage = {
  async get(secret: Secret): Promise<string> {
    if (platform.name === 'browser') return ''
    const { NativeBiometric } = await keychain()
    return NativeBiometric.getData({ key: entries[secret] }).then(
      ({ value }) => value,
      () => '',
    )
  },

  /** A keychain that fails only costs the person some typing next time. */
  async set(secret: Secret, value: string): Promise<void> {
    if (platform.name === 'browser') return
    const { NativeBiometric } = await keychain()
    await NativeBiometric.setData({ key: entries[secret], value }).catch(() =>
      log.error(`Could not keep ${secret}`),
    )
  },

  async remove(...secrets: Secret[]): Promise<void> {
    if (platform.name === 'browser') return
    const { NativeBiometric } = await keychain()
    await Promise.allSettled(secrets.map((secret) => NativeBiometric.deleteData({ key: entries[secret] })))
  },

  clear(): Promise<void> {
    return secureStorage.remove(...(Object.keys(entries) as Secret[]))
  },
}
