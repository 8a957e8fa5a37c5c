/*
 * Plays whole journeys through the app in a browser, against a service whose answers and store the
 * test can change. `refuseNext` sets the answer to the next request of a kind, `device` takes the
 * network away or restarts, and `service.store` shows what really arrived. Steps wait for
 * something visible before going on, so their order is part of the check: an answer to be refused
 * or held back is arranged before the press that asks for it.
 */
import { expect } from 'vitest'
import { constanObject } from '@/core/addresses'
import { webRequestObject } from '@/core/requests'
import { dataBaseObj } from '@/core/tables'
import { sendMessage, type NewMessage } from '../../service/data/messages/send'
import { sentTime } from '../../service/times'
import { journey } from '../../tests/support/journey'
import { signIn as signInAs } from '../../tests/support/signIn'
import { drag } from '../../tests/support/touch'

journey(
  'somebody reads what is new and finds something by typing, without a mouse',
  async ({ page, signIn, device }) => {
    await signIn()
    // The pattern needs a number that doesn't begin with 0, so this also waits until the count has
    // come.
    const mail = page.getByRole('button', { name: /^In-mail: [1-9]/ })
    await mail.focus()
    await page.keyboard.press('Enter')
    await page.getByRole('heading', { name: /^You have \d+ In-mail$/ }).waitFor()
    await page.keyboard.press('Escape')

    const alerts = page.getByRole('button', { name: 'Close this alert' })
    await alerts.first().waitFor()
    // The text of the button has one character before the number, which is cut off. Closing an
    // alert lets another one move up, so one fewer is waiting afterwards.
    const waiting = Number((await page.getByRole('button', { name: /more alerts/ }).innerText()).slice(1))
    await alerts.first().click()
    // A name given as a string matches a part of the label too, so this fits both 'alert' and
    // 'alerts'.
    await page.getByRole('button', { name: `${waiting - 1} more alert` }).waitFor()

    await page.keyboard.press('Control+k')
    await page.keyboard.type('ludlow')
    await page
      .getByRole('option', { name: /Ludlow/ })
      .first()
      .waitFor()
    await page.getByRole('button', { name: 'Clear search' }).press('Enter')
    // Nothing is clicked before this typing, so it arrives only if clearing has put the focus back
    // into the field.
    await page.keyboard.type('theft harbour')
    const found = page.getByText(/^IR-\d+ \w/).first()
    await found.waitFor()
    await page.goBack()
    await found.waitFor({ state: 'hidden' })
    // Going back has hidden what was found but kept the typed words, so Enter can still search for
    // them.
    await page.keyboard.press('Enter')
    await page.getByRole('heading', { name: 'Incidents' }).waitFor()
    await page.getByRole('button', { name: 'Close the results' }).click()
    await page.getByRole('heading', { name: /Dana/ }).waitFor()
    await page.getByRole('button', { name: 'Clear search' }).press('Enter')
    await page.keyboard.type('fraud')
    await page.getByRole('button', { name: 'Search everything for “fraud”' }).waitFor()
    // Offline comes before Enter, so that the search itself fails.
    await device.offline()
    await page.keyboard.press('Enter')
    await page.getByText('The search failed.').waitFor()
    // The device is online before its network is.
    await page.route('**/status?*', (route) => route.abort(), { times: 2 })
    await device.online()
    // Nothing has been pressed since the failure: the search must start again by itself once the
    // service can be reached.
    await page.getByRole('heading', { name: 'Incidents' }).waitFor()

    const help = page.getByRole('button', { name: 'SOS' })
    await help.press('Enter')
    await page.getByRole('slider', { name: 'Slide to call for help' }).waitFor()
    await page.keyboard.press('Escape')
    // Closing the panel must give the focus back to the button that opened it; polled, because
    // this may come a little after the key.
    await expect.poll(() => help.evaluate((button) => button === document.activeElement)).toBe(true)
  },
  'desktop',
)

journey(
  'a report that did not get through is sent again, and signing out waits for a network',
  async (given) => {
    const { page, service, signIn, device } = given
    const report = {
      incidentTempId: 1_700_000_000_000,
      incidentId: -1,
      insertType: 'submit',
      categoryID: 1,
      outcomeID: 12,
      typeId: 101,
      venueID: 1,
      report_title: 'Bag left behind',
    }
    // Stored before signing in, so the report is already waiting when the app starts. `temp_id`
    // repeats the report's own temporary id as text.
    await dataBaseObj.insertData('createIncidentRequest', {
      json_data: report,
      temp_id: String(report.incidentTempId),
      insertType: 'submit',
      userId: '1',
      written: Date.now(),
      files: [],
    })
    // Only the first attempt fails. A 503 has to leave the report waiting, not refused for good,
    // and its message must show up in the dialog.
    service.refuseNext('insertincident', 503, { error: 'Please try again later.' })
    await signIn()
    // The name of the button is the text of the bar followed by its action.
    await page.getByRole('button', { name: '1 report is waiting to be sent. Show' }).click()
    const dialog = page.getByRole('dialog', { name: 'Waiting to be sent' })
    await dialog.getByText('Bag left behind').waitFor()
    await dialog.getByText('Please try again later.').waitFor()
    await dialog.getByRole('button', { name: 'Send now' }).click()
    await page.getByText('Your stored report has been sent.').waitFor()
    const sent = service.store.all('SELECT id FROM incidents WHERE title = ?', [report.report_title])
    // Exactly one: the report is neither lost nor stored twice by the second attempt.
    expect(sent).toHaveLength(1)
    await dialog.getByRole('button', { name: 'Close' }).last().click()

    // Without a service worker in control, nothing could answer the page's requests once the
    // network is gone.
    await page.waitForFunction('navigator.serviceWorker.controller')
    await device.offline()
    await page.getByRole('button', { name: 'Menu' }).click()
    await page.getByRole('button', { name: 'Settings' }).click()
    await page.getByText('Sign out').click()
    await page.getByText('Signing out needs a network. You are still signed in.').waitFor()
  },
)

journey('one push calls for help, also from a report, and again if it did not get through', async (given) => {
  const { page, service, signIn } = given
  const question = { title: 'Are you safe?', custom_data: { options: [{ button_title: 'I am safe' }] } }
  const push = { since: '2026-12-01 16:42:00', data: [{ modid: '0', ...question }] }
  // With the status 200 this refuses nothing: it puts a prepared answer in place of the next one
  // to `pushMessages`.
  service.refuseNext('pushMessages', 200, push)
  await signIn({ route: '/createIncident/1' })
  // Whoever writes is asked when they say so.
  await page.getByRole('button', { name: 'Next' }).click({ trial: true })
  // The question waits behind this button and doesn't cover the report by itself.
  await page.getByRole('button', { name: 'Open', exact: true }).click()
  await page.getByRole('button', { name: 'I am safe' }).click()
  await page.getByRole('button', { name: /^More/ }).click()
  await page.getByRole('button', { name: 'SOS' }).click()
  const handle = page.getByRole('slider', { name: 'Slide to call for help' })
  // By touch, since the panel around it goes away by a swipe.
  const slide = async (way: number) => {
    // A trial waits until the handle is back in its place and stands still.
    await handle.click({ trial: true })
    const { x, y, width, height } = (await handle.boundingBox())!
    // Points on a level line through the middle of the handle; `way` is the full distance in
    // pixels. A `way` of 400 gives the offsets 0, 40, 200 and 400.
    const along = (part: number) => ({ x: x + width / 2 + way * part, y: y + height / 2 })
    await drag(page, ...[0, 0.1, 0.5, 1].map(along))
  }
  service.refuseNext('sosIncidentSubmit', 503, { error: 'Nobody is there.' })
  // Too short to call. If it did call, it would use up the refusal, and the two long slides would
  // then leave two incidents instead of the one that is counted below.
  await slide(100)
  await slide(400)
  await page.getByText('Your call was not sent. Nobody is there.').waitFor()
  // The same handle works again after a failure, without opening the panel anew.
  await slide(400)
  await page.getByText('Your call has been sent.').waitFor()
  expect(service.store.all("SELECT id FROM incidents WHERE title = 'SOS: Dana Whitlow'")).toHaveLength(1)
  // The report that was being written is still there after the call.
  await page.getByRole('button', { name: 'Next' }).waitFor()
})

journey('a double tap hits nothing that its first press has brought', async ({ page, service, signIn }) => {
  await signIn()
  // Whoever needs help doesn't press gently.
  await page.getByRole('button', { name: 'SOS', exact: true }).dblclick({ delay: 80 })
  // The slider can still be pressed, so the second press has not closed the panel that the first
  // one opened.
  await page.getByRole('slider', { name: 'Slide to call for help' }).click({ trial: true })

  await page.goto('dashboard.html#/incidentView')
  await page.getByRole('button', { name: 'Trolley pushed out' }).dblclick({ delay: 80 })
  await page.getByRole('button', { name: /^Status/ }).click()
  await page.getByText('Closed', { exact: true }).waitFor()

  await page.goto('dashboard.html#/inboxView?pane=add')
  await page.getByRole('combobox', { name: 'To', exact: true }).click()
  await page.getByRole('option').first().click()
  await page.getByRole('button', { name: 'Done' }).click()
  // Counts in the store, since the page alone can't prove that nothing was sent.
  const sent = () => service.store.count('messages WHERE sender_id = 1')
  const before = sent()
  await page.getByRole('button', { name: 'Send', exact: true }).dblclick({ delay: 80 })
  // The first press on Send brings a question. It must still be open after the second, and the
  // equal count shows that it wasn't answered with a yes.
  await page.getByRole('alertdialog').getByRole('button', { name: 'Cancel' }).click()
  expect(sent()).toBe(before)
})

journey('a phone keeps no room at home for news that only other pages tell above them', async (given) => {
  const { page, signIn } = given
  const room = () => page.getByRole('region', { name: 'Notices' }).evaluate((bars) => bars.clientHeight)
  await signIn({ route: '/offenderView' })
  // Makes sure that there is news to tell; otherwise a height of 0 at home would prove nothing.
  await expect.poll(room).toBeGreaterThan(0)
  // Leaves the app in between, so that home is loaded afresh and not just switched to.
  await page.goto('about:blank')
  await page.goto('dashboard.html')
  // The height is read once and without waiting, so the page has to stand first.
  await page.getByRole('link', { name: 'Report an incident' }).waitFor()
  expect(await room()).toBe(0)
})

journey('what happens meanwhile reaches somebody at work', async ({ page, service, signIn }) => {
  // Must come before the app loads, so that its timers run by the clock that is moved on below.
  await page.clock.install()
  // Begun before signing in, because the answer could otherwise pass unseen.
  const first = page.waitForResponse(/pushMessages/)
  await signIn()
  const mail = page.getByRole('button', { name: /^In-mail: [1-9]/ })
  // Takes the number out of the label: 'In-mail: 12' split at the space gives '12' in second
  // place.
  const mails = async () => parseInt((await mail.getAttribute('aria-label'))!.split(' ')[1], 10)
  const before = await mails()
  await first
  // What is planned for the next hour comes now.
  const now = sentTime(new Date())
  // Messages dated later than now become due, which is what makes the count of mails rise at the
  // end.
  service.store.run('UPDATE messages SET date = ? WHERE date > ?', [now, now])
  // The content has markup while the text awaited below has none, so the bar must show it as plain
  // words.
  const call: NewMessage = {
    org_id: 655,
    type: 'alert',
    sender_id: 3,
    date: now,
    subject: 'SOS: Lena Marsh',
    content: '<b>Lena Marsh</b> needs help near <b>Quayside Car Park</b>.',
    details: { type: 'error' },
  }
  sendMessage(service.store, call, [1])
  await page.waitForTimeout(1100)
  // Moves the page's clock by 15 seconds without the test lasting that long, so that the app asks
  // for news again.
  await page.clock.runFor(15_000)
  const text = 'needs help near Quayside Car Park.'
  await page.locator('.header-notices').getByText(text).waitFor()
  await page.getByText('New message').first().waitFor()
  // Something covers the bar.
  await page.getByRole('button', { name: 'SOS', exact: true }).click()
  // While the panel covers the header, the call is shown in a second place, which is hidden again
  // once the panel has gone.
  await page.locator('.notices').getByText(text).waitFor()
  await page.keyboard.press('Escape')
  await page.locator('.notices').getByText(text).waitFor({ state: 'hidden' })
  await page.getByRole('region', { name: 'Calls for help' }).getByLabel('Close this alert').click()
  // 'detached' asks for more than 'hidden': once the call is closed, its text must have left the
  // page, not just be out of sight.
  await page.locator('.notices').getByText(text).waitFor({ state: 'detached' })
  await expect.poll(mails).toBeGreaterThan(before)
})

journey('a call for help stays in sight until somebody has opened it', async ({ page, signIn, device }) => {
  // Another person calls for help from the test itself, without a browser; the page then signs in
  // as the one who is to see it.
  await signInAs('lena.marsh@example.org')
  const place = { sos_inc_id: 1, latitude: 51.5072, logitude: -0.1276 }
  await webRequestObject.postRequest('POST', constanObject.sosIncidentSubmit, place)
  await signIn({ route: '/createIncident/1' })
  const call = page.getByRole('region', { name: 'Calls for help' }).getByText('Lena Marsh needs help')
  const press = async (answer: string) => {
    await call.click()
    await page.getByRole('button', { name: answer }).click()
    // The next press must not meet the question of the last one while it is still closing.
    await page.getByText('Leave this report?').waitFor({ state: 'hidden' })
  }
  await page.getByRole('region', { name: /^What happened, step/ }).waitFor()
  // Gives the report some content, so that leaving it has to be confirmed.
  await page.getByText('Health and safety').click()
  // Staying must not use up the call: it remains until the incident has really been opened.
  await press('Stay')
  await call.waitFor()
  await press('Discard')
  // The position that was sent, now shown with five decimals.
  await page.getByText('51.50720, -0.12760').first().waitFor()
  await call.waitFor({ state: 'hidden' })
  await device.restart()
  // `count` doesn't wait, so the page has to be there first; otherwise 0 would only mean that
  // nothing was drawn yet.
  await page.getByText('Not known yet').first().waitFor()
  expect(await call.count()).toBe(0)
})

journey('an announcement waits for as long as somebody may be calling for help', async ({ page, signIn }) => {
  // An empty function until the promise below replaces it. That happens at once, as the body of a
  // promise runs while it is made.
  let release = () => {}
  const isReleased = new Promise<void>((resolve) => (release = resolve))
  // Holds back the answer with the alerts until `release` is called; set up before signing in, so
  // that the first request is caught.
  await page.route('**/list-app-alerts*', (route) => isReleased.then(() => route.continue()))
  await signIn({ email: 'elin.varga@example.org' })
  await page.getByRole('button', { name: 'SOS', exact: true }).click()
  const handle = page.getByRole('slider', { name: 'Slide to call for help' })
  await handle.click({ trial: true })
  const came = page.waitForResponse(/list-app-alerts/)
  release()
  await came
  // This trial fails if something covers the handle, so the announcement that has just arrived
  // must not have opened over it.
  await handle.click({ trial: true })
  // The key moves the slider to its end, which calls for help as a full slide does.
  await handle.press('End')
  await page.getByText(/^Your call has been sent/).waitFor()
  // Once the call is sent, the announcement that was kept waiting may open.
  await page.getByRole('dialog', { name: 'Lake path closed' }).waitFor()
})
