/*
 * Plays two visits to the messages in a real browser, against a service whose store the steps can
 * change directly. Each signs in first, then replaces all messages through mailbox, and goes on by
 * what the page shows: rows, headings, notices and the focus. The steps build on each other, so a
 * message deleted early is the one restored later. The first visit runs once for a phone and once
 * for a desktop, with steps of its own for each.
 */
import { sentTime } from '../../service/times'
import { expect } from 'vitest'
import type { Size } from '../../tests/support/browser'
import { journey, type Journey } from '../../tests/support/journey'
import { sendMail } from '../../tests/support/mail'

const DANA = 1

/** Leaves the person with no more than these messages, the last one being the newest. */
function mailbox({ store }: Journey['service'], messages: object[]) {
  // Messages of all people go, not just those of the reader, so the subjects and counts below
  // depend on nothing else.
  store.run('DELETE FROM messages')
  messages.forEach((message, place) => {
    // The messages lie an hour apart: of 30, the first is 30 hours old and the last one hour, so
    // "Mail 30" heads the list. A date or subject in the message itself wins, as it is spread
    // last.
    const date = sentTime(new Date(Date.now() - (messages.length - place) * 3_600_000))
    sendMail(store, [DANA], { date, subject: `Mail ${place + 1}`, ...message })
  })
}

/** Waits for what the page tells, and closes it, since it may lie above the buttons. */
async function heard(page: Journey['page'], text: string) {
  const notice = page.locator('.notice').filter({ hasText: text })
  await notice.getByRole('button', { name: 'Close' }).click()
}

for (const size of ['phone', 'desktop'] satisfies Size[]) {
  journey(
    `Somebody reads their messages, deletes two and gets one back (${size})`,
    async ({ page, service, signIn }) => {
      await signIn()
      mailbox(
        service,
        Array.from({ length: 30 }, () => ({})),
      )
      const list = page.locator('.message-list-pane')
      // Names match by part, so "Mail 3" would find "Mail 30" too. The subjects asked for here, 8,
      // 9, 29 and 30, each fit one row.
      const row = (subject: string) => list.getByRole('button', { name: subject })
      const turnTo = async (folder: string) => {
        if (size === 'phone') await page.getByRole('button', { name: 'Folder' }).click()
        await page.getByRole('listitem').getByText(folder, { exact: true }).last().click()
        await page.getByRole('heading', { name: folder, level: 1 }).waitFor()
      }
      await page.goto('dashboard.html#/inboxView')
      // A page holds 20 messages, so the first ends with "Mail 11" and "Mail 9" is the second row
      // of the next.
      await page.getByRole('button', { name: 'Next page' }).click()
      await row('Mail 9').click()
      const reading = (subject: string) => page.getByRole('article', { name: subject }).waitFor()
      await reading('Mail 9')
      // Without exact, "Next" would fit the button "Next page" as well.
      await page.getByRole('button', { name: 'Next', exact: true }).click()
      await reading('Mail 8')
      if (size === 'phone') {
        // Going back from "Mail 8" has to lead to the list, still at its second page, and not to
        // "Mail 9", which was read before it.
        await page.goBack()
        await row('Mail 8').click()
        await reading('Mail 8')
      }
      // A reload forgets the list that listFor keeps, so the message has to come by its address
      // alone.
      await page.reload()
      await reading('Mail 8')
      if (size === 'phone') {
        await page.getByRole('link', { name: 'Back' }).click()
        await page.getByRole('heading', { name: 'In-mail', level: 1 }).waitFor()
      }

      await page.goto('dashboard.html#/inboxView?type=inbox')
      await row('Mail 30').waitFor()
      if (size === 'desktop') {
        // With "Mail 30" open beside the list, deleting it also has to empty the reading pane,
        // which is checked below.
        await row('Mail 30').click()
        await reading('Mail 30')
      }
      for (const subject of ['Mail 30', 'Mail 29']) {
        await list.getByRole('checkbox', { name: subject }).click()
      }
      // However long the list is, what can be done with them is in sight.
      const { y } = (await list.getByRole('button', { name: 'Delete' }).boundingBox())!
      expect(y).toBeLessThan(page.viewportSize()!.height)
      await list.getByRole('button', { name: 'Delete' }).click()
      await heard(page, 'The conversation has been moved to the Trash.')
      await row('Mail 30').waitFor({ state: 'detached' })
      if (size === 'desktop') await page.getByText('Choose a message to read it here.').waitFor()
      await turnTo('Trash')
      await row('Mail 30').click()
      await page.getByRole('button', { name: 'Restore' }).click()
      await heard(page, 'The conversation has been restored.')
      // Counting doesn't wait, so the row that stays behind must be there first; an empty list
      // still loading would pass as well.
      await row('Mail 29').waitFor()
      expect(await row('Mail 30').count()).toBe(0)
      await turnTo('In-mail')
      await row('Mail 30').waitFor()
      expect(await row('Mail 29').count()).toBe(0)
      if (size === 'desktop') {
        // Turning to the folder that is already shown closes the open message, and the second
        // round shows that it can be opened again afterwards.
        for (let time = 0; time < 2; time++) {
          await row('Mail 30').click()
          await reading('Mail 30')
          await turnTo('In-mail')
          await page.getByText('Choose a message').waitFor()
        }
        // Whoever presses the open message again reads it as it is now.
        await row('Mail 30').click()
        await reading('Mail 30')
        service.store.run("UPDATE messages SET content = 'Now at the west gate' WHERE subject = 'Mail 30'")
        // MessageList.read returns at once for a message that is open already, so the new text
        // appears only if the screen has it fetched anew.
        await row('Mail 30').click()
        await page.getByRole('article').getByText('Now at the west gate').waitFor()
        await turnTo('In-mail')
        // By keyboard a message is next after its row, however many others there are.
        await row('Mail 30').press('Enter')
        // This fits only when the region itself has the focus, not something inside it.
        await page.getByRole('region', { name: 'Message' }).and(page.locator(':focus')).waitFor()
        await page.keyboard.press('Escape')
        await row('Mail 30').and(page.locator(':focus')).waitFor()
        await list.getByRole('checkbox', { name: 'Mail 30' }).press('Space')
        await list.getByRole('button', { name: 'Clear' }).press('Enter')
        await list.locator('.record-list:focus').waitFor()
        await page.getByRole('link', { name: 'New message' }).press('Enter')
        await page.getByRole('main', { name: 'New message' }).and(page.locator(':focus')).waitFor()
      }
    },
    size,
  )
}

journey('What must be confirmed stands on top, and one tap does it', async ({ page, service, signIn }) => {
  await signIn()
  const { id } = service.store.one<{ id: number }>(
    "SELECT id FROM resources WHERE title = 'Evacuation plan'",
  )!
  mailbox(service, [{ subject: 'Cameras', is_confirm_mandatory: 1, details: { documents: [id] } }, {}])
  await page.goto('dashboard.html#/dashboard')
  // If the dashboard was open already, an address that differs only behind the "#" loads nothing,
  // so the reload makes the page ask for the new messages.
  await page.reload()
  await page.getByText('Mandatory Confirmation Outstanding:Cameras').waitFor()
  await page.getByRole('button', { name: 'Read' }).click()
  await page.getByRole('article', { name: 'Cameras' }).waitFor()
  expect(await page.getByRole('button', { name: 'Delete' }).isDisabled()).toBe(true)
  // The wait starts before the click, or a quick download could be over before anybody listens.
  const saved = page.waitForEvent('download')
  await page.getByRole('button', { name: 'Download Evacuation plan.pdf' }).click()
  expect((await saved).suggestedFilename()).toBe('Evacuation plan.pdf')
  await page.getByRole('button', { name: 'I have read this' }).click()
  await heard(page, 'Your answer has been sent')
  await page.getByText('Mandatory Confirmation Outstanding').waitFor({ state: 'detached' })
  await page.getByRole('button', { name: 'Delete' }).click()
  await heard(page, 'The conversation has been moved to the Trash.')
})
