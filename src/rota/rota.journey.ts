/*
 * Plays three journeys through the rota in a browser: planning, copying and publishing a week,
 * passing a shift on by touch, and a save that is refused after its form was left. Each empties
 * the shifts table first, so the rows counted at its end are those it made itself. The steps build
 * on each other, and a waitFor or a poll between them holds the next step until the page or the
 * store shows the result of the one before.
 */
import { expect } from 'vitest'
import { journey } from '../../tests/support/journey'

journey(
  'A manager plans a week by mouse and keyboard, copies it to the next and publishes it',
  async ({ page, service, signIn, device }) => {
    service.store.run('DELETE FROM shifts')
    await signIn({ email: 'ravi.imlay@example.org', route: '/employmentMain?pane=rotaManagement' })
    // The place of the day in this list is the place of its cell in the row, so "Tue" is cell 1. A
    // day that is missing here would give -1, which Playwright takes for the last cell.
    const cell = (name: string, day: string) =>
      page.getByRole('row', { name }).getByRole('gridcell').nth(['Mon', 'Tue', 'Wed'].indexOf(day))
    // Anchored at the start, so that a button like "Delete 08:00 - 16:00" doesn't match, and open
    // at the end, where more may follow the times.
    const shift = (name: string, day: string) =>
      cell(name, day).getByRole('button', { name: /^08:00 - 16:00/ })

    await cell('Ada Thistlewood', 'Mon').getByRole('button', { name: 'Add a shift' }).click()
    const dialog = page.getByRole('dialog')
    await dialog.getByLabel('Start').fill('16:00')
    await dialog.getByLabel('End').fill('08:00')
    await page.keyboard.press('Enter')
    await dialog.getByText('End Time is before start Time!').waitFor()
    // The refused dialog is still open, so both times are put right in place.
    await dialog.getByLabel('Start').fill('08:00')
    await dialog.getByLabel('End').fill('16:00')
    await page.keyboard.press('Enter')
    await shift('Ada Thistlewood', 'Mon').waitFor()

    // By keyboard: a copy for the colleague below, and one for the day after.
    await shift('Ada Thistlewood', 'Mon').press('Control+c')
    await page.keyboard.press('ArrowDown')
    await page.keyboard.press('Enter')
    await shift('Amir Rostami', 'Mon').waitFor()
    // The shift is still carried after the first Enter, so the next cell needs no second
    // Control+c. "Done" ends the carrying.
    await page.keyboard.press('ArrowRight')
    await page.keyboard.press('Enter')
    await shift('Amir Rostami', 'Tue').waitFor()
    await page.getByRole('button', { name: 'Done' }).click()

    // By mouse: moved with a plain drag.
    await shift('Amir Rostami', 'Tue').dragTo(cell('Amir Rostami', 'Wed'))
    await shift('Amir Rostami', 'Wed').waitFor()
    // A plain drag moves and doesn't copy, so the week now holds three shifts: one on Monday for
    // each of the two, and one on Wednesday.
    await expect.poll(() => shift('Amir Rostami', 'Tue').count()).toBe(0)

    // Both names are matched exactly, since "Publish" alone would also fit "Publish Week" and the
    // shifts whose names end in "published".
    const choose = async (menu: string, entry: string) => {
      await page.getByRole('button', { name: menu, exact: true }).click()
      await page.getByText(entry, { exact: true }).click()
    }
    await choose('Tools', 'Copy Week')
    await page.getByRole('button', { name: 'Next week' }).click()
    // Without this wait the shifts of the week before could still be on the page and pass for
    // imported ones below.
    await expect.poll(() => page.getByRole('button', { name: /^08:00 - 16:00/ }).count()).toBe(0)
    await page.getByRole('button', { name: 'Import Shifts' }).click()
    await page.getByRole('button', { name: 'Insert Copied Rota' }).click()
    await shift('Amir Rostami', 'Wed').waitFor()
    await choose('Publish', 'Publish Week')
    await expect
      .poll(() => page.getByRole('button', { name: /^08:00 - 16:00.*, published$/ }).count())
      .toBe(3)
    await device.restart()
    await shift('Amir Rostami', 'Wed').waitFor()
    expect(await page.getByRole('button', { name: /, published$/ }).count()).toBe(3)
    // Three planned and three copied shifts make 6, and the first week stays unpublished.
    expect(service.store.count('shifts')).toBe(6)
    expect(service.store.count('shifts WHERE published')).toBe(3)
  },
  'desktop',
)

journey(
  'On a phone somebody gives a colleague the same shift, and Back takes nothing that was typed',
  async (journey) => {
    const { page, service, signIn } = journey
    service.store.run('DELETE FROM shifts')
    await signIn()
    await page.getByRole('button', { name: 'Menu' }).tap()
    await page.getByRole('button', { name: 'Employment' }).tap()
    await page.getByRole('link', { name: 'Rota', exact: true }).tap()
    // The button in the third cell goes by another name while a shift is carried, hence the second
    // parameter.
    const add = (name: string, does = 'Add a shift') =>
      page.getByRole('row', { name }).getByRole('gridcell').nth(2).getByRole('button', { name: does })
    await add('Ada Thistlewood').tap()
    await page.getByLabel('Start').fill('06:00')
    await page.goBack()
    await page.getByRole('button', { name: 'Keep editing' }).tap()
    // Start isn't filled again: the shift found below as 06:00 - 14:00 shows that it outlasted
    // Back.
    await page.getByLabel('End').fill('14:00')
    await page.getByRole('button', { name: 'Add Event' }).tap()

    await page.getByRole('button', { name: /^06:00 - 14:00, Ada/ }).tap()
    await page.getByRole('button', { name: 'Copy' }).tap()
    await add('Amir Rostami', 'Put the shift here').tap()
    await add('Callie Drummond', 'Put the shift here').tap()
    await page.getByRole('button', { name: 'Done' }).tap()
    await page.getByRole('button', { name: /^06:00 - 14:00, Callie/ }).waitFor()
    // The first shift and its two copies; deleting the first leaves 2.
    await expect.poll(() => service.store.count('shifts')).toBe(3)
    await page.getByRole('button', { name: /^Delete 06:00 - 14:00, Ada/ }).tap()
    await expect.poll(() => service.store.count('shifts')).toBe(2)
  },
)

journey(
  'Somebody who went on from a slow server hears that a shift was refused, and finds it as they entered it',
  async ({ page, service, signIn }) => {
    service.store.run('DELETE FROM shifts')
    // Installed before the page is opened, so that its timers obey runFor below.
    await page.clock.install()
    await signIn({ route: '/employmentMain?pane=rotaManagement' })
    let answer = () => {}
    // The promise hands out its own resolver, and calling answer() lets the held request go on to
    // its refusal.
    const slow = new Promise<void>((done) => (answer = done))
    await page.route('**/setShiftInfo', async (route) => {
      await slow
      await route.fulfill({ status: 422, json: { error: 'This week is closed.' } })
    })
    const add = page
      .getByRole('row', { name: 'Amir Rostami' })
      .getByRole('gridcell')
      .nth(2)
      .getByRole('button', { name: 'Add a shift' })
    await add.click()
    await page.getByLabel('Start').fill('06:00')
    await page.getByLabel('End').fill('14:00')
    // Listening starts before the click, or the request could be gone before anybody waits for it.
    const asked = page.waitForRequest('**/setShiftInfo')
    await page.getByRole('button', { name: 'Add Event' }).dblclick()
    await asked
    // Back asks nothing while it is on its way, and leads out once it takes too long.
    await page.goBack()
    await page.clock.runFor(21_000)
    await page.getByLabel('Start').waitFor({ state: 'hidden' })
    await add.click()
    await page.getByText('What you entered before is still being saved.').waitFor()
    // A new hash changes the route without reloading the page, so the save that is under way lives
    // on.
    await page.evaluate(() => (location.hash = '/dashboard'))
    await page.getByText('Welcome Dana').waitFor()
    answer()
    await page.getByText('Add Shifts: not saved. This week is closed.').waitFor()

    // From here on a save reaches the service itself.
    await page.unroute('**/setShiftInfo')
    await page.evaluate(() => (location.hash = '/employmentMain?pane=rotaManagement'))
    await add.click()
    await page.getByText('This is what you had entered earlier.').waitFor()
    await page.getByRole('button', { name: 'Add Event' }).click()
    await page.getByRole('button', { name: /^06:00 - 14:00, Amir/ }).waitFor()
    // The refused attempt was answered by the route above and stored nothing, so one row is left
    // from the second.
    expect(service.store.count('shifts')).toBe(1)
  },
  'desktop',
)
