/*
 * Plays through the calendar as a manager, an officer and a planner: adding, filling and clearing
 * working hours, asking for time off, and publishing night shifts. The journeys prepare the
 * service's store directly, then act through the page and check what it shows. Several of them
 * measure boxes on the screen, because an entry can exist in the page and still be covered or
 * scrolled out of view. Dates are worked out from today, so the journeys don't depend on the day
 * they run.
 */
import { expect } from 'vitest'
import { constanObject } from '@/core/addresses'
import { webRequestObject } from '@/core/requests'
import { addDays, mondayOf, today } from '@/shared/time/calendar/days'
import { weekOf } from '@/shared/time/rota/weeks'
import { freeWeek, pressTuesday } from '../../tests/support/calendar'
import { journey } from '../../tests/support/journey'
import { signIn as signInAs } from '../../tests/support/signIn'

journey(
  'A manager presses a free time to add working hours, and fills a week from the default one',
  async ({ page, service, signIn, device }) => {
    freeWeek(service)
    await signIn({ route: '/workingHoursMain' })
    await pressTuesday(page)

    const dialog = page.getByRole('dialog')
    await dialog.getByText('Working hours', { exact: true }).click()
    await dialog.getByRole('button', { name: 'Save' }).click()
    // The venue is still missing, so the first attempt to save has to be refused and leave the
    // dialog open for the second.
    await dialog.getByText('Please answer all fields').waitFor()
    await dialog.getByLabel('Select Venue').click()
    await page.getByRole('listbox').getByText('Harbour Gate Centre').click()
    await dialog.getByRole('button', { name: 'Save' }).click()
    await dialog.waitFor({ state: 'detached' })
    const added = page.getByRole('button', { name: '10:45–11:00 Harbour Gate Centre' })
    await added.waitFor()
    await page.getByRole('button', { name: '1 Working hours' }).waitFor()
    await device.restart()
    // Opened with the keyboard this time, so the entry must react to Enter as well as to a press.
    await added.press('Enter')
    await dialog.getByRole('button', { name: 'Delete' }).click()
    const question = page.getByRole('alertdialog')
    await question
      .getByText(/^Delete the working hours of Dana Whitlow on .* from 10:45 to 11:00\?$/)
      .waitFor()
    await question.getByRole('button', { name: 'Delete' }).click()
    await added.waitFor({ state: 'detached' })

    // Here no time was pressed beforehand; the dialog is opened from the button and the default
    // week supplies the hours.
    await page.getByRole('button', { name: 'Add New', exact: true }).click()
    await dialog.getByText('Working hours', { exact: true }).click()
    await dialog.getByText('Pull from Default').click()
    await dialog.getByText('This week only').click()
    await dialog.getByRole('button', { name: 'Save' }).click()
    // The count in the button's name shows that the default week brought five entries; after
    // clearing it has to fall to 0.
    await page.getByRole('button', { name: '5 Working hours' }).waitFor()
    await page.getByRole('button', { name: 'Clear working hours' }).click()
    await dialog.getByText('Dana Whitlow').waitFor()
    await dialog.getByText('This week only').click()
    await dialog.getByRole('button', { name: 'Clear', exact: true }).click()
    await page.getByRole('button', { name: '0 Working hours' }).waitFor()
  },
  'desktop',
)

journey('An officer asks for time off in their calendar on a phone', async ({ page, service, signIn }) => {
  // Starts from empty tables, so that the evening and the absence inserted next are the only
  // entries the officer can meet.
  service.store.execute('DELETE FROM time_off; DELETE FROM working_hours')
  service.store.run(`INSERT INTO working_hours (user_id, venue_id, start, end)
    SELECT 6, 1, day || ' 20:00', day || ' 22:00' FROM (SELECT date('now', 'localtime', '+1 day') AS day)`)
  // It is there before anything else of the next day.
  service.store.run(`INSERT INTO time_off (org_id, user_id, kind, type_id, first_day, last_day, status)
    VALUES (655, 6, 'absence', 11, date('now', 'localtime'), date('now', 'localtime', '+1 day'), 1)`)
  await signIn({ email: 'mara.osei@example.org', route: '/myprofile' })
  await page.getByRole('button', { name: 'Menu', exact: true }).click()
  await page.getByRole('link', { name: 'Calendar' }).click()
  const next = page.getByRole('button', { name: 'Next' })
  await next.click()
  // A day with nothing but an evening doesn't look free.
  const evening = page.locator('.fc-event').filter({ hasText: '20:00–22:00' })
  const add = page.getByRole('button', { name: 'Add New' })
  // The lower edge of the evening must not reach below the upper edge of the button: an entry at y
  // 500 that is 80 high ends at 580, which is clear of a button at 590 but not of one at 570.
  const isClear = async () => {
    const [{ y, height }, button] = (await Promise.all([evening.boundingBox(), add.boundingBox()])).map(
      (box) => box!,
    )
    return y + height <= button.y
  }
  // Polled because the calendar may still be scrolling or laying itself out after the change of
  // day.
  await expect.poll(isClear).toBe(true)
  const dialog = page.getByRole('dialog')
  await page.getByText('12:00', { exact: true }).waitFor()
  const lane = page.locator('.fc-timegrid-slot-lane[data-time="12:00:00"]')
  // Early in the day it lies below what is seen.
  await lane.scrollIntoViewIfNeeded()
  // Measured after the scrolling, since a tap takes coordinates within the visible page and an
  // earlier box would point to the wrong place.
  const noon = await lane.boundingBox()
  // A little inside the lane, 100 pixels from its left and 4 below its top, so that the tap falls
  // in the slot that begins at 12:00.
  await page.touchscreen.tap(noon!.x + 100, noon!.y + 4)
  await dialog.getByText('Holidays & Leave').click()
  await dialog.getByLabel('Select type').click()
  await page.getByRole('listbox').getByText('Annual leave').click()
  await dialog.getByText('Half a day').waitFor()
  await dialog.getByRole('button', { name: 'Save' }).click()
  await page.getByRole('button', { name: 'Annual leave, half a day (Pending)' }).waitFor()

  // The leave is for one day, so it has to vanish on the following one before the month view is
  // asked to show it again.
  await next.click()
  await page.getByText('Annual leave').waitFor({ state: 'detached' })
  await page.getByText('Month', { exact: true }).click()
  await page.getByRole('button', { name: 'Annual leave, half a day (Pending)' }).click()
  await dialog.getByRole('heading', { name: 'Mara Osei' }).waitFor()
  // The request has just been opened and nothing in it was changed, so there is nothing to save
  // yet.
  expect(await dialog.getByRole('button', { name: 'Save' }).isDisabled()).toBe(true)
})

journey('Nights that a planner publishes stand where they begin for who works them', async (journey) => {
  const { page, service, signIn } = journey
  const monday = mondayOf(today())
  service.store.execute('DELETE FROM working_hours; DELETE FROM shifts')
  // Two nights in a row, Monday's and Tuesday's, so that Tuesday shows both the end of the first
  // and the beginning of the second.
  for (const day of [monday, addDays(monday, 1)])
    service.store.run(
      `INSERT INTO shifts (org_id, staff_id, day, start_time, end_time, venue_id)
       VALUES (655, 6, ?, '22:00:00', '06:00:00', 1)`,
      [day],
    )
  // Signs in the requests that the journey makes itself, outside the page. The planner has to
  // publish before the officer's calendar is opened below.
  await signInAs('ravi.imlay@example.org')
  // The week comes from the same Monday as the shifts, so both nights fall into what is published
  // for staff member 6.
  const week = { eventsTobePublished: [6], id: '1', week: weekOf(monday).week }
  await webRequestObject.postRequest('POST', constanObject.publishWeekEvents, week)

  await signIn({ email: 'mara.osei@example.org', route: `/workingHoursMain?day=${monday}` })
  const night = page.getByTitle('22:00–06:00 Shift: Harbour Gate Centre')
  await night.waitFor()
  await page.getByRole('button', { name: 'Next' }).tap()
  // What is left of Monday's night after midnight is shown on Tuesday with its end alone.
  await page.getByTitle('until 06:00 Shift: Harbour Gate Centre').waitFor()
  const calendar = page.getByRole('region', { name: 'Calendar' })
  // Tuesday's night has to lie wholly within the calendar's height, which means that the view has
  // scrolled down to the evening. A missing box counts as not seen, so the poll goes on.
  const isSeen = async () => {
    const [one, whole] = await Promise.all([night.boundingBox(), calendar.boundingBox()])
    return !!one && one.y > whole!.y && one.y + one.height <= whole!.y + whole!.height
  }
  await expect.poll(isSeen).toBe(true)

  // Hours too long to be seen whole take nobody away from today.
  const long = { user_id: 6, venue_id: 1, start: `${today()} 06:00`, end: `${today()} 22:00` }
  // Sixteen hours today, put in after the nights were checked, so that they don't influence where
  // the calendar scrolls in the first part.
  service.store.insert('working_hours', long)
  await page.goto('dashboard.html#/workingHoursMain?view=week')
  await page.getByTitle('06:00–22:00 Harbour Gate Centre').waitFor()
  const now = page.locator('.fc-col-header-cell.fc-day-today')
  // Compares the sides this time, because a week on a phone can be wider than the screen. One
  // pixel of tolerance on the right allows for fractions in the measured widths.
  const isNowSeen = async () => {
    const [one, whole] = await Promise.all([now.boundingBox(), calendar.boundingBox()])
    return !!one && one.x >= whole!.x && one.x + one.width <= whole!.x + whole!.width + 1
  }
  await expect.poll(isNowSeen).toBe(true)
})
