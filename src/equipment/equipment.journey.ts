/*
 * Walks through the equipment register in a browser: adds a radio, finds it by part of its asset
 * number, and adds a note with a photo from the row's actions. Each step needs what the one before
 * it saved.
 */
import { expect } from 'vitest'
import { journey } from '../../tests/support/journey'
import { pickFiles } from '../../tests/support/pick'

journey(
  'Somebody adds a radio, finds it again and puts a note with a photo on it',
  async ({ page, signIn }) => {
    await signIn({ route: '/Equipment' })
    await page.getByRole('link', { name: 'Add equipment' }).click()
    await page.getByRole('combobox', { name: /^Category/ }).click()
    await page.getByRole('option', { name: 'Radios' }).click()
    await page.getByLabel('Title').fill('Tower radio')
    await page.getByLabel('Asset number').fill('RD-4711')
    await page.getByRole('button', { name: 'Save' }).click()
    // The search below needs the stored radio, so the journey waits for this message first.
    await page.getByText('Equipment added successfully.').waitFor()

    await page.getByRole('searchbox').fill('4711')
    const row = page.getByRole('listitem').filter({ hasText: 'Tower radio' })
    await row.getByText('Radios').waitFor()
    await row.getByRole('button', { name: 'Actions' }).click()
    await page.getByText('Add note').click()
    await page.getByLabel('Message').fill('Antenna is loose.')
    await pickFiles(page.getByRole('button', { name: 'Add photo' }))
    await page.getByRole('button', { name: 'Save comment' }).click()
    await page.getByText('Your note has been added.').waitFor()

    await page.getByRole('link', { name: /Tower radio/ }).click()
    await page.getByText('Antenna is loose.').waitFor()
    // `count` doesn't wait for anything to appear, so the note's text has to be awaited before it.
    // The exact name and the 1 make sure that the photo is there just once.
    expect(await page.getByRole('button', { name: 'Open logo_zezararuraz.png', exact: true }).count()).toBe(1)
  },
)
