/*
 * Walks through pages in a browser as somebody using them would: choosing rows in a list, going
 * from a record to one linked to it and back, and bookmarking. Most journeys first ask the
 * service's own store for a record that fits, so that names, plates and ids in the steps come from
 * the data and aren't written down here. They then sign in, mostly straight at that record's
 * address, and find things by role and visible name. Waiting for an element is often the check
 * itself: a step that never comes true fails the journey.
 */
import { expect } from 'vitest'
import { incidentStatus } from '../../../service/data/fixed/choices'
import { vehicleKinds } from '../../../service/data/vehicles'
import { modules } from '../../core/modules'
import { journey } from '../../../tests/support/journey'

journey('Somebody does something with several records of a page', async ({ page, signIn }) => {
  await signIn()
  await page.goto('dev.html#/Register')
  const boxes = page.getByRole('checkbox')
  // A locator is looked up anew at each use, so this one also finds the bar that appears only
  // after the first choice, and can tell below that it has gone.
  const bar = page.getByRole('status').filter({ hasText: 'chosen' })
  await boxes.first().click()
  await bar.getByText('1 chosen').waitFor()
  await bar.getByRole('button', { name: 'All on this page' }).click()
  await bar.getByText('20 chosen').waitFor()
  await page.getByRole('button', { name: 'Next' }).click()
  // The choice belongs to the page it was made on: turning to the next one empties it, and the bar
  // leaves the document instead of showing none.
  await bar.waitFor({ state: 'detached' })
  // `isChecked` answers at once without retrying, which is why the bar's going is awaited first.
  expect(await boxes.first().isChecked()).toBe(false)
})

journey(
  "Somebody looks from an offender at their car, opens its page and is one step from the offender's all the time",
  async ({ page, service, signIn }) => {
    // The values follow the order of the question marks: offender module, vehicle module, kind.
    // Both names must be filled, as the heading and the ways back are found by the two joined with
    // a space. The steps need such a row, so the `!` relies on the data having one.
    const { id, name, plate } = service.store.one<{ id: number; name: string; plate: string }>(
      `SELECT offenders.id, first_name || ' ' || last_name AS name, plate FROM record_links
       JOIN offenders ON module = ? AND offenders.id = record_id JOIN vehicles ON other_module = ? AND vehicles.id = other_id
       WHERE first_name <> '' AND last_name <> '' AND kind = ?`,
      [modules.offender, modules.vehicle, vehicleKinds.vehicle],
    )!
    await signIn({ route: `/offenderView?id=${id}` })
    const theirs = page.getByRole('heading', { name, level: 1 })
    const dialog = page.getByRole('dialog')
    await page.getByRole('tab', { name: /Vehicles/ }).click()
    await page.getByRole('button', { name: plate }).click()
    await dialog.getByText('Incidents').click()
    // `count` doesn't wait. The click before it does, so the dialog has its content by now. The
    // dialog offers no further linked records, which keeps the offender one step away.
    expect(await dialog.locator('.linked-records').getByRole('button').count()).toBe(0)
    await dialog.getByRole('button', { name: `Back to ${name}` }).click()
    await dialog.waitFor({ state: 'detached' })

    // The same dialog is opened a second time, now to leave for the vehicle's own page instead of
    // going back.
    await page.getByRole('button', { name: plate }).click()
    await dialog.getByRole('button', { name: 'Open page' }).click()
    await page.getByRole('heading', { name: plate, level: 1 }).waitFor()
    // The way back has to outlast a reload, so it can't live in the page's memory alone.
    await page.reload()
    await page.getByRole('link', { name: `Back to ${name}` }).click()
    await theirs.waitFor()
    // Names match by part unless `exact` is set, so "Back" would also be found in a link such as
    // "Back to" with a name. The offender's page must have the plain one and not lead to the car
    // again.
    await page.getByRole('link', { name: 'Back', exact: true }).waitFor()
  },
  'desktop',
)

journey(
  'Somebody sees in an incident how a victim was hurt, and is back where they were',
  async ({ page, service, signIn }) => {
    // Takes the newest incident, by its number, that has an injured person and is no draft.
    const { id, name } = service.store.one<{ id: number; name: string }>(
      `SELECT incident_id AS id, first_name || ' ' || last_name AS name FROM incident_injuries
       JOIN people ON people.id = person_id JOIN incidents ON incidents.id = incident_id
       WHERE people.org_id = 655 AND status <> ? ORDER BY incident_id DESC`,
      [incidentStatus.draft],
    )!
    await signIn({ route: `/incident/${id}/detail` })
    const victim = page.getByRole('button', { name: new RegExp(name) })
    // The name tells this dialog from the one about the person, out of which it is opened.
    const hurt = page.getByRole('dialog', { name: `Injuries: ${name}` })
    await victim.first().click()
    await page.getByRole('button', { name: 'Injuries' }).click()
    // The pattern is tied to the end of the name, so only a part that is marked as hurt fits.
    await hurt.getByRole('button', { name: /, hurt$/ }).click()
    await hurt.getByRole('radio', { name: 'Yes', checked: true }).waitFor()
    for (let pages = 0; pages < 5; pages++) await hurt.getByRole('button', { name: 'Next' }).click()
    // Several buttons may be called "Close", and a click on a locator that finds more than one
    // fails; the last is taken.
    await hurt.getByRole('button', { name: 'Close' }).last().click()
    await page.getByRole('button', { name: 'Open page' }).click()
    await page.getByRole('heading', { name, level: 1 }).waitFor()
    // The link must name the incident by its reference, and the victim's button then shows that
    // its page is there again.
    await page.getByRole('link', { name: /^Back to IR-/ }).click()
    await victim.first().waitFor()
  },
  'desktop',
)

journey(
  'Somebody looks at one person of an incident right after the other',
  async ({ page, service, signIn }) => {
    // Grouped by incident, the alphabetically first and last names become `one` and `other`. With
    // "Ann Lee" and "Tom Fox" they differ and the incident fits; with a single person both are the
    // same and `HAVING` drops it.
    const { id, one, other } = service.store.one<{ id: number; one: string; other: string }>(
      `SELECT record_id AS id, min(first_name || ' ' || last_name) AS one, max(first_name || ' ' || last_name) AS other
       FROM record_links JOIN people ON people.id = other_id JOIN incidents ON incidents.id = record_id
       WHERE module = ? AND other_module = ? AND people.org_id = 655 AND status <> ? GROUP BY record_id HAVING one <> other`,
      [modules.incidentReport, modules.victimWitness, incidentStatus.draft],
    )!
    await signIn({ route: `/incident/${id}/detail` })
    await page.getByRole('button', { name: one }).first().click()
    await page
      .getByRole('dialog', { name: one })
      .getByRole('button', { name: /^Back to/ })
      .click()
    // Nothing is awaited between going back and this click, so closing the first dialog must not
    // swallow the second.
    await page.getByRole('button', { name: other }).first().click()
    await page.getByRole('dialog', { name: other }).waitFor()
  },
  'desktop',
)

journey(
  'a double tap bookmarks a record once, and opens nothing below',
  async ({ page, service, signIn }) => {
    // With no other bookmarks left, whatever `bookmarked` finds was made by this journey.
    service.store.run('DELETE FROM bookmarks')
    const bookmarked = () => service.store.one<{ id: number }>('SELECT record_id AS id FROM bookmarks')?.id
    await signIn({ route: '/offenderView' })
    const actions = page.getByRole('button', { name: 'Actions' })
    await actions.first().click()
    // `delay` holds the button down for 80 ms in each of the two taps, closer to a finger than an
    // instant click.
    await page.getByText('Bookmark', { exact: true }).dblclick({ delay: 80 })
    await expect.poll(bookmarked).toBeTruthy()
    await actions.first().click()
    // Had the second tap reached a row beneath the menu, the address would have gone on, as in
    // "offenderView?id=7", and the pattern, tied to its end, wouldn't fit.
    expect(page.url()).toMatch(/offenderView$/)

    await signIn({ route: `/offenderView?id=${bookmarked()}` })
    const button = page.getByRole('button', { name: 'Bookmark' })
    // `and` waits for the pressed state, so that the taps start from a record shown as bookmarked.
    await button.and(page.locator('[aria-pressed=true]')).dblclick({ delay: 80 })
    await expect.poll(bookmarked).toBeUndefined()
    // After a reload the button can only show what was stored: if both taps had counted, the
    // bookmark would be back.
    await page.reload()
    await button.and(page.locator('[aria-pressed=false]')).waitFor()
  },
)
