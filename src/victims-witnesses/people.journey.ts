/*
 * Follows users through the list of victims and witnesses in the browser: one searches a name and
 * pages through the results, the other adds a person, adds pictures and corrects the record. Both
 * end by going back to the list, so they also check what each screen leaves in the browser's
 * history. The changed rows are written to the store before the list is opened.
 */
import { expect } from 'vitest'
import { journey } from '../../tests/support/journey'
import { pickFiles } from '../../tests/support/pick'

journey(
  'Somebody finds a witness among those of a name, looks at the next one and comes back to the list',
  async ({ page, service, signIn }) => {
    await signIn()
    // 45 witnesses of one name fill more than one page, and make the counts on the tabs
    // predictable.
    service.store.run(
      "UPDATE people SET last_name = 'Quennell' WHERE id IN (SELECT id FROM people WHERE kind = 'witness' ORDER BY id LIMIT 45)",
    )
    await page.goto('dashboard.html#/securityVictimwitness')
    await page.getByRole('tab', { name: /Victims \d/ }).waitFor()
    await page.getByRole('tab', { name: /Witnesses/ }).click()
    await page.getByRole('searchbox', { name: 'Name or e-mail' }).fill('quennell')
    await page.getByRole('tab', { name: 'Witnesses 45' }).waitFor()
    await page.getByRole('tab', { name: 'Victims 0' }).waitFor()
    await page.getByRole('button', { name: 'Next' }).click()
    // Waits for the second page; otherwise the click below could hit a link of the first.
    await expect.poll(() => page.getByRole('textbox', { name: 'Page' }).inputValue()).toBe('2')
    await page
      .getByRole('link', { name: /Quennell/ })
      .nth(3)
      .click()

    const shown = page.getByRole('heading', { name: 'Quennell', level: 1 })
    const first = await shown.innerText()
    await page.getByRole('button', { name: 'Next' }).click()
    // They share a last name, so the whole heading is compared to see that another person is
    // shown.
    await expect.poll(() => shown.allInnerTexts()).not.toEqual([first])
    const second = await shown.innerText()
    await page.reload()
    expect(await shown.innerText()).toBe(second)
    await page.getByText('Witness', { exact: true }).waitFor()
    // One step back reaches the list although two people were shown, so Next must not add a step
    // of its own.
    await page.goBack()
    await page.getByRole('tab', { name: 'Witnesses', selected: true }).waitFor()
  },
  'phone',
)

journey(
  'A new victim turns out to be a witness, gets pictures, and is corrected',
  async ({ page, signIn }) => {
    await signIn({ route: '/securityVictimwitness' })
    await page.getByRole('link', { name: 'Add victim or witness' }).click()
    await page.getByLabel('First name').fill('Ottilie')
    await page.getByText('Witness', { exact: true }).click()
    await page.getByRole('heading', { name: 'Add New Witness' }).waitFor()
    // Switching from victim to witness keeps what was already typed.
    expect(await page.getByLabel('First name').inputValue()).toBe('Ottilie')
    // Both groups have a button of the same name, so each is looked up within its group.
    for (const group of ['Profile picture', 'More pictures']) {
      await pickFiles(page.getByRole('group', { name: group }).getByRole('button', { name: 'Add photo' }))
    }
    await page.getByRole('button', { name: 'Save' }).click()
    await page.getByText('Witness added successfully.').waitFor()
    await page.getByRole('heading', { name: 'Ottilie', level: 1 }).waitFor()
    expect(page.url()).toContain('type=witness')

    await page.getByRole('link', { name: 'Edit' }).click()
    await page.getByRole('heading', { name: 'Witness Edit' }).waitFor()
    await page.getByLabel('Personal mobile').fill('07700 900123')
    await page.getByRole('button', { name: 'Save' }).click()
    await page.getByText('Witness details updated successfully.').waitFor()
    await page.getByText('07700 900123').waitFor()
    // A single step back from the corrected profile leads to the list, so neither form may stay in
    // the history after saving.
    await page.goBack()
    await page.getByRole('tab', { name: /Witnesses/ }).click()
    await page.getByRole('link', { name: 'Ottilie' }).waitFor()
  },
)
