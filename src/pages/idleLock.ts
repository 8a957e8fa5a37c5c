import { same } from '@/core/compare'
import { configuration } from '@/core/configuration'
import { keys } from '@/core/keys'
import { lockSession } from '@/core/lastSession'
import { pages } from '@/core/pages'
import { Screen } from '@/core/screen'
import { hasSession, isHeld, rememberPlace } from '@/core/session'
import { resolveHome } from '@/shared/application/navigation/home'
import { router } from '@/shared/application/navigation/router'
import { idleEnd } from '@/shared/application/security/idle'
import { signOut } from '@/shared/application/session/signOut'

const WARNING = 30

/**
 * Protects a device that nobody uses: counts down at the end of the idle period, then asks for the PIN, or signs
 * those out who have none. What counts is the time of the last touch, on whatever page of this device it was.
 */
export class IdleLock extends Screen {
  /** The seconds left, once they are few. */
  countdown?: number
  private ending = false

  /** The page opens; for a device that lay unused too long that comes too late. */
  start(): void {
    this.touch()
    this.every(1000, () => this.tick())
    for (const event of ['click', 'keydown']) {
      const touched = (happened: Event) => this.touch(happened)
      addEventListener(event, touched, { capture: true })
      this.until(() => removeEventListener(event, touched, { capture: true }))
    }
  }

  private get end(): number {
    return idleEnd(configuration.get('userInfo'))
  }

  private touch(event?: Event): void {
    if (!hasSession() || !isHeld()) return
    if (Date.now() >= this.end) {
      event?.preventDefault()
      event?.stopPropagation()
      // A sign-out that failed meanwhile is tried again.
      this.ending = false
      void this.lock()
    } else {
      keys.set('lastTouchTimeStamp', Date.now())
      this.countdown = undefined
      this.ending = false
    }
  }

  private tick(): void {
    if (this.ending) return
    if (!isHeld()) return
    const now = Date.now()
    // With a clock that was set back, the device would lie open for as long.
    if (Number(keys.get('lastTouchTimeStamp')) > now) keys.set('lastTouchTimeStamp', now)
    const left = Math.ceil((this.end - now) / 1000)
    this.countdown = left <= WARNING ? Math.max(left, 0) : undefined
    if (left <= 0) void this.lock()
  }

  /** The time is over. Without a network nobody can be signed out; then the next touch starts anew. */
  private async lock(): Promise<void> {
    if (this.ending) return
    this.ending = true
    this.countdown = 0
    if (same(keys.get('is_pin_allowed'), 0)) {
      keys.set('lastTouchTimeStamp', Date.now())
      await signOut().then(keepPlace, () => {})
    } else {
      lockSession(this.end)
      keepPlace()
      pages.open('signIn')
    }
  }
}

/** People go on where they were. Those who were at home may be sent elsewhere by their sign-in. */
function keepPlace(): void {
  const { fullPath } = router.currentRoute.value
  if (![resolveHome(), '/dashboard'].includes(fullPath)) rememberPlace()
}

export const idleLock = new IdleLock()
