import { keys } from './keys'
import { pages } from './pages'
import { parseAddress } from './parseAddress'

/** Whether somebody was let in on this device, and no lock has come since. */
export function hasSession(): boolean {
  return !keys.get('locked') && keys.get('loginUsername') !== '' && keys.get('token') !== ''
}

/** Whether the main page may open: it waits for the last step of the sign-in. */
export const isSignedIn = () => hasSession() && !keys.get('stepsLeft')

/** The headers that prove who asks. They go to the configured services only. */
export function sessionHeaders(): Record<string, string> {
  const token = keys.get('token')
  const apiKey = keys.get('x-api-key')
  if (!token) return {}
  return {
    Authorization: token,
    ...(apiKey && { 'x-api-key': apiKey, 'x-org-id': keys.get('SITE_ID') }),
  }
}

/** The session goes to our own server alone, whatever address a record names. */
export function isOurs(url: string): boolean {
  const own = parseAddress(APP_CONFIG.apiURL)
  return !!own && parseAddress(url)?.origin === own.origin
}

/** The server no longer accepts the session: remember where the user was and ask them to sign in again. */
export function endSession(): void {
  if (pages.current !== 'main') return
  keys.set('isErrorLoginPrompt', 'true')
  rememberPlace()
  pages.open('signIn')
}

/** Whoever has to sign in again gets back to where they are now; somebody else who signs in then does not. */
export function rememberPlace(): void {
  if (keys.get('previousLocation')) return
  keys.set('previousLocation', location.hash)
  keys.set('previousLocationOf', keys.get('userId'))
}

/**
 * Starts the page anew when somebody else signs in in another window: what is done here would count as theirs. They
 * don't get to where the earlier person was.
 */
export function belongToOnePerson(): void {
  const owner = keys.get('userId')
  addEventListener('storage', ({ key, newValue }) => {
    if (key === 'userId' && newValue && newValue !== owner) pages.open(pages.current)
  })
}
