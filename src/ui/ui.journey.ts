/*
 * Drives pages in a browser to check what needs a real one: markup after cleaning, where the focus
 * goes, history, scrolling and composed input. Each journey begins with its own goto or signIn,
 * but the steps inside one build on each other, most of all where days and times are typed and
 * every save starts from what the last step left in the fields. A plain expect reads the page
 * once, while waitFor and expect.poll go on until the state comes.
 */
import { expect } from 'vitest'
import { journey } from '../../tests/support/journey'

journey('A formatted text shows its formatting and runs nothing', async ({ page }) => {
  // Listens before the page is opened, so that a script running during the load is caught too.
  page.on('dialog', () => expect.unreachable('A script of the text ran.'))
  await page.goto('dev.html#/Markup')
  const text = page.locator('.markup')
  await text.getByRole('heading', { name: 'New bag policy' }).waitFor()
  const link = text.getByRole('link')
  // The array has one entry, so a second link fails this as well as a missing rel.
  expect(await link.evaluateAll((links) => links.map((link) => link.outerHTML))).toEqual([
    expect.stringMatching(/href="https:\/\/example\.org\/policy".* rel="noopener noreferrer"/),
  ])
  expect(await text.locator('img[src]').count()).toBe(1)
  expect(await text.locator('input, script, [onerror]').count()).toBe(0)
  const placed = text.getByText('This stays in its place.')
  // The lookahead refuses position, inset or url anywhere in the style. The colour is expected in
  // the form in which browsers write it out.
  expect(await placed.getAttribute('style')).toMatch(/^(?!.*(position|inset|url)).*color: rgb\(0, 90, 160\)/)
  expect(await text.locator('[srcset], [class]').count()).toBe(0)
  expect(await page.title()).not.toBe('run')
})

journey('A banner leads to the field in error', async ({ page }) => {
  await page.goto('dev.html#/FormPage')
  await page.getByRole('button', { name: 'Next' }).click()
  await page.getByRole('button', { name: 'Enter the total value of the goods.' }).click()
  // These keys go to whatever has the focus, so the amount arrives only if the banner put the
  // cursor in its field.
  await page.keyboard.type('12.50')
  expect(await page.getByLabel('Amount in £').inputValue()).toBe('12.50')
})

journey(
  'A day or a time that is being typed is no value, and never becomes another one',
  async ({ page }) => {
    await page.goto('dev.html#/Inputs')
    const save = page.locator('form').getByRole('button', { name: 'Save' })
    const saved = page.locator('form').getByRole('status')
    const day = page.getByLabel('Day', { exact: true })
    const time = page.getByLabel('Time')
    const born = page.getByLabel('Date of birth')

    await day.press('End')
    await day.press('Backspace')
    await day.press('Enter')
    await page.getByText('Enter a day such as 31-01-2027.').waitFor()
    // Takes the focus off the day, so that finding it there after the save shows that saving led
    // back.
    await time.focus()
    await save.click()
    expect(await day.evaluate((field) => field === document.activeElement)).toBe(true)
    expect(await saved.textContent()).toBe('')
    // Types into the field that the save led to: '04-03-202' becomes '04-03-2028' again.
    await page.keyboard.press('End')
    await page.keyboard.type('8')
    // Enter has to take '4:30 pm' as 16:30 and save the form too, since nothing clicks the button
    // before the result is read.
    await time.pressSequentially('4:30 pm')
    await time.press('Enter')
    expect(await saved.textContent()).toBe('Saved: 04-03-2028, 16:30.')
    expect(await time.inputValue()).toBe('16:30')

    // Who takes away the end of a day or time doesn't mean 2020, nor 16:00.
    for (const [field, left, complaint] of [
      [day, '04-03-20', 'Enter a day such as 31-01-2027.'],
      [time, '16', 'Enter a time such as 16:30.'],
    ] as const) {
      // Kept to be put back at the end of the round; a day left unfinished would still hold up the
      // save when the time has its turn.
      const whole = await field.inputValue()
      await field.fill(left)
      await save.click()
      await page.getByText(complaint).waitFor()
      await field.fill(whole)
    }

    await time.fill('14050')
    await save.click()
    await page.getByText('Enter a time such as 16:30.').waitFor()
    // Without its last digit '14050' is '1405', which the save below takes as 14:05.
    await time.press('End')
    await time.press('Backspace')
    // A phone brings up the calendar in place of a keyboard.
    await day.click()
    await page.getByRole('button', { name: 'No date' }).click()
    await save.click()
    expect(await saved.textContent()).toBe('Saved: no day, 14:05.')

    await born.fill('12-3-62')
    await born.blur()
    expect(await born.inputValue()).toBe('12-03-1962')
    // A year written in full is not moved back a century as '62' was, so the field has to refuse
    // it.
    await born.fill('12-03-2062')
    await save.click()
    await page.getByText(/Choose a day up to/).waitFor()
  },
)

journey('A message that somebody closes is gone at once', async ({ page }) => {
  await page.goto('dev.html#/Messages')
  await page.getByRole('button', { name: 'Failure' }).click()
  const message = page.getByRole('alert').filter({ hasText: 'The picture' })
  await message.getByRole('button', { name: 'Close' }).click()
  await message.waitFor({ state: 'detached' })
})

journey('Back leads to where somebody came from, and not a step further on', async ({ page }) => {
  await page.goto('dev.html')
  await page.getByRole('link', { name: 'Lists' }).click()
  await page.getByRole('link', { name: 'Back' }).click()
  await page.getByRole('link', { name: 'Lists' }).waitFor()
  // Going forward works only if the link went back in the history; had it opened the start page as
  // a new entry, there would be nothing ahead.
  await page.goForward()
  await page.getByRole('heading', { name: 'Lists' }).waitFor()
})

journey(
  'A list brings its next pages while somebody reads on, and tries again after a failure',
  async ({ page }) => {
    await page.goto('dev.html#/Lists')
    const directory = page.locator('.directory')
    const people = directory.getByRole('listitem')
    await people.first().waitFor()
    const drawn = await people.count()
    expect(drawn).toBeLessThan(1000)
    await directory.evaluate((scrolled) => scrolled.scrollTo(0, 1e6))
    // Places count from zero, so this is the first row beyond those drawn before the scrolling.
    await people.nth(drawn).waitFor()

    const list = page.locator('.tall').first()
    // Scrolls anew on every try, because rows that have arrived push the end of the list further
    // down.
    const readOn = async () => {
      await list.evaluate((scrolled) => scrolled.scrollTo(0, 1e5))
      return list.getByRole('listitem').count()
    }
    await expect.poll(readOn).toBe(60)
    await page.getByText('These are all 60.').waitFor()

    await page.getByText('The service took too long to answer.').waitFor()
    await page.getByRole('button', { name: 'Try again' }).click()
    await page.getByText('The service took too long to answer.').waitFor({ state: 'detached' })
  },
)

journey(
  'On a phone the main action gives way to whoever reads on, writes or has chosen rows',
  async ({ page, signIn }) => {
    await signIn({ route: '/inboxView' })
    const action = page.getByRole('link', { name: 'New message' })
    const width = async () => (await action.boundingBox())!.width
    const scroll = (way: number) => page.evaluate((way) => scrollBy(0, way), way)
    await page.getByRole('checkbox').nth(9).waitFor()
    expect(await width()).toBeGreaterThan(150)
    // Every try scrolls another 20 pixels, more than the 8 that scrolled.ts ignores. One step may
    // not be enough, as the first scroll there only notes the place.
    await expect.poll(() => scroll(20).then(width)).toBeLessThan(60)
    await expect.poll(() => scroll(-20).then(width)).toBeGreaterThan(150)

    await page.getByRole('checkbox').first().click()
    await action.waitFor({ state: 'hidden' })
    await page.getByRole('button', { name: 'Clear' }).click()
    await action.waitFor()

    const screen = page.viewportSize()!
    // Nothing is typed here: a window 300 pixels lower has to hide the action by itself, and the
    // old size brings it back.
    await page.setViewportSize({ ...screen, height: screen.height - 300 })
    await action.waitFor({ state: 'hidden' })
    await page.setViewportSize(screen)
    await action.waitFor()
  },
)

journey('A keyboard that composes words writes each letter once', async ({ page }) => {
  await page.goto('dev.html#/CleanInput')
  const plate = page.getByLabel('Registration')
  await plate.fill('')
  // Playwright offers this session only for browsers built on Chromium.
  const keyboard = await page.context().newCDPSession(page)
  // Each step replaces the composed text before it; a field that added them up would end with
  // 'AABAB1'.
  for (const text of ['a', 'ab', 'ab1']) {
    const { length } = text
    await keyboard.send('Input.imeSetComposition', { text, selectionStart: length, selectionEnd: length })
  }
  await keyboard.send('Input.insertText', { text: 'ab1' })
  await expect.poll(() => plate.inputValue()).toBe('AB1')
})
