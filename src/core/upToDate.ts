/** What could not be brought up to date, and the page that shows it. */
interface Behind {
  page?: string
  renew: () => unknown
}

let behind: Behind[] = []
/** When something was last found to be behind: answers to what was asked before tell nothing new. */
let found = 0

/** Without what its lists show, which changes while it is open. */
const openPage = () => globalThis.location?.hash.split('?')[0]

/**
 * Brings up to date what lies behind a change. What people don't see there they enter twice, so where `renew` resolves with
 * false, as nothing got through, it runs again with the next answer of the server, for as long as the page is open.
 */
export async function bringUpToDate(renew: () => unknown): Promise<void> {
  const page = openPage()
  if ((await renew()) !== false) return
  behind.push({ page, renew })
  found = performance.now()
}

/** To be called when the server answers what was asked at some time. */
export function hearAnswer(asked: number): void {
  if (!behind.length || asked < found) return
  const again = behind.filter(({ page }) => page === openPage())
  behind = []
  for (const { renew } of again) void bringUpToDate(renew)
}
