/** What could not be brought up to date on the page that is open. */
const behind = new Set<() => unknown>()
/** When something was last found to be behind: answers to what was asked before tell nothing new. */
let found = 0
/** How many pages somebody has left. */
let left = 0

/**
 * Brings up to date what lies behind a change. What people don't see there they enter twice, so where `renew` resolves with
 * false, as nothing got through, it runs again with the next answer of the server, for as long as the page is open. The same
 * function does so once, however often it failed.
 */
export async function bringUpToDate(renew: () => unknown): Promise<void> {
  const page = left
  if ((await renew()) !== false || page !== left) return
  behind.add(renew)
  found = performance.now()
}

/** To be called when the server answers what was asked at some time. */
export function hearAnswer(asked: number): void {
  if (!behind.size || asked < found) return
  const again = [...behind]
  behind.clear()
  for (const renew of again) void bringUpToDate(renew)
}

/** To be called when somebody goes on to another page. */
export function leavePage(): void {
  left++
  behind.clear()
}
