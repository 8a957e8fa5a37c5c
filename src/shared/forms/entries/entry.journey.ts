import { expect } from 'vitest'
import { journey } from '../../../../tests/support/journey'

journey('Equipment: half-typed, reloaded, two tabs, a lost answer', async ({ page, service, signIn }) => {
  await signIn({ route: '/Equipment' })
  await page.getByRole('link', { name: 'Add equipment' }).click()
  await page.getByLabel('Title').fill('Test radio')
  await page.waitForTimeout(150)
  await page.reload()
  await page.getByText('This is what you had entered').waitFor()
  expect(await page.getByLabel('Title').inputValue()).toBe('Test radio')

  const second = await page.context().newPage()
  await second.goto(page.url())
  await second.getByLabel('Title').waitFor()
  expect(await second.getByLabel('Title').inputValue()).toBe('')
  await second.getByLabel('Title').fill('Test second')
  await second.waitForTimeout(150)
  await second.close()

  await page.getByRole('combobox', { name: /^Category/ }).click()
  await page.getByRole('option', { name: 'Radios' }).click()
  for (let n = 0; n < 20; n++) service.loseNextAnswer('Add_Equipments')
  await page.getByRole('button', { name: 'Save' }).click()
  await page.getByText('No connection').first().waitFor()
  service.calm()
  await page.reload()
  await page.getByText('This is what you had entered').waitFor()
  console.log('after reload', await page.getByLabel('Title').inputValue())
  await page.getByRole('button', { name: 'Save' }).click()
  await page.getByText('Equipment added successfully.').waitFor()
  expect(service.store.count("vehicles WHERE title = 'Test radio'")).toBe(1)
  await page.getByRole('link', { name: 'Add equipment' }).click()
  await page.getByText('This is what you had entered').waitFor()
  expect(await page.getByLabel('Title').inputValue()).toBe('Test second')
})

journey(
  'Hours: half-typed in a dialog, reloaded, a lost answer',
  async ({ page, service, signIn }) => {
    service.store.run('DELETE FROM working_hours WHERE user_id = 1')
    await signIn({ route: '/workingHoursMain' })
    const dialog = page.getByRole('dialog')
    const press = async (time: string) => {
      const quarter = await page.locator(`.fc-timegrid-slot-lane[data-time="${time}:00"]`).boundingBox()
      const day = await page.locator('.fc-timegrid-col.fc-day').first().boundingBox()
      await page.mouse.click(day!.x + 40, quarter!.y + quarter!.height / 2)
    }
    await press('10:45')
    await dialog.getByText('Working hours', { exact: true }).click()
    await dialog.getByLabel('Select Venue').click()
    await page.getByRole('listbox').getByText('Harbour Gate Centre').click()
    await page.waitForTimeout(150)
    await page.reload()
    await page.locator('.fc-timegrid-col.fc-day').first().waitFor()
    await page.waitForTimeout(500)
    await press('13:00')
    await dialog.getByText('This is what you had entered').waitFor()
    for (let n = 0; n < 20; n++) service.loseNextAnswer('createworkinghours')
    await dialog.getByRole('button', { name: 'Save' }).click()
    await dialog.getByText('No connection').waitFor()
    service.calm()
    // What lies behind shows the truth.
    await page.getByText('Harbour Gate Centre').nth(1).waitFor({ state: 'attached' })
    await dialog.getByRole('button', { name: 'Save' }).click()
    await dialog.waitFor({ state: 'detached' })
    expect(
      service.store.all('SELECT substr(start, 12) AS start FROM working_hours WHERE user_id = 1'),
    ).toEqual([{ start: '10:45' }])
    await press('14:00')
    await dialog.getByText('Working hours', { exact: true }).waitFor()
    expect(await dialog.getByText('This is what you had entered').count()).toBe(0)
  },
  'phone',
)
