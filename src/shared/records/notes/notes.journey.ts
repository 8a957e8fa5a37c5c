/*
 * Plays two stories in a browser page, from sign-in to the stored rows, so that page, device
 * storage and service are checked together. The first takes a signed note past a step back and a
 * refused signature, then reads it from the list and from the database. The second ends the page
 * while text and a photo are unsent, checks that both come back, and then loses answers to prove
 * that sending again leaves one row. The steps of a story build on each other, so their order
 * matters.
 */
import { expect } from 'vitest'
import { journey } from '../../../../tests/support/journey'
import { pickFiles } from '../../../../tests/support/pick'

/**
 * The bytes have to be a picture that a browser can decode, since the first story waits for a
 * naturalWidth of 1. An img whose data can't be decoded stays at 0.
 */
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
    // Going back with a message typed raises a question instead of dropping the form. The second
    // step back comes while that question is open, and the message still has to survive, as the
    // list is searched for it after the save.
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
    // The mouse works in coordinates of the visible window and doesn't scroll by itself, so the
    // box is brought into view before it is measured.
    const box = page.getByRole('img', { name: 'Not signed yet' })
    await box.scrollIntoViewIfNeeded()
    const { x, y } = (await box.boundingBox())!
    await page.mouse.move(x + 60, y + 60)
    await page.mouse.down()
    // One straight stroke, 40 pixels down and none across, is too little for a signature. The save
    // is refused and the form stays open, so a typed name can take its place.
    await page.mouse.move(x + 60, y + 100, { steps: 4 })
    await page.mouse.up()
    await page.getByRole('button', { name: 'Save visit' }).click()
    await page.getByRole('alert').getByText("This doesn't count as a signature.").waitFor()
    await page.getByRole('button', { name: 'Type your name' }).click()
    await page.getByRole('textbox', { name: 'Your name' }).fill('S Pryor')
    await page.getByRole('button', { name: 'Save visit' }).click()

    await page.getByRole('status').getByText('Your note has been added.').waitFor()
    const note = page.getByRole('listitem').filter({ hasText: 'The engineer repaired the shutter.' })
    for (const name of ['shutter.png', 'motor.png']) {
      const picture = note.getByRole('button', { name: `Open ${name}` }).locator('img')
      // naturalWidth is 0 until the picture has loaded, therefore it is polled rather than read
      // once.
      await expect.poll(() => picture.evaluate((shown: HTMLImageElement) => shown.naturalWidth)).toBe(1)
    }
    const stored = service.store.one<{ tagged: string; signature: string }>(
      'SELECT tagged, signature FROM comms_notes ORDER BY id DESC',
    )!
    expect(stored.tagged).toBe('[6]')
    // A typed name, too, is stored as a picture and not as its letters.
    expect(stored.signature).toMatch(/^data:image\/png/)

    await note.getByRole('button', { name: 'Open shutter.png', exact: true }).click()
    // The wait starts before the click; started after it, it could miss a download that begins at
    // once.
    const saved = page.waitForEvent('download')
    await page.getByRole('button', { name: 'Save this file' }).click()
    expect((await saved).suggestedFilename()).toBe('shutter.png')
  },
)

journey(
  'Somebody whose phone ends the page finds their note with its photo and their message, and each goes out once',
  async ({ page, service, signIn, device }) => {
    const resumed = page.getByText('This is what you had entered earlier.')
    const picture = page.getByRole('button', { name: 'Open gate.png' })
    const sendAgain = async (path: string, button: string) => {
      // A browser sends again by itself what it lost the answer of.
      for (let times = 0; times < 20; times++) service.loseNextAnswer(path)
      await page.getByRole('button', { name: button }).click()
      await page.getByText('No connection').first().waitFor()
      // Answers get through from here on, so the second click ends well. It repeats a request that
      // the service may have carried out already, and the counts of 1 further down would reveal a
      // double.
      service.calm()
      await page.getByRole('button', { name: button }).click()
    }

    /** The device has the photo; a page that ends before can't bring it back. */
    const isKept = () =>
      expect
        .poll(() =>
          page.evaluate(async () => {
            // idb-keyval keeps its entries under these names by default. The handlers can be set
            // after the calls, as IndexedDB reports success in a later task.
            const opening = indexedDB.open('keyval-store')
            await new Promise((done) => (opening.onsuccess = done))
            const all = opening.result.transaction('keyval').objectStore('keyval').getAll()
            await new Promise((done) => (all.onsuccess = done))
            // This runs once per poll, and a connection left open could block a later upgrade or
            // deletion of the database.
            opening.result.close()
            return all.result.some((value) => value instanceof Blob)
          }),
        )
        .toBe(true)

    await signIn({ route: '/incident/600/detail' })
    await page.getByRole('button', { name: 'Add note' }).click()
    await page.getByRole('textbox', { name: 'Message' }).fill('The gate is bent.')
    await pickFiles(page.getByRole('button', { name: 'Add photo' }), photo('gate.png'))
    await picture.waitFor()
    await isKept()
    await device.restart()
    await page.getByRole('button', { name: 'Add note' }).click()
    await resumed.waitFor()
    await picture.waitFor()
    expect(await page.getByRole('textbox', { name: 'Message' }).inputValue()).toBe('The gate is bent.')
    await sendAgain('insertComms', 'Save comment')
    await page.getByText('Your note has been added.').waitFor()
    await page.getByRole('dialog').waitFor({ state: 'hidden' })
    expect(service.store.count("comms_notes WHERE text = 'The gate is bent.'")).toBe(1)
    expect(service.store.count("comms_files WHERE name = 'gate.png'")).toBe(1)
    await page.getByRole('button', { name: 'Close', exact: true }).click()

    await page.goto('dashboard.html#/inboxView?pane=add')
    await page.getByRole('combobox', { name: 'To', exact: true }).click()
    await page.getByRole('combobox', { name: 'Search Staff' }).fill('ravi')
    await page.getByRole('option', { name: 'Ravi Imlay' }).click()
    await page.getByRole('button', { name: 'Done' }).click()
    await page.getByLabel('Subject').fill('The gate')
    await pickFiles(page.getByRole('button', { name: 'Add file' }), photo('gate.png'))
    await picture.waitFor()
    await isKept()
    await device.restart()
    // Unlike with the note, no button is clicked after this restart: the address itself asks for
    // the form with pane=add.
    await resumed.waitFor()
    await picture.waitFor()
    expect(await page.getByLabel('Subject').inputValue()).toBe('The gate')
    await sendAgain('SendMail', 'Send')
    await page.getByText('Your message has been sent.', { exact: true }).waitFor()
    expect(service.store.count("messages WHERE subject = 'The gate'")).toBe(1)
    expect(service.store.count("message_files WHERE name = 'gate.png'")).toBe(1)
  },
  'phone',
)
