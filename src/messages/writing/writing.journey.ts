/*
 * Drives the message form through a real page in two journeys, one for an answer whose upload
 * fails once, one for a draft that outlives a restart. Each goes from writing to the folder where
 * the result must show, so form, service and lists are checked together. The steps build on each
 * other, and most waits double as checks: a text or button that doesn't appear fails the journey.
 */
import { sentTime } from '../../../service/times'
import { expect } from 'vitest'
import { journey, type Journey } from '../../../tests/support/journey'
import { sendMail } from '../../../tests/support/mail'
import { pickFiles } from '../../../tests/support/pick'

/**
 * The seeded message is addressed to this id, so it has to be the account that signIn() uses, or
 * the notification would not show.
 */
const DANA = 1
type Page = Journey['page']

const body = (page: Page) => page.getByRole('textbox', { name: 'Message' })

/**
 * Picks one person in the picker of a field and closes it again. The exact name matters because
 * 'To' would otherwise match any combobox whose name contains these letters.
 */
async function addRecipient(page: Page, field: 'To' | 'Cc', name: string) {
  await page.getByRole('combobox', { name: field, exact: true }).click()
  await page.getByRole('combobox', { name: 'Search Staff' }).fill(name)
  await page.getByRole('option', { name }).click()
  await page.getByRole('button', { name: 'Done' }).click()
}

journey(
  'Somebody answers a message with a picture that needs two attempts, and answers another without it',
  async ({ page, service, signIn }) => {
    sendMail(service.store, [DANA], { subject: 'Radio 12', date: sentTime(new Date()) })
    await signIn()
    await page.getByRole('button', { name: /^In-mail: / }).click()
    await page.getByRole('dialog').getByText('Radio 12').click()
    await page.getByRole('link', { name: 'Reply', exact: true }).click()
    await body(page).pressSequentially('Signed for it.')
    await pickFiles(page.getByRole('button', { name: 'Add file' }))
    // Set up before sending, and for one request only: the words go out, the first upload breaks
    // off, and the second attempt gets through.
    await page.route('**/AttachMail/**', (route) => route.abort(), { times: 1 })
    await page.getByRole('button', { name: 'Send' }).click()
    await page.getByText('Your message has been sent, but without logo_zezararuraz.png.').waitFor()
    await page.getByRole('button', { name: 'Try again' }).click()
    await page.getByText('Your message has been sent.', { exact: true }).waitFor()

    // Back where the message is read, whose next answer begins without files.
    await page.getByRole('link', { name: 'Reply', exact: true }).click()
    // The quote shows that the new form has been filled. count() doesn't wait, so without this
    // line it could find 0 pictures merely because the form was not there yet.
    await body(page).getByText('wrote:').waitFor()
    expect(await page.getByRole('button', { name: 'Open logo_zezararuraz.png' }).count()).toBe(0)

    await page.goto('dashboard.html#/inboxView?type=sent')
    await page.locator('.message-list-pane').getByRole('button', { name: 'Re: Radio 12' }).click()
    await page.getByRole('article').getByText('Signed for it.').waitFor()
    // The retried file has to hang on the message that was sent first, not just be reported as
    // sent.
    await page.getByRole('button', { name: 'Open logo_zezararuraz.png' }).waitFor()
  },
  'desktop',
)

journey(
  'Somebody saves a message that they leave, finds it among their drafts as it was, and sends it',
  async ({ page, signIn, device }) => {
    await signIn({ route: '/dashboard' })
    await page.goto('dashboard.html#/inboxView?pane=add')
    await addRecipient(page, 'To', 'Ravi Imlay')
    await page.getByRole('button', { name: 'Cc', exact: true }).click()
    await addRecipient(page, 'Cc', 'Lena Marsh')
    await page.getByLabel('Subject').fill('Cover on Saturday')
    await body(page).click()
    await page.getByRole('button', { name: 'Bold' }).click()
    await body(page).pressSequentially('Can you come?')
    await pickFiles(page.getByRole('button', { name: 'Add file' }))
    // A locator searches anew at each use, so this one also finds the picture after the restart
    // and in the reopened draft.
    const picture = page.getByRole('button', { name: 'Open logo_zezararuraz.png' })
    await picture.waitFor()

    // A page that closes under somebody takes nothing with it.
    await device.restart()
    await page.getByText('This is what you had entered earlier.').waitFor()
    // Leaving a form with something in it asks what becomes of it, and 'Save draft' is one of the
    // answers.
    await page.getByRole('button', { name: 'Cancel' }).click()
    await page.getByRole('button', { name: 'Save draft' }).click()
    await page.getByText('Your message has been saved.').waitFor()

    await page.goto('dashboard.html#/inboxView?type=drafts')
    await page.locator('.message-list-pane').getByRole('button', { name: 'Cover on Saturday' }).click()
    await page.getByRole('heading', { name: 'Draft' }).waitFor()
    await page.getByRole('button', { name: 'Remove Ravi Imlay' }).waitFor()
    await page.getByRole('button', { name: 'Remove Lena Marsh' }).waitFor()
    expect(await page.getByLabel('Subject').inputValue()).toBe('Cover on Saturday')
    // Compares the whole markup, so lost bold type or anything added on the way through storage
    // fails here.
    expect(await body(page).innerHTML()).toBe('<b>Can you come?</b>')
    await picture.waitFor()
    await page.getByRole('button', { name: 'Send' }).click()
    await page.getByText('Your message has been sent.', { exact: true }).waitFor()
    // The draft was sent under its own id, so it must leave the folder instead of staying beside
    // the sent message.
    await page.getByText('No drafts').waitFor()
  },
)
