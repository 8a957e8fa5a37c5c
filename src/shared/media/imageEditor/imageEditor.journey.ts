/*
 * Drives the picture editor in a browser, from choosing a file to the picture on the page. One
 * journey withholds the editor's script and expects the picture to be added all the same; the
 * other delays the script, gives a picture up, then edits one and saves it.
 */
import { setTimeout } from 'node:timers/promises'
import type { Page } from 'playwright-core'
import { expect } from 'vitest'
import { journey } from '../../../../tests/support/journey'
import { pickFiles } from '../../../../tests/support/pick'

const choose = (page: Page) => pickFiles(page.getByRole('button', { name: 'Add photo' }))

journey('A picture is added as it is where the network does not bring the editor', async ({ page }) => {
  // The handler neither continues nor aborts the request, so the script stays pending instead of
  // failing. The route has to stand before the page is opened.
  await page.route(/assets\/ImageEditor-/, () => {})
  await page.goto('dev.html#/ImageEditor')
  await choose(page)
  await page.getByRole('button', { name: 'Save' }).click()
  await page.getByRole('button', { name: 'Open logo_zezararuraz.png' }).waitFor()
})

journey(
  'Somebody cuts and turns a picture before adding it, also where the editor is slow to come',
  async ({ page }) => {
    await page.route(/assets\/ImageEditor-/, async (editor) => {
      await setTimeout(400)
      await editor.continue()
    })
    await page.goto('dev.html#/ImageEditor')
    await choose(page)
    await page.getByRole('button', { name: "Don't add this picture" }).click()
    await page.getByRole('toolbar').waitFor({ state: 'detached' })
    expect(await page.getByRole('button', { name: /^Open/ }).count()).toBe(0)

    await choose(page)
    await page.getByRole('button', { name: 'Right edge' }).press('Shift+ArrowLeft')
    await page.getByRole('button', { name: 'Rotate' }).click()
    await page.getByRole('button', { name: 'To the right' }).click()
    await page.getByRole('button', { name: 'Draw' }).click()
    await page.getByRole('img', { name: 'The edited picture' }).click()
    // What a phone without memory answers is no picture.
    await page.evaluate(() => {
      const { prototype } = HTMLCanvasElement
      const { toDataURL } = prototype
      // The replacement puts the real method back as it answers, so only the first call yields the
      // empty 'data:,' and the second Save gets a true picture.
      prototype.toDataURL = () => ((prototype.toDataURL = toDataURL), 'data:,')
    })
    await page.getByRole('button', { name: 'Save' }).click()
    await page.getByText('too little memory').waitFor()
    await page.getByRole('button', { name: 'Save' }).click()
    await page.getByRole('button', { name: 'Open logo_zezararuraz.png' }).click()
    const [width, height] = await page
      .getByRole('img', { name: 'logo_zezararuraz.png' })
      .evaluate(async (image: HTMLImageElement) => {
        // The natural size can be relied on only once the picture is decoded.
        await image.decode()
        return [image.naturalWidth, image.naturalHeight]
      })
    // The right edge was moved in before the turn, so the cut shows in the height, while the width
    // is the side left whole.
    expect(width).toBe(256)
    expect(height).toBeLessThan(240)
  },
)
