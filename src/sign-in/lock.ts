import { same } from '@/core/compare'
import { configuration } from '@/core/configuration'
import { comparePin, hasLastPin, type Compared } from '@/core/device/lastPin'
import { keys } from '@/core/keys'
import { isLastAccepted } from '@/core/lastSession'
import { answersSoon } from '@/core/network'
import { FailedRequest } from '@/core/requests'
import type { RequestType } from '@/core/requestTypes'
import { hasConfiguration } from '@/shared/device/download/download'
import type { Pane } from './flow'
import { hasPin } from './session'

const LOCK_PERIOD = 8 * 60 * 60 * 1000

/** Within eight hours of the last touch, the PIN is enough for those who may use one. */
export function openingPane(now = Date.now()): Pane {
  const touched = Number(keys.get('lastTouchTimeStamp'))
  const locked = keys.get('loginTimeStamp') && touched && now < touched + LOCK_PERIOD
  if (!locked || !same(keys.get('is_pin_allowed'), 1)) return 'sign-in'
  return same(keys.get('enabled_change_password'), 1) ? 'change-password' : 'pin'
}

export const takesPin = () => hasPin() && openingPane() === 'pin'

/** Nobody waits long for a network that carries nothing while the device itself may let them in. */
export async function expectAnswer(requestType: RequestType): Promise<void> {
  const isNeeded = !takesPin() || !(await hasLastPin())
  if (!isNeeded && !(await answersSoon())) throw new FailedRequest(requestType, 0, 'timeout', '', {})
}

/** What the device knows of somebody who wants back to their work while the server can't be asked. */
export interface Claim {
  pin: Compared
  takesPin: boolean
  token: string
  /** The server let them in last, and has not refused them since. */
  isAccepted: boolean
  hasConfiguration: boolean
  /** What the sign-in still wants of them. */
  stepsLeft: string
  enabled_change_password: string
  display_security_question: string
}

/** The right PIN opens what is locked, where nothing speaks against it that only the server can settle. */
export function opensLock(claim: Claim): boolean {
  const isIn = claim.token !== '' && claim.isAccepted && claim.hasConfiguration
  const isDue = claim.stepsLeft || claim.enabled_change_password || claim.display_security_question
  return claim.pin === 'right' && claim.takesPin && isIn && !isDue
}

/** Tries a PIN without the server, which counts. */
export async function claimWith(pin: string): Promise<Claim> {
  const compared = await comparePin(pin)
  await configuration.load().catch(() => {})
  return {
    pin: compared,
    takesPin: takesPin(),
    token: keys.get('token'),
    isAccepted: await isLastAccepted(),
    hasConfiguration: hasConfiguration(),
    stepsLeft: keys.get('stepsLeft'),
    enabled_change_password: keys.get('enabled_change_password'),
    display_security_question: keys.get('display_security_question'),
  }
}
