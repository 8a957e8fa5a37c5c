/*
 * Goes from the map to a county's list and to a single incident, and back each time, to see that
 * the map keeps what was searched for. The incident is taken from the store, so its reference and
 * id needn't be known beforehand.
 */
import { expect } from 'vitest'
import { journey } from '../../tests/support/journey'

journey(
  'Somebody finds an incident on the map, and those of a county in the list, and comes back to the map each time',
  async ({ page, service, signIn }) => {
    // Text has to match the whole name; a pattern matches as it is written.
    const button = (name: string | RegExp) =>
      page.getByRole('button', { name, exact: typeof name === 'string' })
    await signIn({ route: '/locationTracking' })
    await page.getByText('The map shows the latest incidents.').waitFor()
    await page.getByRole('switch', { name: 'County Boundary' }).click()
    // A phone has no room for the number of each.
    await button(/at \d+ places close together$/)
      .first()
      .waitFor()
    await page
      .getByRole('row', { name: /Hampshire/ })
      .getByText('Hampshire')
      .click()
    await page.getByText('Incidents in Hampshire').waitFor()
    await page
      .getByText(/IR-\d+/)
      .first()
      .waitFor()
    await page.goBack()
    await page.getByRole('row', { name: /Hampshire/ }).waitFor()
    await page.getByRole('switch', { name: 'County Boundary' }).click()

    // The newest by id, with a latitude above 0 so that it has a place on the map.
    const { id, reference } = service.store.one<{ id: number; reference: string }>(
      'SELECT id, reference FROM incidents WHERE org_id = 655 AND status = 1 AND latitude > 0 ORDER BY id DESC',
    )!
    // Starts from an empty query, which is why the first search is cleared before the second.
    const find = async (words: string) => {
      await button('Enter Query').click()
      await page.getByRole('option', { name: 'Reference' }).first().click()
      await page.getByPlaceholder('Enter Value').fill(words)
      await button('Save').click()
      await button('Search').click()
    }
    await find('IR-nowhere')
    await page.getByText('This query returned 0 incidents.').waitFor()
    await button('Clear').click()
    await find(reference)
    await button(RegExp(`^${reference}`)).press('Enter')
    await button('View').click()
    await page.waitForURL(`**/incident/${id}/detail`)
    await page.goBack()
    await button(RegExp(`^${reference}`)).waitFor()
    // Counting doesn't wait, so this comes after the incident has appeared again.
    expect(await page.getByText('The map shows the latest incidents.').count()).toBe(0)

    // Whoever leaves the application by Back, too, finds the search again by Forward.
    await page.goBack()
    // The application's addresses stand in the hash; without one, it has been left.
    await page.waitForURL(({ hash }) => !hash)
    await page.goForward()
    await button(RegExp(`^${reference}`)).waitFor()
  },
)
