import { keys, sessionKeys } from '@/core/keys'
import { isSignedIn } from '@/core/session'

/**
 * Keeps the address that the page was opened at until somebody is in: `#/offenderView` of a link in a mail outlives
 * the sign-in. The pages below "#/dashboard" are kept only for those who have to sign in first.
 */
export function keepLink(fragment: string): void {
  const isHome = fragment.startsWith('#/dashboard') && (isSignedIn() || fragment === '#/dashboard')
  if (fragment.length <= 2 || isHome) return
  keys.set('previousLocation', fragment)
  // A lock may come before the page has opened there, and then somebody else.
  keys.set('previousLocationOf', isSignedIn() ? keys.get('userId') : '')
}

/** Where the page opens: at a kept link, else where the sign-in sent the person, else at the address as it is. */
export function firstAddress(fragment: string): string {
  const owner = keys.get('previousLocationOf')
  const kept = !owner || owner === keys.get('userId') ? keys.get('previousLocation').replace('#', '') : ''
  const sent = keys.get('loginRedirectPath')
  if (!kept && sent) storeParameters()
  keys.remove('previousLocation', 'previousLocationOf', 'loginRedirectPath', 'loginRedirectParams')
  return kept || sent || fragment.replace('#', '') || '/'
}

/** What the screen that the sign-in sends somebody to wants to know. Nobody is made somebody else this way. */
function storeParameters(): void {
  const parameters = keys.read<{ key: string; value: string }[]>('loginRedirectParams')
  if (!Array.isArray(parameters)) return
  for (const { key, value } of parameters) if (!sessionKeys.includes(key)) keys.set(key, value)
}
