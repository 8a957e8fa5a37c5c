const locks = globalThis.navigator?.locks as LockManager | undefined
/** What this page has open, each with what lets other pages open it again. */
const claims = new Map<string, () => void>()

/** Takes something for this page; tells whether no other page of this browser has it. */
export function claim(name: string): Promise<boolean> {
  return new Promise((resolve) => {
    if (!locks || claims.has(name)) return resolve(true)
    void locks.request(name, { ifAvailable: true }, (lock) => {
      resolve(!!lock)
      return lock && new Promise<void>((end) => claims.set(name, end))
    })
  })
}

export function release(name: string): void {
  claims.get(name)?.()
  claims.delete(name)
}
