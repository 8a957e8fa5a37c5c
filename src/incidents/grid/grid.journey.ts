import { expect } from 'vitest'
import { journey } from '../../../tests/support/journey'

journey(
  'Somebody narrows the incidents, finds those of a county on the map, and each list again as they left it',
  async ({ page, service, signIn }) => {
    const { count } = service.store.one<{ count: number }>(
      'SELECT count(*) AS count FROM incidents WHERE org_id = 655 AND status = 1',
    )!
    const rows = (total: string | number) => page.getByText(RegExp(`^\\d+–\\d+ of ${total}$`))

    await signIn({ route: '/incidentView' })
    await page.getByRole('button', { name: 'Filter', exact: true }).click()
    await page.getByRole('dialog').getByRole('combobox', { name: 'Status' }).click()
    await page.getByRole('option', { name: 'Open', exact: true }).click()
    await page.keyboard.press('Escape')
    await page.getByRole('button', { name: 'Apply' }).click()
    await rows(count).waitFor()
    await page.getByRole('button', { name: 'Next page' }).click()
    const second = page.getByText(RegExp(`^(?!1–)\\d+–\\d+ of ${count}$`))
    await second.waitFor()
    await page.reload()
    await second.waitFor()
    await page.getByRole('button', { name: 'Remove Status: Open' }).waitFor()

    await page.getByRole('button', { name: 'Open', exact: true }).first().click()
    await page.waitForURL(/\/incident\/\d+\/detail$/)
    await page.goBack()
    await second.waitFor()

    await page.getByRole('button', { name: 'Map' }).click()
    await page.getByText('County Boundary').click()
    const county = page.getByRole('row', { name: /Hampshire/ })
    const inCounty = await county.getByRole('cell').last().textContent()
    await county.getByText('Hampshire').click()
    await rows(inCounty!.trim()).waitFor()
    await page.goBack()
    await page.getByText('County Boundary').waitFor()
    await page.getByRole('button', { name: 'List', exact: true }).click()
    await second.waitFor()
    await page.getByRole('button', { name: 'Clear', exact: true }).click()
    await rows('5\\d\\d').waitFor()
    expect(count).toBeLessThan(500)
  },
  'desktop',
)

journey(
  'Somebody on a phone comes back to the incident that they opened far down the list',
  async ({ page, signIn }) => {
    await signIn({ route: '/incidentView' })
    const references = page.getByText(/^IR-\d+$/)
    await references.nth(49).waitFor()
    const far = references.nth(60)
    while (!(await far.isVisible())) await references.last().scrollIntoViewIfNeeded()
    await far.evaluate((element) => element.scrollIntoView({ block: 'center' }))
    const place = await page.evaluate(() => scrollY)
    const reference = await far.innerText()
    await page.getByRole('button', { name: RegExp(`^${reference}`) }).click()
    await page.waitForURL(/\/incident\/\d+\/detail$/)
    await page.goBack()
    await far.waitFor()
    await expect.poll(() => page.evaluate(() => scrollY)).toBe(place)
  },
)
