import { address } from '@/core/addresses'
import { keys, sessionKeys } from '@/core/keys'
import { isSignedIn } from '@/core/session'
import { recordAddress } from '@/shared/application/navigation/modules'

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
  const redirect = keys.get('loginRedirectPath')
  const sent = !kept && redirect ? withParameters(redirect) : ''
  keys.remove('previousLocation', 'previousLocationOf', 'loginRedirectPath', 'loginRedirectParams')
  return kept || sent || fragment.replace('#', '') || '/'
}

/**
 * The address with what its screen wants to know: the record or the part of a list that is meant. Other parameters are
 * stored; nobody is made somebody else this way.
 */
function withParameters(path: string): string {
  const sent = keys.read<{ key: string; value: string }[]>('loginRedirectParams')
  if (!Array.isArray(sent)) return path
  const parameters = Object.fromEntries(sent.map(({ key, value }) => [key, value]))
  const { pushItemId, moduleId, listType, headerMessageId, headerMessageType, ...others } = parameters
  for (const [key, value] of Object.entries(others)) if (!sessionKeys.includes(key)) keys.set(key, value)
  const record = pushItemId && moduleId && recordAddress(moduleId, pushItemId)
  const part = { type: listType || headerMessageType || undefined, id: headerMessageId || undefined }
  return record || address(path, part)
}
