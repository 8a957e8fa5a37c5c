/*
 * Walks through the vehicle form in a browser, as somebody adding and editing would. The first
 * journey stores a vehicle with a picture, changes it, then drops another change. The second holds
 * the request of a save back, so that leaving can be tried while it is still on its way.
 */
import type { Route } from 'playwright-core'
import { expect } from 'vitest'
import { journey } from '../../tests/support/journey'
import { pickFiles } from '../../tests/support/pick'

journey(
  'Somebody adds a vehicle with a picture, changes its colour and gives up a second change',
  async ({ page, signIn }) => {
    await signIn({ route: '/vehicle' })
    await page.getByRole('link', { name: 'Add vehicle' }).click()
    await page.getByLabel('Plate', { exact: true }).fill('KQ12 ABC')
    await page.getByLabel('Colour').fill('Red')
    await pickFiles(
      page.getByRole('group', { name: 'Profile picture' }).getByRole('button', { name: 'Add photo' }),
    )
    await page.getByRole('button', { name: 'Save' }).click()
    await page.getByText('Vehicle added successfully.').waitFor()
    await page.getByRole('heading', { name: 'KQ12 ABC', level: 1 }).waitFor()
    // The element may be there before its file is: the natural width stays 0 until the picture has
    // really been loaded, so that is what gets polled.
    const picture = page.getByRole('img', { name: 'logo_zezararuraz.png' })
    await expect
      .poll(() => picture.evaluate((image: HTMLImageElement) => image.naturalWidth))
      .toBeGreaterThan(0)

    await page.getByRole('link', { name: 'Edit' }).click()
    await page.getByLabel('Colour').fill('Purple')
    await page.getByRole('button', { name: 'Save' }).click()
    await page.getByText('Vehicle details updated successfully.').waitFor()
    await page.getByText('Purple').waitFor()

    await page.getByRole('link', { name: 'Edit' }).click()
    await page.getByLabel('Colour').fill('Pink')
    // Going back with an unsaved change raises a question. Staying must keep the typed Pink, while
    // Cancel and then Discard must bring back the stored Purple.
    await page.goBack()
    await page.getByRole('button', { name: 'Stay here' }).click()
    await page.getByRole('alertdialog').waitFor({ state: 'detached' })
    expect(await page.getByLabel('Colour').inputValue()).toBe('Pink')
    await page.getByRole('button', { name: 'Cancel' }).click()
    await page.getByRole('button', { name: 'Discard' }).click()
    await page.getByText('Purple').waitFor()

    // One step back from the record has to reach the list, not one of the forms opened on the way.
    await page.goBack()
    await page.getByRole('listitem').filter({ hasText: 'KQ12 ABC' }).getByText('Purple').waitFor()
  },
)

journey(
  'Somebody who goes back while a vehicle is being saved gets there once it is',
  async ({ page, signIn }) => {
    await signIn({ route: '/vehicle' })
    const save = async (answer: 'continue' | 'abort') => {
      // The promise's own resolver serves as the route handler, so the request waits until the
      // test continues or aborts it. The handler works once, and the next save sets up its own. It
      // must be in place before Save is pressed.
      const sent = new Promise<Route>((asked) => page.route('**/insertvehicle', asked, { times: 1 }))
      await page.getByRole('button', { name: 'Save' }).click()
      const route = await sent
      await page.goBack()
      await page.getByText('This is still being saved.').waitFor()
      await route[answer]()
      await page.getByRole('alertdialog').waitFor({ state: 'detached' })
    }
    await page.getByRole('link', { name: 'Add vehicle' }).click()
    await page.getByLabel('Plate', { exact: true }).fill('KQ12 ABC')
    // After a failed save the form stays open with its plate, although going back was asked for.
    // Only the successful one below ends at the list.
    await save('abort')
    await page.getByText('No connection').waitFor()
    expect(await page.getByLabel('Plate', { exact: true }).inputValue()).toBe('KQ12 ABC')

    await save('continue')
    await page.getByText('Vehicle added successfully.').waitFor()
    await page.getByRole('listitem').filter({ hasText: 'KQ12 ABC' }).waitFor()
  },
)
