/*
 * Follows one user in the browser from an incident to its venue, where they reorder the
 * keyholders, correct the telephone number and add a picture. The steps build on each other: the
 * order that one click makes is checked again after saving and reloading.
 */
import { expect } from 'vitest'
import { journey } from '../../tests/support/journey'
import { pickFiles } from '../../tests/support/pick'

journey(
  'Somebody finds out from an incident whom to call for the keys, and corrects the venue',
  async ({ page, service, signIn }) => {
    const [gate, parking] = ['Harbour Gate Centre', 'Quayside Car Park'].map(
      (name) => service.store.one<{ id: number }>('SELECT id FROM venues WHERE name = ?', [name])!.id,
    )
    const { id } = service.store.one<{ id: number }>(
      'SELECT id FROM incidents WHERE org_id = 655 AND category_id = 1 AND status <> 5 ORDER BY id LIMIT 1',
    )!
    // The incident needs its venues before it is opened. `venue_id` holds the first one,
    // `venue_ids` a JSON list of both.
    service.store.run('UPDATE incidents SET venue_id = ?, venue_ids = ? WHERE id = ?', [
      ...[gate, JSON.stringify([gate, parking]), id],
    ])
    await signIn({ route: `/incident/${id}/detail` })
    await page.getByRole('button', { name: 'Harbour Gate Centre, SO14' }).click()
    await page.getByRole('heading', { name: 'Harbour Gate Centre', level: 1 }).waitFor()

    const holders = page.getByRole('region', { name: 'Keyholders' }).getByRole('listitem')
    // Keeps the first word of each name, which is enough to tell the order.
    const called = async () =>
      (await holders.locator('strong').allTextContents()).map((name) => name.split(' ')[0])
    await expect.poll(called).toEqual(['Dana', 'Nia', 'Mara'])
    await holders.first().getByRole('link', { name: 'Work mobile 07700' }).waitFor()
    await page.getByRole('button', { name: 'Call Mara Osei earlier' }).click()
    await expect.poll(called).toEqual(['Dana', 'Mara', 'Nia'])

    await page.getByRole('link', { name: 'Edit' }).click()
    // Ten characters with the space, the fewest that the form takes.
    await page.getByLabel('Telephone').fill('01632 9601')
    await pickFiles(page.getByRole('button', { name: 'Add a picture' }))
    await page.getByRole('button', { name: 'Save' }).click()
    await page.getByText('Venue updated successfully.').waitFor()
    await page.getByRole('link', { name: '01632 9601' }).waitFor()
    await page.getByRole('img', { name: 'logo_zezararuraz.png' }).waitFor()
    await page.reload()
    await expect.poll(called).toEqual(['Dana', 'Mara', 'Nia'])
    await page.getByText('Solent Coast').waitFor()

    // Whoever presses Back twice in a hurry gets two screens back.
    await page.getByRole('link', { name: 'Edit' }).click()
    await page.getByLabel('Telephone').waitFor()
    // Both steps are started inside the page, so that the second doesn't wait until the first has
    // finished loading, as separate calls from the test might.
    await page.evaluate('history.back(); setTimeout(() => history.back())')
    await page.waitForURL(/incident/)
    await page.getByRole('button', { name: 'Harbour Gate Centre, SO14' }).waitFor()
  },
)
