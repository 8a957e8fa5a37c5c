/*
 * Three journeys bring vehicles into a report: one found by part of its plate, one written down
 * offline with a photo, and one described as damaged beside its entry in the register. The first
 * two share the way to the vehicle page and the way to Submit, and compare the linked vehicles in
 * the store. The third also opens the submitted report again and corrects it.
 */
import { expect } from 'vitest'
import { journey, type Journey } from '../../../tests/support/journey'
import { FormPage } from '../../../tests/support/report/formPage'

/** Goes through a report of a theft up to its vehicles. */
async function goToVehicles(form: FormPage): Promise<void> {
  await form.write('Title', 'Two bottles')
  await form.next()
  await form.describeTheft()
  await form.denyOffenders()
  await form.sayInvolved({ vehicle: 'Yes' })
}

/**
 * This does not wait for an outcome, because the callers expect different ones: a thank-you
 * online, and a note that the report is stored on the device offline.
 */
async function submit(form: FormPage): Promise<void> {
  await form.next()
  await form.denyGoods()
  await form.press('Submit')
}

/**
 * The join gives one row per link between a vehicle and a reported incident, so a vehicle that
 * arrived twice would show up as a second row. The pictures are counted in a subquery, which keeps
 * a vehicle without any in the list with 0.
 */
const reported = ({ service }: Journey) =>
  service.store.all<{ plate: string; pictures: number }>(
    `SELECT plate, (SELECT count(*) FROM record_pictures WHERE kind = 'Vehicle' AND record_id = vehicles.id) AS pictures
     FROM vehicles JOIN record_links ON other_id = vehicles.id AND other_module = 265
     JOIN incidents ON record_id = incidents.id AND module = 213 WHERE temporary_id IS NOT NULL`,
  )

journey('half a plate finds the vehicle, and the report has it', async (walk) => {
  const { page, signIn, service } = walk
  const form = new FormPage(page)
  const { plate } = service.store.one<{ plate: string }>("SELECT plate FROM vehicles WHERE plate LIKE '_Q%'")!
  await signIn({ route: '/createIncident/1/12/101' })
  await goToVehicles(form)
  // The field has the keyboard already.
  await page.keyboard.type(plate.slice(1, 6).toLowerCase())
  await page.getByText(plate).click()
  await page.getByText('Next and Save add this vehicle').waitFor()
  await form.next()
  await page.getByRole('heading', { name: plate }).waitFor()
  await submit(form)
  await page.getByText('Thank you').waitFor()
  expect(reported(walk)).toEqual([{ plate, pictures: 0 }])
})

journey('a vehicle that is written down without a network arrives once, with its photo', async (walk) => {
  const { page, signIn, device } = walk
  const form = new FormPage(page)
  await signIn({ route: '/createIncident/1/12/101' })
  // The restart below takes place offline, so the service worker must be in control before the
  // connection is cut.
  await page.waitForFunction('navigator.serviceWorker.controller')
  await device.offline()
  await goToVehicles(form)
  await page.keyboard.type('NEW 123')
  await form.next()
  // The label has to match exactly, or other labels containing the word would be found as well.
  // What was typed into the search becomes the plate of the new vehicle.
  const plate = page.getByLabel('Plate', { exact: true })
  expect(await plate.inputValue()).toBe('NEW 123')
  await page.getByLabel('Colour').fill('Red')
  // Both fields were filled without saving, and both must be there again.
  await device.restart()
  await plate.waitFor()
  expect([await plate.inputValue(), await page.getByLabel('Colour').inputValue()]).toEqual(['NEW 123', 'Red'])
  await form.next()
  await page.getByRole('heading', { name: 'NEW 123' }).waitFor()
  await form.pickPhoto('Add photo')
  await form.press('Save')
  await page.getByRole('button', { name: 'Replace' }).waitFor()
  await submit(form)
  await page.getByText('Your report is stored on this device').waitFor()
  // Nothing is pressed from here on: the stored report has to leave by itself once there is a
  // network.
  await device.online()
  await page.getByText('Your stored report has been sent.').waitFor()
  // The report may be in the store before its photo, so the comparison is repeated until both have
  // arrived. An equal list of one also rules out a second copy of the vehicle.
  await expect.poll(() => reported(walk)).toEqual([{ plate: 'NEW 123', pictures: 1 }])
})

journey(
  'a damaged vehicle is described with a photo, beside one of the register, and can be corrected',
  async (walk) => {
    const { page, signIn, service, device } = walk
    const form = new FormPage(page)
    // The vehicle comes from the register, so its plate can be searched for and also be expected
    // in the description of the damage.
    const { plate } = service.store.one<{ plate: string }>(
      "SELECT plate FROM vehicles WHERE plate LIKE '_Q%'",
    )!
    await signIn({ route: '/createIncident/1/14/104' })
    await page.waitForFunction('navigator.serviceWorker.controller')
    await form.write('Title', 'A broken mirror')
    await form.next()
    await form.answer('Was anybody hurt?', 'No')
    await form.next()
    await form.write('What is damaged?', 'A mirror')
    await form.next()
    await form.answer('Were the police informed?', 'No')
    await page.getByRole('textbox').fill('Too late')
    await form.next()
    await form.answer('Was another member of staff involved?', 'No')
    await form.next()
    await form.answer('Was a vehicle damaged, or in an accident?', 'Yes')
    await form.next()

    await form.press('Search the register')
    await page.getByPlaceholder('Plate, make or colour').fill(plate)
    await page.getByText(plate).first().waitFor()
    await page.getByRole('button', { name: `Add ${plate}` }).click()
    await page.getByRole('alertdialog').getByRole('button', { name: 'Add' }).click()
    await page.getByText('Added', { exact: true }).waitFor()
    await form.next()
    await page.getByRole('button', { name: `Remove ${plate}` }).waitFor()
    // The plate of the joined vehicle is already filled in for the damaged one, so it need not be
    // typed twice.
    expect(await page.getByLabel('Plate', { exact: true }).inputValue()).toBe(plate)

    await device.offline()
    await form.answer('Status', 'Clamped')
    await form.pickPhoto('Add photo')
    await form.press('Save')
    await page.getByRole('button', { name: 'Replace' }).waitFor()
    // The photo was added offline and has not been sent, so Replace can appear again only if the
    // device kept the photo.
    await device.restart()
    await page.getByRole('button', { name: 'Replace' }).waitFor()
    await form.next()
    await page.getByRole('heading', { name: plate }).waitFor()
    await form.next()
    await form.answer('Do you have any files?', 'No')
    await form.next()
    await form.sign()
    await form.press('Submit')
    await page.getByText('Your report is stored on this device').waitFor()
    await device.online()
    await page.getByText('Your stored report has been sent.').waitFor()

    const { id } = service.store.one<{ id: number }>('SELECT max(id) AS id FROM incidents')!
    // Its photo follows the report.
    await expect
      .poll(() => service.store.count('incident_files WHERE incident_id = ?', [id]))
      .toBeGreaterThan(0)
    await page.goto(`dashboard.html#/incident/${id}/edit`)
    await form.openPart('Details')
    await form.isAt('What was seen')
    // The pages are walked in order and each is checked, so a page that is missing, added or moved
    // fails at its own name.
    for (const part of ['The damage', 'Police', 'Colleagues', 'Vehicles']) {
      await form.next()
      await form.isAt(part)
    }
    await form.next()
    // What was joined has a page of its own, whatever the type asks.
    await page.getByRole('heading', { name: plate }).waitFor()
    await form.next()
    await form.isAt('Vehicle incident')
    await form.next()
    await page.getByRole('button', { name: 'Replace' }).waitFor()
    // The photo is already shown at this point, and correcting the colour must not drop it.
    await form.press('Correct')
    await page.getByLabel('Colour').fill('Red')
    await form.next()
    await page.getByText('Red Tarrow Tern, Clamped').waitFor()
    await form.save('Saved', 'Save changes')
    const { sent } = service.store.one<{ sent: string }>('SELECT sent FROM incidents WHERE id = ?', [id])!
    // The list of files must hold exactly one entry, whatever its value, and the joined vehicle
    // stays beside the corrected description.
    expect(JSON.parse(sent)).toMatchObject({
      linked_vehicle_incident: [{ licence_plate_vtk: plate, colour_vtk: 'Red', fileid: [expect.anything()] }],
      vehicle: [{ licence_plate_vtk: plate }],
    })
  },
)
