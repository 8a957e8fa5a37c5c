/*
 * Drives the photo field of the development page in a real browser page, from picking files to the
 * large view and removal. Each journey loads the page anew and picks its own files. The first
 * follows buttons and messages, the second the touch gestures in the large view, where the same
 * drag must act differently once the picture is enlarged.
 */
import { expect } from 'vitest'
import { journey } from '../../../tests/support/journey'
import { pickFiles } from '../../../tests/support/pick'
import { drag, spread } from '../../../tests/support/touch'

const drawing =
  '<svg xmlns="http://www.w3.org/2000/svg" width="40" height="30"><rect width="40" height="30"/></svg>'
/**
 * The content is a drawing whatever the name says: the ending decides whether the field takes it,
 * and the type lets the browser draw it.
 */
const file = (name: string) => ({ name, mimeType: 'image/svg+xml', buffer: Buffer.from(drawing) })

journey('Somebody adds photos, looks at one and takes it away', async ({ page }) => {
  await page.goto('dev.html#/MediaField')
  const field = page.getByRole('group', { name: 'Photos of the goods' })

  await pickFiles(field.getByRole('button', { name: 'Add photo' }), [
    file('gate.jpg'),
    file('till.png'),
    file('tool.exe'),
  ])
  await field.getByText('.exe file type is not supported.').waitFor()

  await field.getByRole('button', { name: 'Open till.png' }).click()
  const picture = page.getByRole('img', { name: 'till.png' })
  // The width is 0 until the picture has loaded, hence the polling; 40 is the drawing's own width,
  // so its content really is shown.
  await expect.poll(() => picture.evaluate((image: HTMLImageElement) => image.naturalWidth)).toBe(40)
  await page.getByRole('button', { name: 'Close' }).click()
  // The next one opens also while the last one still fades out.
  await field.getByRole('button', { name: 'Open gate.jpg' }).click()
  await page.getByRole('img', { name: 'gate.jpg' }).waitFor()
  // The view that is fading out may still have its own button, so the last one is meant.
  await page.getByRole('button', { name: 'Close' }).last().click()

  // The next one has moved under the finger.
  await field.getByRole('button', { name: 'Remove gate.jpg' }).dblclick()
  await field.getByRole('button', { name: 'Open gate.jpg' }).waitFor({ state: 'detached' })
  // Had the second click taken away the next picture too, one fewer would be left.
  expect(await field.getByRole('button', { name: /^Open/ }).count()).toBe(3)
})

journey('A swipe turns to the next photo, and moves one that is enlarged', async ({ page }) => {
  await page.goto('dev.html#/MediaField')
  const field = page.getByRole('group', { name: 'Photos of the goods' })
  await pickFiles(field.getByRole('button', { name: 'Add photo' }), [file('gate.jpg'), file('till.png')])
  await field.getByRole('button', { name: 'Open gate.jpg' }).click()
  const [left, middle, right] = [100, 200, 300].map((x) => ({ x, y: 420 }))
  const [gate, till] = ['gate.jpg', 'till.png'].map((name) => page.getByRole('img', { name }))
  await gate.waitFor()
  await drag(page, right, left)
  await till.waitFor()
  await drag(page, left, right)
  await gate.waitFor()

  // Once enlarged, the drag that turned the page above only moves the picture, so gate.jpg stays
  // and till.png must not appear.
  await spread(page, middle)
  await expect.poll(() => page.evaluate(() => visualViewport!.scale)).toBeGreaterThan(1.5)
  await drag(page, right, left)
  await gate.waitFor()
  expect(await till.count()).toBe(0)
})
