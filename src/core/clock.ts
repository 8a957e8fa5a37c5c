import { onScopeDispose, reactive, ref, type Ref } from 'vue'
import { keys } from './keys'

const MINUTE = 60_000
/** What is kept of the last answer. */
const NAME = 'clock'

/** By how many minutes the server's clock is ahead of the device's, and until when by the latter that counts. */
const clock = reactive({ ahead: 0, until: Infinity })

/** Takes over when the server answered, as an answer says. Answers on their way make no difference. */
export function compareClocks(answered: string | null, came = Date.now()): void {
  const time = Date.parse(answered ?? '')
  if (Number.isNaN(time)) return
  const minutes = Math.round((time - came) / MINUTE)
  Object.assign(clock, { ahead: Math.abs(minutes) > 2 ? minutes : 0, until: Infinity })
  try {
    keys.write(NAME, { ahead: clock.ahead, until: time })
  } catch {
    // A device that is full still gets its answers.
  }
}

/**
 * For a page that opens without a network: a clock that lies before the server's last answer is still wrong. Any other
 * may have been put right since.
 */
export const recallClock = () => void Object.assign(clock, keys.read(NAME))

/** By how much the device's clock differs from one that nobody can set. */
const setting = () => Date.now() - performance.now()
let before = setting()

/** Whoever reads that the clock is wrong puts it right, and comes back to a page that may have no network. */
function noticeSetting(): void {
  const now = setting()
  const moved = (now - before) / MINUTE
  before = now
  if (clock.ahead && Math.abs(moved - clock.ahead) < 2) recallClock()
}
globalThis.document?.addEventListener('visibilitychange', noticeSetting)
for (const event of ['blur', 'focus']) globalThis.addEventListener?.(event, noticeSetting)

const aheadAt = (time: number) => (time < clock.until ? clock.ahead : 0)

export const isClockWrong = () => aheadAt(Date.now()) !== 0

/** What the server's clock said when the device's had a time, in milliseconds. */
export const byRightClock = (time: number) => new Date(time + aheadAt(time) * MINUTE)

/** The present by the server's clock, also where the device's own is wrong. */
export const present = () => byRightClock(Date.now())

/** The same for as long as somebody looks: a control room has a page open for days. */
export function useNow(): Ref<Date> {
  const now = ref(present())
  const timer = setInterval(() => (now.value = present()), 12_000)
  onScopeDispose(() => clearInterval(timer))
  return now
}
