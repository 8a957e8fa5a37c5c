/*
 * Walks through the offender pages in a browser as two kinds of users do. The first journey adds a
 * record, corrects it, then adds a second one from its page and follows the link between them. The
 * second one reads with an account that may not add or edit. Each step waits for a heading or
 * message of the screen it leads to before the next one starts.
 */
import { expect } from 'vitest'
import { journey } from '../../tests/support/journey'
import { pickFiles } from '../../tests/support/pick'

journey(
  'A guard writes down an offender with photos and a tattoo, corrects the name and loses nothing',
  async ({ page, signIn }) => {
    await signIn({ route: '/offenderView' })
    await page.getByRole('link', { name: 'Add offender' }).click()
    await page.getByLabel('First name').fill('Ada')
    await page.getByLabel('Last name').fill('Sallow')
    const tattoos = page.getByRole('group', { name: 'Tattoos' })
    await tattoos.getByText('Yes').click()
    await page.getByLabel('Description').fill('A heron')
    for (let more = 0; more < 2; more++) await page.getByRole('button', { name: 'Add: Documents' }).click()
    // The next one moves up under the finger.
    const rows = page.getByRole('button', { name: /^Remove row \d: Documents/ })
    // If the second press also removed the row that has just moved up, one fewer than the expected
    // two would be left.
    await rows.first().dblclick({ delay: 80 })
    expect(await rows.count()).toBe(2)
    // The locator is resolved anew for each click, so it hits whichever row is first by then.
    for (let left = 2; left > 0; left--) await rows.first().click()
    await pickFiles(
      page.getByRole('group', { name: 'Profile picture' }).getByRole('button', { name: 'Add photo' }),
    )
    await page.getByRole('dialog').getByRole('button', { name: 'Save' }).click()
    await page.getByRole('dialog').waitFor({ state: 'detached' })
    await page.getByRole('button', { name: 'Save', exact: true }).dblclick()
    await page.getByText('Offender added successfully.').waitFor()
    await page.getByRole('heading', { name: 'Ada Sallow', level: 1 }).waitFor()

    await page.getByRole('link', { name: 'Edit' }).click()
    await page.getByLabel('Last name').fill('Sallow-Bright')
    await page.getByRole('button', { name: 'Save', exact: true }).click()
    await page.getByText('Offender details updated successfully.').waitFor()
    await page.getByRole('heading', { name: 'Ada Sallow-Bright', level: 1 }).waitFor()
    await page.getByText('A heron').waitFor()
    const picture = page.getByRole('img', { name: 'logo_zezararuraz.png' })
    // An image that is in the page but has not loaded, or failed to, has a natural width of 0, so
    // finding the element alone would prove nothing.
    await expect
      .poll(() => picture.evaluate((image: HTMLImageElement) => image.naturalWidth))
      .toBeGreaterThan(0)

    await page.reload()
    // Starting from the first offender's page is what links the two: once the second is saved, the
    // first appears on its page.
    await page.getByRole('button', { name: 'Link new' }).click()
    await page.getByRole('link', { name: 'Add offender' }).click()
    await page.getByLabel('Last name').fill('Crake')
    await page.getByRole('button', { name: 'Save', exact: true }).click()
    await page.getByRole('heading', { name: 'Crake', level: 1 }).waitFor()
    await page.getByRole('button', { name: 'Ada Sallow-Bright' }).click()
    await page.getByRole('dialog').getByText('A heron').waitFor()
    await page.getByRole('dialog').getByRole('button', { name: 'Close' }).first().click()
    await page.getByRole('button', { name: 'Report with this offender' }).dblclick()
    await page.getByText('Crake is part of this report.').waitFor()
  },
)

journey(
  'Somebody who may only read offenders looks for one and finds the list again',
  async ({ page, signIn }) => {
    await signIn({ email: 'lena.marsh@example.org', route: '/offenderView' })
    await page.getByText('All 128').waitFor()
    await page.getByRole('searchbox', { name: 'Name, clothes or marks' }).fill('frayne')
    const found = page.getByRole('link', { name: /Frayne/ }).first()
    // Without this wait the click could land on a row of the unfiltered list just before the
    // search replaces it.
    await page.getByText('All 128').waitFor({ state: 'detached' })
    await found.click()
    await page.getByRole('heading', { name: /Frayne/, level: 1 }).waitFor()
    // Counting doesn't wait, so this is only meaningful once the heading above has shown that the
    // record is there.
    expect(await page.getByRole('link', { name: 'Edit' }).count()).toBe(0)
    await page.getByRole('link', { name: 'Back' }).click()
    // Looked up afresh after going back, which shows that the list has a match to offer again.
    await found.waitFor()
    expect(await page.getByRole('link', { name: 'Add offender' }).count()).toBe(0)
  },
  'desktop',
)
