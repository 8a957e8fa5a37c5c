import { keys } from '../keys'
import { log } from '../log'
import { platform } from './platform'
import { secureStorage } from './secureStorage'

const service = () => import('@capgo/capacitor-native-biometric')

/** The device's fingerprint service; a browser has none. */
export const fingerprint = {
  async available(): Promise<boolean> {
    if (platform.name === 'browser') return false
    const { NativeBiometric } = await service()
    return NativeBiometric.isAvailable({ useFallback: false }).then(
      ({ isAvailable }) => isAvailable,
      () => false,
    )
  },

  /** Files the device's credential once a finger has confirmed it; tells whether one did. */
  async register(): Promise<boolean> {
    const confirmed = await confirm('Register Fingerprint')
    if (confirmed) {
      const credential = ['vexlan', 'currentUser', APP_CONFIG.fingerprintPassword ?? '']
      await secureStorage.set('fingerprint', btoa(credential.join(':')))
    }
    return confirmed
  },

  /** Whether the person proved with a finger that the kept credentials are theirs to use. */
  signIn(): Promise<boolean> {
    return confirm('Login with Fingerprint')
  },
}

/** The device's own code is no substitute for the finger. */
async function confirm(purpose: string): Promise<boolean> {
  if (platform.name === 'browser') return false
  const title = `${keys.get('loginUsername')} ${purpose}`
  const { NativeBiometric } = await service()
  return NativeBiometric.verifyIdentity({ title, reason: title, useFallback: false }).then(
    () => true,
    (failure: Error) => {
      log.message(`Fingerprint: ${failure.message}`)
      return false
    },
  )
}
