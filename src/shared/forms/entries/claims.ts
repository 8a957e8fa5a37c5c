interface Claim {
  letGo: () => void
  /** The browser takes a moment to free what was let go. */
  freed?: Promise<unknown>
}

const locks = globalThis.navigator?.locks as LockManager | undefined
/** What this page has. */
const claims = new Map<string, Claim>()
let freed: Promise<unknown> | undefined

// A page that the browser keeps after it was left would have them for as long.
globalThis.addEventListener?.('pagehide', () => [...claims.keys()].forEach(release))

/**
 * Takes something that is written down; tells whether no other form has it, in this page or another of the browser. For
 * so many milliseconds it waits for one that is about to close.
 */
export async function claim(name: string, patience = 0): Promise<boolean> {
  if (claims.has(name)) return false
  const mine: Claim = { letGo: () => {} }
  const held = new Promise<void>((letGo) => (mine.letGo = letGo))
  claims.set(name, mine)
  if (!locks) return true
  await freed
  const isFree = await new Promise<boolean>((resolve) => {
    const options = patience ? { signal: AbortSignal.timeout(patience) } : { ifAvailable: true }
    mine.freed = locks
      .request(name, options, (lock) => {
        resolve(!!lock)
        return lock && held
      })
      .catch(() => resolve(false))
  })
  if (!isFree && claims.get(name) === mine) claims.delete(name)
  return isFree
}

/** Whether a form has it right now. */
export async function isClaimed(name: string): Promise<boolean> {
  if (claims.has(name)) return true
  const { held = [] } = (await locks?.query()) ?? {}
  return held.some((lock) => lock.name === name)
}

export function release(name: string): void {
  const mine = claims.get(name)
  if (!mine) return
  mine.letGo()
  freed = mine.freed
  claims.delete(name)
}
