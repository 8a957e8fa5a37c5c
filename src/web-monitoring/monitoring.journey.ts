/*
 * Follows titles from the web monitoring page into an incident and back, in one browser session.
 * What the page says is checked against the store, since a message alone doesn't prove that
 * something was written. The order matters: the title added first is later edited, linked and
 * finally deleted, and the last count relies on the two links made before.
 */
import { expect } from 'vitest'
import { journey } from '../../tests/support/journey'

journey(
  'Somebody adds titles, links them to an incident and unlinks others, and deletes one, which is gone there too',
  async ({ page, service, signIn }) => {
    const { store } = service
    // A text has to be the whole name of the button; a pattern may match part of it, for names
    // that carry more than that.
    const button = (name: string | RegExp) =>
      page.getByRole('button', { name, exact: typeof name === 'string' })
    const dialog = page.getByRole('dialog')
    const chooseType = async (name: string) => {
      await dialog.getByRole('combobox', { name: /^Type/ }).click()
      await page.getByRole('option', { name, exact: true }).click()
    }
    const { id: incident } = store.one<{ id: number }>(
      'SELECT id FROM incidents WHERE org_id = 655 AND status = 1 ORDER BY id LIMIT 1',
    )!
    // Sorted by term, so that expectations don't depend on the order of linking.
    const linked = () =>
      store
        .all<{ term: string }>(
          `SELECT term FROM incident_titles JOIN monitored_titles ON id = title_id
           WHERE incident_id = ? ORDER BY term`,
          [incident],
        )
        .map(({ term }) => term)

    await signIn({ route: '/webMonitoring' })
    await button('Add title').click()
    await dialog.getByLabel('Title *').fill('Harbour brawl')
    await button('Save').click()
    await page.getByText('Type: please fill this in.').waitFor()
    // The entry was refused for want of a type. It has to survive the reload, as the name is not
    // typed again below.
    await page.reload()
    await button('Add title').click()
    await page.getByText('This is what you had entered').waitFor()
    await chooseType('Dark Web')
    // Its token ran out.
    service.refuseNext('monitoring/create', 401)
    // Pressed a single time: the refusal has to be overcome without the person doing anything.
    await button('Save').click()
    await page.getByText('The title was added.').waitFor()
    await page.getByText('Harbour brawl').waitFor()

    // Nothing in this journey enters an owner in the form. Editing the key terms must leave it in
    // the record, which would fail if saving wrote just the fields that were filled in.
    store.run(
      "UPDATE monitored_titles SET record = json_set(record, '$.owner', 'Ravi') WHERE term = 'Harbour brawl'",
    )
    await page.reload()
    await page.getByRole('listitem').filter({ hasText: 'Harbour brawl' }).getByRole('button').last().click()
    await page.getByText('Edit', { exact: true }).click()
    await dialog.getByLabel('Key Terms').fill('fight')
    await button('Save').click()
    await page.getByText('The title was changed.').waitFor()
    expect(
      store.all(
        "SELECT type, record ->> 'owner' AS owner, record ->> 'keyTerms' AS terms FROM monitored_titles WHERE term = 'Harbour brawl'",
      ),
    ).toEqual([{ type: 21, owner: 'Ravi', terms: 'fight' }])

    await page.goto(`dashboard.html#/incident/${incident}/detail`)
    // What was told lies above it.
    await page.reload()
    await button('Linked Titles').click()
    await button(/^No linked Titles/).click()
    await page.getByRole('option', { name: 'Harbour brawl' }).click()
    await page.getByRole('combobox', { name: 'Search title' }).fill('Quay race')
    await button('[Quay race] new Title').click()
    await chooseType('Domains')
    // The incident's form has a Save of its own at this moment; the last one belongs to the new
    // title.
    await button('Save').last().click()
    await page.getByText('The title was added and linked.').waitFor()
    // The new title is linked at once, whereas the one picked from the list waits for the incident
    // to be saved.
    expect(linked()).toEqual(['Quay race'])
    // While two buttons are called Save, the next click would fail, as a locator must match
    // exactly one element.
    await dialog.waitFor({ state: 'detached' })
    await button('Save').click()
    await expect.poll(linked).toEqual(['Harbour brawl', 'Quay race'])

    await button(/Harbour brawl/).click()
    await button('Delete Quay race').click()
    await page.getByRole('option', { name: 'Pellmoor gift cards' }).click()
    await button('Save').click()
    await expect.poll(linked).toEqual(['Harbour brawl', 'Pellmoor gift cards'])

    await page.goto('dashboard.html#/webMonitoring')
    await page.getByRole('listitem').filter({ hasText: 'Harbour brawl' }).getByRole('button').last().click()
    await page.getByText('Delete', { exact: true }).click()
    await page.getByText('Are you sure you want to delete this Title?').waitFor()
    await button('Yes').click()
    // Of the two links one is left: deleting the title took its link along, and the other title's
    // stayed.
    await expect.poll(() => store.count('incident_titles WHERE incident_id = ?', [incident])).toBe(1)
    await page.getByText('Harbour brawl').waitFor({ state: 'detached' })
  },
)
