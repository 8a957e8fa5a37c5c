import { onScopeDispose, reactive, ref, type Ref } from 'vue'

const MINUTE = 60_000

/** By how many minutes the server's clock is ahead of the device's. Answers on their way make no difference. */
export const clock = reactive({ ahead: 0 })

/** Takes over when the server answered, as an answer says. */
export function compareClocks(answered: string | null): void {
  const minutes = Math.round((Date.parse(answered ?? '') - Date.now()) / MINUTE)
  if (!Number.isNaN(minutes)) clock.ahead = Math.abs(minutes) > 2 ? minutes : 0
}

/** What the server's clock said when the device's had a time, in milliseconds. */
export const byRightClock = (time: number) => new Date(time + clock.ahead * MINUTE)

/** The present by the server's clock, also where the device's own is wrong. */
export const present = () => byRightClock(Date.now())

/** The same for as long as somebody looks: a control room has a page open for days. */
export function useNow(): Ref<Date> {
  const now = ref(present())
  const timer = setInterval(() => (now.value = present()), 12_000)
  onScopeDispose(() => clearInterval(timer))
  return now
}
