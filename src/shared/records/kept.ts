import type { Id } from '@/core/ids'
import { keys } from '@/core/keys'
import { getNotificationCount } from '@/shared/application/feeds/counts'
import { opened } from '@/shared/application/navigation/router'

const MOST = 30
const screens = new Map<string, object>()

/**
 * What a screen shows, as it was, for whoever goes back to it. Opened from a menu or a link it starts anew, and it ends
 * with the page, so nobody who signs in later finds it.
 */
export function useKept<State extends object>(name: string, make: () => State): State {
  const key = `${opened.value} ${name}`
  const state = (screens.get(key) as State | undefined) ?? make()
  screens.delete(key)
  screens.set(key, state)
  if (screens.size > MOST) screens.delete(screens.keys().next().value!)
  return state
}

/**
 * Keeps something beside the address, where it outlives a reload of the page. A later screen at the same address, such
 * as one opened from the menu, finds only what was handed over to it, and so does the next person on this device.
 */
export function besideAddress<Value extends object>(name: string) {
  const owner = `${name}Of`
  const here = () => `${keys.get('userId')} ${opened.value}`
  return {
    read(): Value | undefined {
      const state = (globalThis.history?.state ?? {}) as Record<string, unknown>
      const isOwn = (state[owner] ?? here()) === here()
      return isOwn && state[name] ? (JSON.parse(String(state[name])) as Value) : undefined
    },
    write(value: Value | undefined): void {
      const kept = { [name]: value && JSON.stringify(value), [owner]: here() }
      globalThis.history?.replaceState({ ...history.state, ...kept }, '')
    },
  }
}

/** The name under which the page of a record is kept. */
export const recordName = (role: string, id: Id) => `${role} record ${id}`

/** Forgets what is no longer true: whoever goes back there waits for how it is now. */
export function forgetKept(name: string): void {
  for (const key of [...screens.keys()]) {
    if (key.endsWith(` ${name}`)) screens.delete(key)
  }
}

/**
 * Brings kept screens of a name up to date before somebody goes back to them: one of their records has changed. So may
 * have how much there is to do.
 */
export function renewKept(name: string): void {
  void getNotificationCount()
  forKept<{ renew?(): unknown }>(name, (state) => state.renew?.())
}

/** Does something with all kept screens of a name. */
export function forKept<State extends object>(name: string, work: (state: State) => unknown): void {
  for (const [key, state] of screens) if (key.endsWith(` ${name}`)) work(state as State)
}
