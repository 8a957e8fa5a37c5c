import { expect } from 'vitest'
import { journey, type Journey } from '../../../tests/support/journey'
import { FormPage } from './formPage'

/** Goes through a report of a theft up to its vehicles. */
async function goToVehicles(form: FormPage): Promise<void> {
  await form.write('Title', 'Two bottles')
  await form.next()
  await form.answerTheft()
  await form.answer('Were the police informed?', 'No')
  await form.page.getByRole('textbox').fill('Too late')
  await form.next()
  await form.answer('Was another member of staff involved?', 'No')
  await form.next()
  await form.answer('Was a vehicle involved?', 'Yes')
}

async function submit(form: FormPage): Promise<void> {
  await form.next()
  await form.press('Submit')
}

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
  await page.waitForFunction('navigator.serviceWorker.controller')
  await device.offline()
  await goToVehicles(form)
  await page.keyboard.type('NEW 123')
  await form.next()
  const plate = page.getByLabel('Plate', { exact: true })
  expect(await plate.inputValue()).toBe('NEW 123')
  await page.getByLabel('Colour').fill('Red')
  // Nobody closes an application within the blink of an eye.
  await page.waitForTimeout(200)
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
  await device.online()
  await page.getByText('Your stored report has been sent.').waitFor()
  await expect.poll(() => reported(walk)).toEqual([{ plate: 'NEW 123', pictures: 1 }])
})
