import { expect } from 'vitest'
import { journey } from '../../../../tests/support/journey'
import { pickFiles } from '../../../../tests/support/pick'

const pixel = Buffer.from(
  'iVBORw0KGgoAAAANSUhEUgAAAAEAAAABCAYAAAAfFcSJAAAADUlEQVR42mNkYPhfDwAChwGA60e6kgAAAABJRU5ErkJggg==',
  'base64',
)
const photo = (name: string) => ({ name, mimeType: 'image/png', buffer: pixel })

journey(
  'Somebody adds a signed note with photos and tells a colleague',
  async ({ page, service, signIn }) => {
    await signIn()
    await page.goto('dev.html')
    await page.getByRole('link', { name: 'Notes', exact: true }).click()
    await page.getByRole('button', { name: 'Add note' }).click()
    await page.getByRole('combobox', { name: 'Type' }).click()
    await page.getByRole('option', { name: 'Signed visit' }).click()
    await page.getByRole('textbox', { name: 'Message' }).fill('The engineer repaired the shutter.')
    await page.goBack()
    await page.getByRole('button', { name: 'Keep editing' }).waitFor()
    await page.waitForURL(/#\/Notes$/)
    await page.goBack()
    await page.getByRole('button', { name: 'Keep editing' }).click()

    await page.getByRole('combobox', { name: 'With' }).click()
    await page.getByRole('combobox', { name: 'Search Staff' }).fill('mara')
    await page.getByRole('option', { name: 'Mara Osei' }).click()
    await page.getByRole('button', { name: 'Done' }).click()

    await pickFiles(page.getByRole('button', { name: 'Add file' }), [
      photo('shutter.png'),
      photo('motor.png'),
    ])
    await page.getByRole('button', { name: 'Type your name' }).press('Enter')
    await page.getByRole('textbox', { name: 'Your name' }).fill('S Pryor')
    await page.getByRole('button', { name: 'Save visit' }).click()

    await page.getByRole('status').getByText('Your note has been added.').waitFor()
    const note = page.getByRole('listitem').filter({ hasText: 'The engineer repaired the shutter.' })
    for (const name of ['shutter.png', 'motor.png']) {
      const picture = note.getByRole('button', { name: `Open ${name}` }).locator('img')
      await expect.poll(() => picture.evaluate((shown: HTMLImageElement) => shown.naturalWidth)).toBe(1)
    }
    const stored = service.store.one<{ tagged: string; signature: string }>(
      'SELECT tagged, signature FROM comms_notes ORDER BY id DESC',
    )!
    expect(stored.tagged).toBe('[6]')
    expect(stored.signature).toMatch(/^data:image\/png/)
  },
)
