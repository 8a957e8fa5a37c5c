import type { Page } from 'playwright-core'

/** Moves a finger over the screen, from point to point. */
export async function drag(page: Page, ...[first, ...others]: { x: number; y: number }[]): Promise<void> {
  const screen = await page.context().newCDPSession(page)
  const touch = (type: 'touchStart' | 'touchMove' | 'touchEnd', ...touchPoints: { x: number; y: number }[]) =>
    screen.send('Input.dispatchTouchEvent', { type, touchPoints })
  await touch('touchStart', first)
  for (const point of others) await touch('touchMove', point)
  await touch('touchEnd')
}
