import { same } from '@/core/compare'
import type { Code } from '@/core/configuration'
import type { Id } from '@/core/ids'
import { keys } from '@/core/keys'
import { beginSession } from '@/core/lastSession'
import { endSessionOfOthers } from '@/core/logOut'
import { renewHold } from '@/core/session'

/** What the server says of a person whom it let in. */
export interface SignInAnswer {
  token: string
  user_id: Id
  SITE_ID: Id
  display_firstname: string
  display_lastname: string
  access_level: Code
  access_level_name: string
  is_manage: Code
  is_pin_available: Code
  is_pin_allowed: Code
  is_fingerprint_allowed: Code
  display_security_question: Code
  enabled_change_password: Code
  incident_version: Code
  bookmark: Code
  loginRedirectPath?: string
  loginRedirectParams?: { key: string; value: string }[]
}

/** Entries that only sometimes apply: they never outlive an answer without them. */
const passing = [
  'display_security_question',
  'enabled_change_password',
  'loginRedirectPath',
  'loginRedirectParams',
  'locked',
  'stepsLeft',
  'isErrorLoginPrompt',
]

/** Whether the person who signed in last may use a PIN and has one. */
export const hasPin = () => same(keys.get('is_pin_allowed'), 1) && same(keys.get('is_pin_available'), 1)

/**
 * Keeps the session for the pages to come. The answer to a PIN may say less of the person than the one to a password:
 * what it leaves out stays, unless it was said of somebody else. While steps are left, it sends what waits, but opens
 * nothing.
 */
export function storeSession(answer: Partial<SignInAnswer>, stepsLeft?: 1): void {
  const { user_id, loginRedirectParams } = answer
  // Somebody may have only one name, or none.
  const names = [answer.display_firstname, answer.display_lastname].filter(Boolean)
  keys.remove(...passing)
  if (user_id) endSessionOfOthers(user_id)
  beginSession({
    stepsLeft,
    token: `Bearer ${answer.token}`,
    userId: user_id,
    staffId: user_id,
    SITE_ID: answer.SITE_ID,
    loginUsername: names[0] ?? (keys.get('loginUsername') || answer.access_level_name),
    fullUsername: names.length ? names.join(' ') : undefined,
    userAccessName: answer.access_level_name,
    access_level: answer.access_level,
    is_manager: answer.is_manage,
    is_pin_available: answer.is_pin_available,
    is_pin_allowed: answer.is_pin_allowed,
    is_fingerprint_allowed: answer.is_fingerprint_allowed,
    bookmarkOnVOD: answer.bookmark,
    lastTouchTimeStamp: Date.now(),
    display_security_question: same(answer.display_security_question, 1) ? 1 : undefined,
    enabled_change_password: same(answer.enabled_change_password, 1) ? 1 : undefined,
    loginRedirectPath: answer.loginRedirectPath,
    loginRedirectParams: loginRedirectParams && JSON.stringify(loginRedirectParams),
  })
  renewHold()
}
