import { expect } from 'vitest'
import { vehicleKinds } from '../../../service/data/vehicles'
import { modules } from '../../core/modules'
import { journey } from '../../../tests/support/journey'

journey('Somebody does something with several records of a page', async ({ page, signIn }) => {
  await signIn()
  await page.goto('dev.html#/Register')
  const boxes = page.getByRole('checkbox')
  const bar = page.getByRole('status').filter({ hasText: 'chosen' })
  await boxes.first().click()
  await bar.getByText('1 chosen').waitFor()
  await bar.getByRole('button', { name: 'All on this page' }).click()
  await bar.getByText('20 chosen').waitFor()
  await page.getByRole('button', { name: 'Next' }).click()
  await bar.waitFor({ state: 'detached' })
  expect(await boxes.first().isChecked()).toBe(false)
})

journey(
  "Somebody looks from an offender at their car, opens its page and is one step from the offender's all the time",
  async ({ page, service, signIn }) => {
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
    expect(await dialog.locator('.linked-records').getByRole('button').count()).toBe(0)
    await dialog.getByRole('button', { name: `Back to ${name}` }).click()
    await dialog.waitFor({ state: 'detached' })

    await page.getByRole('button', { name: plate }).click()
    await dialog.getByRole('button', { name: 'Its page' }).click()
    await page.getByRole('heading', { name: plate, level: 1 }).waitFor()
    await page.reload()
    await page.getByRole('link', { name: `Back to ${name}` }).click()
    await theirs.waitFor()
    await page.getByRole('link', { name: 'Back', exact: true }).waitFor()
  },
  'desktop',
)
