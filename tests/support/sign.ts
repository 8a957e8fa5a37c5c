import type { Locator } from 'playwright-core'

/** Draws initials with the mouse on the only pad within, and waits until they count. */
export async function sign(within: Locator): Promise<void> {
  const pad = within.locator('canvas')
  await pad.scrollIntoViewIfNeeded()
  const { x, y } = (await pad.boundingBox())!
  const { mouse } = within.page()
  await mouse.move(x + 60, y + 120)
  await mouse.down()
  for (const [right, down] of [
    [80, 60],
    [100, 120],
    [120, 60],
    [140, 120],
  ])
    await mouse.move(x + right, y + down, { steps: 4 })
  await mouse.up()
  await within.getByRole('img', { name: 'Signed', exact: true }).waitFor()
}
