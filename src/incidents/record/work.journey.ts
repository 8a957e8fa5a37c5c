/*
 * Walks through the page of incident 600 as its users would, once with a task and a note and once
 * with a note on the map. Elements are found by role and visible name. There are no separate
 * assertions: each waitFor fails the journey if its text or button doesn't appear in time. The
 * steps build on one another, so their order has to stay.
 */
import { journey } from '../../../tests/support/journey'
import { pickFiles } from '../../../tests/support/pick'

journey(
  'Somebody gives a colleague a task about an incident, and tells another with a picture what they saw',
  async ({ page, signIn }) => {
    await signIn({ route: '/incident/600/detail' })
    await page.getByRole('button', { name: 'Tasks' }).click()
    await page.getByRole('button', { name: 'Add task' }).click()
    // A locator is looked up anew at each use, so this one finds whichever dialog is open at that
    // moment.
    const form = page.getByRole('dialog')
    await form.getByRole('textbox', { name: 'Title' }).fill('Ask the café for its footage')
    await form.getByRole('combobox', { name: 'Group' }).click()
    // Options are sought on the whole page and not within the form, as is the search field for
    // staff below.
    await page.getByRole('option', { name: 'Security' }).click()
    await form.getByRole('combobox', { name: 'Assigned to' }).click()
    await page.getByRole('combobox', { name: 'Search Staff' }).fill('mara')
    await page.getByRole('option', { name: 'Mara Osei' }).click()
    // Sought within the form, because the button that opened it has the same name.
    await form.getByRole('button', { name: 'Add task' }).click()
    const tasks = page.getByRole('region', { name: 'Tasks' })
    await tasks.getByText('Ask the café for its footage').waitFor()
    await tasks.getByText('For Mara Osei · from Dana Whitlow').waitFor()
    await page.getByText('The task was added.').waitFor()

    await page.getByRole('button', { name: 'Add note' }).click()
    await page.getByRole('textbox', { name: 'Message' }).fill('The trolley stands behind the bins.')
    await page.getByRole('combobox', { name: 'With' }).click()
    await page.getByRole('combobox', { name: 'Search Staff' }).fill('ravi')
    await page.getByRole('option', { name: 'Ravi Imlay' }).click()
    // Names otherwise match in part and in any case, and a click fails where several buttons
    // match.
    await page.getByRole('button', { name: 'Done', exact: true }).click()
    await pickFiles(page.getByRole('button', { name: 'Add photo' }))
    await page.getByRole('button', { name: 'Save comment' }).click()
    await page.getByText('Your note has been added.').waitFor()

    // The number comes with the new note, so this waits until the section has counted it.
    await page.getByRole('button', { name: 'Notes 1' }).waitFor()
    // Its picture, in the middle, opens by itself.
    await page
      .getByRole('button', { name: /The trolley stands behind the bins/ })
      .click({ position: { x: 90, y: 20 } })
    const note = page.getByRole('dialog', { name: 'Comment' })
    await note.getByText('Ravi Imlay').waitFor()
    // Only the start of the name is fixed; the rest may be anything.
    await note.getByRole('button', { name: /^Open / }).waitFor()
  },
)

journey(
  'Somebody notes on the map which floors they checked, and finds it there',
  async ({ page, signIn }) => {
    await signIn({ route: '/incident/600/detail' })
    await page.getByRole('button', { name: 'Show on the map' }).click()
    await page.getByRole('button', { name: 'Draw: Point' }).click()
    const map = page.locator('#locationCommentsMap')
    // Counted in pixels from the upper left corner of the map, not of the page.
    await map.click({ position: { x: 200, y: 200 } })
    await page.getByRole('combobox', { name: 'Type' }).click()
    await page.getByRole('option', { name: 'Floor checked' }).click()
    await page.getByRole('combobox', { name: 'Choose a text' }).click()
    await page.getByRole('option', { name: 'Levels B3 & B2' }).click()
    await page.getByRole('button', { name: 'Save note' }).click()

    // Sought within the map, so that it has to be the new marker and not the same words elsewhere
    // on the page.
    await map.getByRole('button', { name: 'Floor checked' }).click()
    await map.getByRole('button', { name: 'View' }).click()
    await page.getByRole('dialog', { name: 'Floor checked' }).getByText('Levels B3 & B2').waitFor()
  },
  'desktop',
)
