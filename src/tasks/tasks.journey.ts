/*
 * Plays two journeys through the task pages in a browser. The first keeps to one checklist on a
 * phone: answers and a signature go through a saved note, a reload and a lost connection before
 * the task is completed, and then the stored record is compared with what was drawn. The second
 * moves between list and record with the keys on a desktop, and archives the task it opened. Steps
 * build on what earlier ones left, such as the number of open questions or the page of the list,
 * so their order matters.
 */
import { expect } from 'vitest'
import { journey } from '../../tests/support/journey'
import { sign } from '../../tests/support/sign'

journey(
  'Somebody opens a checklist from what is new, answers and signs it, adds a note and completes it (phone)',
  async ({ page, service, signIn, device }) => {
    await signIn()
    await page.getByRole('button', { name: /^Tasks & checklists: [1-9]/ }).click()
    await page.getByRole('dialog').getByText('Open the centre').first().click()

    const opened = page.getByRole('textbox', { name: 'Time at which you switched off the alarm' })
    await opened.fill('06:45')
    await page.getByRole('radiogroup').first().getByText('Yes').click()
    // The number is part of the name, so this finds the button only once the time and the first
    // "Yes" both count as answered. The answer given below with the space bar brings it from 27 to
    // 26.
    const left = page.getByRole('button', { name: '27 open questions' })
    await left.click()
    // It leads to the next one, which a tap answers.
    await expect
      .poll(() => page.evaluate(() => document.activeElement?.closest('.form-row')?.textContent))
      .toContain('Service entrance')
    await page.keyboard.press('Space')
    const complete = page.getByRole('button', { name: 'Complete', exact: true })
    // The signature is still missing, so `save` sets `unsigned` and returns before it submits
    // anything.
    await complete.click()
    await page.getByText('This task is mandatory, please sign in the space provided').waitFor()
    await sign(page.getByRole('main'))
    const pad = page.getByRole('img', { name: 'Signed', exact: true })
    // Taken before the note, the reload and the lost connection, to be compared with the stored
    // record at the end.
    const signature = await pad.evaluate((canvas: HTMLCanvasElement) => canvas.toDataURL())

    // Run after the note, after the reload and after the failed try: the count, the time and the
    // signature must all have outlasted each of them.
    const isWritten = async () => {
      await page.getByRole('button', { name: '26 open questions' }).waitFor()
      expect(await opened.inputValue()).toBe('06:45')
      await pad.waitFor()
    }
    await page.getByRole('button', { name: 'Add note' }).click()
    await page.getByRole('combobox', { name: 'Type' }).click()
    await page.getByRole('option').first().click()
    await page.getByRole('textbox', { name: 'Message' }).fill('The shutter of bay 2 sticks.')
    await page.getByRole('button', { name: /^Save comment/ }).click()
    await page.getByText('The shutter of bay 2 sticks.').waitFor()
    await isWritten()
    await page.reload()
    // The first try to complete stopped at the signature, so the server has none of these answers
    // yet. What shows after the reload was kept on the device.
    await isWritten()
    // A dot changes no signature.
    await pad.click()
    // Where there is no network, everything stays in sight until there is one.
    await device.offline()
    // With questions still open, completing asks first. The same 26 in the question shows that no
    // answer was lost or added meanwhile.
    const completeAll = async () => {
      await complete.click()
      const question = page.getByRole('alertdialog').filter({ hasText: '26 questions are still open.' })
      await question.getByRole('button', { name: 'Complete' }).click()
    }
    await completeAll()
    await page.getByText('No connection').first().waitFor()
    await page.getByText('This may have changed meanwhile').waitFor()
    await isWritten()
    await device.online()
    // The second try begins only when the warning is gone, so it doesn't run into the state that
    // the failed one left.
    await page.getByText('This may have changed meanwhile').waitFor({ state: 'detached' })

    await completeAll()
    await page.getByText('The task is completed.').waitFor()
    await complete.waitFor({ state: 'detached' })
    const done = "SELECT record FROM tasks WHERE title = 'Open the centre' AND assigned_to = 1 AND status = 3"
    const [task, ...others] = service.store.all<{ record: string }>(done)
    // Comparing down to a boolean keeps two long images out of the message when this fails. The
    // empty `others` proves that exactly one task fits the query.
    expect([JSON.parse(task.record).signature === signature, others]).toEqual([true, []])
    await page.getByRole('button', { name: 'Audit trail' }).click()
    await page
      .getByText(/^Dana Whitlow · Today/)
      .first()
      .waitFor()
  },
)

journey(
  'Somebody at a desk goes through the tasks of a region with the keyboard, and archives one',
  async ({ page, signIn }) => {
    await signIn({ route: '/taskAndCheckList' })
    // A locator is looked up anew at each use, so `rows.first()` means the first row of whichever
    // page and tab is shown then.
    const rows = page.getByRole('main').locator('.opener')
    await page.getByRole('button', { name: 'Filter', exact: true }).click()
    await page.getByRole('combobox', { name: 'Region' }).click()
    await page.getByRole('option', { name: 'London and East' }).click()
    await page.keyboard.press('Escape')
    await page.getByRole('button', { name: 'Apply' }).click()
    // The filter leaves the first tab empty, and "All Tasks" has rows under the same filter.
    await page.getByText('Nothing fits this.').waitFor()
    await page.getByRole('tab', { name: 'All Tasks' }).click()
    await rows.first().waitFor()
    // `allInnerTexts` doesn't wait for anything, hence the wait for a row before it. Below,
    // polling gives the next page time to replace these references.
    const first = await page.getByText(/^TK-\d+/).allInnerTexts()
    await page.getByRole('button', { name: 'Next page' }).click()
    await expect.poll(() => page.getByText(/^TK-\d+/).allInnerTexts()).not.toEqual(first)
    const reference = await page
      .getByText(/^TK-\d+/)
      .first()
      .innerText()

    await rows.first().press('Enter')
    const record = page.getByRole('region', { name: 'Tasks & checklists' })
    // Opening with Enter must move the focus into the record, and Escape must give it back to the
    // row it came from. The record stays open after that, so its Archive button can still be
    // pressed.
    await record.and(page.locator(':focus')).getByText(reference).waitFor()
    await page.keyboard.press('Escape')
    await rows.first().and(page.locator(':focus')).waitFor()
    await record.getByRole('button', { name: 'Archive' }).press('Enter')
    await page.locator('.q-dialog').getByRole('button', { name: 'Archive' }).click()
    await page.getByText('The task is archived.').waitFor()
    await record.waitFor({ state: 'detached' })
    await page.getByRole('tab', { name: "Dana's Tasks", selected: true }).waitFor()
    await page.getByPlaceholder('Title or reference').fill(reference)
    await page.getByText('Nothing fits this.').waitFor()
  },
  'desktop',
)
