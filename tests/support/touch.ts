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

/** Moves two fingers apart, which enlarges what is between them. */
export async function spread(page: Page, { x, y }: { x: number; y: number }): Promise<void> {
  const screen = await page.context().newCDPSession(page)
  const touch = (type: 'touchStart' | 'touchMove' | 'touchEnd', ...ways: number[]) =>
    screen.send('Input.dispatchTouchEvent', {
      type,
      touchPoints: ways.map((way, id) => ({ x: x + way, y, id })),
    })
  await touch('touchStart', -20)
  await touch('touchStart', -20, 20)
  for (let way = 30; way <= 120; way += 10) await touch('touchMove', -way, way)
  await touch('touchEnd')
}

/** Draws with a pen, through these points. */
export async function drawByPen(page: Page, ...points: { x: number; y: number }[]): Promise<void> {
  const screen = await page.context().newCDPSession(page)
  const pen = (type: 'mousePressed' | 'mouseMoved' | 'mouseReleased', point: { x: number; y: number }) =>
    screen.send('Input.dispatchMouseEvent', {
      type,
      ...point,
      button: 'left',
      buttons: 1,
      pointerType: 'pen',
    })
  await pen('mousePressed', points[0])
  for (const point of points) await pen('mouseMoved', point)
  await pen('mouseReleased', points.at(-1)!)
}
