/*
 * Plays whole visits in a browser against the test service: somebody fills in a form, the page
 * reloads or the answer gets lost, and the form has to bring back what was entered and store it
 * once. What the screen says is the evidence, together with rows in the service's database.
 * Answers stay lost until `calm()`, so what a form learns about its fate comes after that call.
 */
import { expect } from 'vitest'
import { freeWeek, pressTuesday } from '../../../../tests/support/calendar'
import { journey } from '../../../../tests/support/journey'

const resumed = 'This is what you had entered'

journey(
  'What somebody half wrote is there after a reload, in its own tab, and goes out once whatever gets lost',
  async ({ page, service, signIn }) => {
    await signIn({ route: '/Equipment' })
    await page.getByRole('link', { name: 'Add equipment' }).click()
    const title = page.getByLabel('Title')
    await title.fill('Test radio')
    await page.reload()
    await page.getByText(resumed).waitFor()
    expect(await title.inputValue()).toBe('Test radio')

    // The first page is still open and holds its own entry, so the same address has to give this
    // tab an empty form.
    const second = await page.context().newPage()
    await second.goto(page.url())
    await second.getByLabel('Title').fill('Test second')
    expect(await second.getByText(resumed).count()).toBe(0)
    // Going elsewhere fires `pagehide`, on which claims.ts lets go of what the tab held.
    await second.goto('about:blank')
    await second.close()

    await page.getByRole('combobox', { name: /^Category/ }).click()
    await page.getByRole('option', { name: 'Radios' }).click()
    // A browser sends again by itself what it lost the answer of.
    for (let n = 0; n < 20; n++) service.loseNextAnswer('Add_Equipments')
    await page.getByRole('button', { name: 'Save' }).click()
    await page.getByText('No connection').first().waitFor()
    service.calm()
    // After the reload the form learns that its record is there: it empties itself, and the count
    // stays at one.
    await page.reload()
    await page.getByText('What you entered here earlier has been saved.').waitFor()
    expect(await title.inputValue()).toBe('')
    expect(service.store.count("vehicles WHERE title = 'Test radio'")).toBe(1)

    await page.goBack()
    await page.getByRole('link', { name: 'Add equipment' }).click()
    await page.getByText(resumed).waitFor()
    expect(await title.inputValue()).toBe('Test second')
  },
)

journey(
  'A dialog does the same, and what lies behind it shows what is true although the answer got lost',
  async ({ page, service, signIn, device }) => {
    freeWeek(service)
    await signIn({ route: '/workingHoursMain' })
    const dialog = page.getByRole('dialog')
    const add = () => page.getByRole('button', { name: 'Add New', exact: true }).click()
    await pressTuesday(page)
    await dialog.getByText('Working hours', { exact: true }).click()
    await dialog.getByLabel('Select Venue').click()
    await page.getByRole('listbox').getByText('Harbour Gate Centre').click()
    await device.restart()
    await pressTuesday(page)
    await dialog.getByText(resumed).waitFor()
    for (let n = 0; n < 20; n++) service.loseNextAnswer('createworkinghours')
    await dialog.getByRole('button', { name: 'Save' }).click()
    await dialog.getByText('No connection').waitFor()
    service.calm()
    // The second match lies behind the dialog, which names the venue too.
    await page.getByText('Harbour Gate Centre', { exact: true }).nth(1).waitFor({ state: 'attached' })
    await dialog.getByRole('button', { name: 'Save' }).click()
    await dialog.waitFor({ state: 'detached' })
    // `substr` counts from 1, so "2027-03-01 10:45" gives "10:45". One row means that the second
    // press stored nothing new.
    expect(
      service.store.all('SELECT substr(start, 12) AS start FROM working_hours WHERE user_id = 1'),
    ).toEqual([{ start: '10:45' }])
    await add()
    await dialog.getByText('Working hours', { exact: true }).waitFor()
    expect(await dialog.getByText(resumed).count()).toBe(0)
  },
  'desktop',
)

journey('A slow save says that it may have arrived, and leads back to its form', async ({ page, signIn }) => {
  // Has to come before the page loads its timers, or `runFor` could not move them.
  await page.clock.install()
  await signIn({ route: '/Equipment' })
  await page.getByRole('link', { name: 'Add equipment' }).click()
  await page.getByLabel('Title').fill('Test radio')
  await page.getByRole('combobox', { name: /^Category/ }).click()
  await page.getByRole('option', { name: 'Radios' }).click()
  // Keeps the request waiting until `answer()` on the last line lets it go on.
  let answer = () => {}
  await page.route(/Add_Equipments/, (route) => (answer = () => void route.continue()))
  await page.getByRole('button', { name: 'Save' }).click()
  await page.clock.runFor(21_000)
  const notice = page.getByText('No answer yet; it may have arrived.')
  await notice.waitFor()
  const { hash } = new URL(page.url())
  await page.evaluate("location.hash = '/Equipment'")
  await notice.click()
  await expect.poll(() => new URL(page.url()).hash).toBe(hash)
  answer()
})
