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

/** What this page belongs to; nothing on pages that take whatever session there is. */
let own: { userId: string; token: string } | undefined

/**
 * Binds the page to the session that there is: the main page when it opens, the sign-in page also with each sign-in.
 * What is done here must never count as somebody else's, who signs in in another window.
 */
export function holdSession(): void {
  if (!own) addEventListener('storage', () => void isHeld())
  own = { userId: keys.get('userId'), token: keys.get('token') }
}

/** Whom the page belongs to, whoever has signed in elsewhere since. */
export const holder = () => own?.userId ?? keys.get('userId')

/** The same after a sign-in of this page's own. */
export const renewHold = () => own && holdSession()

/**
 * Whether the page may still send something. When its session is locked, has ended or is another by now, here or in
 * another window, it gives way to the page that is due.
 */
export function isHeld(): boolean {
  if (!own) return true
  const userId = keys.get('userId')
  const isOthers = userId !== '' && userId !== own.userId
  const isMain = pages.current === 'main'
  // They don't get to where the earlier person was.
  if (isOthers) pages.open(pages.current)
  else if (isMain && !hasSession()) pages.open('signIn')
  else if (isMain && keys.get('token') !== own.token) {
    // The same person signed in anew, and goes on here too.
    if (isSignedIn()) rememberPlace()
    pages.open(isSignedIn() ? 'main' : 'signIn')
  }
  return isMain ? !pages.next : !isOthers
}
