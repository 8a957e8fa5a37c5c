/*
 * Walks through reports that are changed, left, reopened or sent late, and checks both what the
 * page shows and what the service has stored. FormPage drives the form, the device switches the
 * network off and on, and reports() reads the resulting incidents from the service's store. Many
 * journeys end by counting those incidents, since a change sent as a new report would show up as a
 * second row.
 */
import { expect } from 'vitest'
import { journey, type Journey } from '../../../tests/support/journey'
import { FormPage } from '../../../tests/support/report/formPage'

const DRAFT = 4

/**
 * Takes just the incidents with a temporary_id, so others in the store don't disturb the counts.
 * The sent column is JSON text and is parsed here, so that a test can match single answers in it.
 */
const reports = ({ service }: Journey) =>
  service.store
    .all<{ id: number; status: number; sent: string }>(
      'SELECT * FROM incidents WHERE temporary_id IS NOT NULL',
    )
    .map(({ sent, ...report }) => ({ ...report, sent: JSON.parse(sent) }))

// The first save reaches the server, the second stays on the device, and the submission follows
// once the network is back. All three have to end in the same row.
journey('a report that is saved twice on its way is one incident in the end', async (walk) => {
  const { page, signIn, device } = walk
  const form = new FormPage(page)
  await signIn({ route: '/createIncident' })
  // The controller is null until a service worker has taken over the page. Going offline before
  // that would test a page without its worker.
  await page.waitForFunction('navigator.serviceWorker.controller')
  await form.begin('Goods not recovered', 'Fraud')
  await form.save()
  expect(reports(walk)).toMatchObject([{ status: DRAFT }])

  // Answered after the first save, so the save without a network holds something the server does
  // not have yet.
  await form.choose('What was false?', 'Card')
  await device.offline()
  await form.save('Saved on this device')
  await device.online()
  await form.next()
  await form.answer('Was anybody hurt?', 'No')
  await form.next()
  await form.sayNoOffenders()
  await form.sayNoGoods()
  await form.write('Comment', 'Gone within seconds')
  await form.press('Submit')
  await page.getByText('Thank you').waitFor()
  // A draft sent from the device as an incident of its own would land in others.
  const [report, ...others] = reports(walk)
  expect(others).toEqual([])
  expect(report.status).not.toBe(DRAFT)
  expect(report.sent.comment).toEqual({ additionalComment: 'Gone within seconds' })
})

journey(
  'another type asks other questions, and an answer can bring a part of the form',
  async ({ page, signIn }) => {
    const form = new FormPage(page)
    const parts = page.getByRole('navigation', { name: 'Parts of the report' })
    await signIn({ route: '/createIncident' })
    await form.begin('Police informed', 'Theft')
    await form.isAt('What was seen')
    await form.answer('How were the goods taken?', 'Grabbed and run')

    // Goes back to the start through the list of parts, because the type is chosen there. The
    // report already has an answer that belongs to Theft when the type changes to Fraud.
    await parts.getByRole('button', { name: 'Overview' }).click()
    await parts.getByRole('button', { name: 'What happened' }).click()
    await form.next()
    await form.next()
    await form.answer('Type', 'Fraud')
    // Names match by substring unless exact is set, so a button whose name merely contains
    // "Change" could be matched too.
    await page.getByRole('button', { name: 'Change', exact: true }).click()
    await form.next()
    await form.next()
    await form.next()
    await form.isAt('The payment')

    await parts.getByRole('button', { name: 'Details' }).click()
    // count() answers at once without waiting, so First aid has to be absent at this moment. It
    // comes with Yes below and is passed over again after No, where Next leads straight to
    // Offenders.
    expect(await parts.getByText('First aid').count()).toBe(0)
    await form.choose('What was false?', 'Card')
    await form.next()
    await form.answer('Was anybody hurt?', 'Yes')
    await parts.getByText('First aid').waitFor()
    await form.answer('Was anybody hurt?', 'No')
    await form.next()
    await form.isAt('Offenders')
    // Back has to pass over the part that was taken away as well, and lead to the question about
    // injuries.
    await form.press('Back')
    await form.question('Was anybody hurt?').waitFor()
  },
  'desktop',
)

journey(
  'whoever leaves in the middle of a report stays, saves or discards it',
  async (walk) => {
    const { page, signIn } = walk
    const form = new FormPage(page)
    const home = page.getByRole('link', { name: 'One Pellmoor' })
    const anew = page.getByRole('link', { name: 'Add New Incident' })
    await signIn()
    await form.press('Add New Incident')
    await anew.click()
    await form.begin('Goods not recovered', 'Theft', 'Two bottles')
    await form.answer('How were the goods taken?', 'Grabbed and run')

    // Two ways of staying are tried in turn: the button after a link was clicked, and Escape after
    // the browser's Back. Neither may lose the address of the form or the answer given in it.
    await home.click()
    await form.press('Stay')
    await page.goBack()
    await page.getByRole('alertdialog').waitFor()
    await page.keyboard.press('Escape')
    await page.getByRole('alertdialog').waitFor({ state: 'hidden' })
    // The browser's Back may already have changed the address when the question appears, so the
    // address of the form has to be there once the question is closed.
    await page.waitForURL(/#\/createIncident/)
    expect(
      await form.question('How were the goods taken?').getByRole('radio', { checked: true }).count(),
    ).toBe(1)

    // The link leads to the form that is already open. It still has to ask, save the draft and
    // then begin an empty report at the first part.
    await anew.click()
    await page.getByRole('alertdialog').getByRole('button', { name: 'Save draft' }).click()
    await form.isAt('What happened')
    expect(reports(walk)).toMatchObject([{ status: DRAFT, sent: { report_title: 'Two bottles' } }])
    expect(reports(walk)[0].sent.dynamicQues).toMatchObject([{ answer: [{ answer: 'Grabbed and run' }] }])

    await form.begin('Goods not recovered', 'Theft', 'Three bottles')
    await home.click()
    await form.press('Discard')
    // Waits until the link is gone before stepping back, so that the step is not taken while the
    // discarded form is still being left.
    await anew.waitFor({ state: 'hidden' })
    // Going back after a discard has to show the welcome page, not the form that was given up.
    await page.goBack()
    await page.getByRole('heading', { name: 'Welcome Dana' }).waitFor()
    await form.press('Add New Incident')
    await anew.click()
    await form.isAt('What happened')
    // The new form must hold nothing of the discarded report. The one stored incident is still the
    // draft "Two bottles", so "Three bottles" was not sent.
    expect(await page.getByRole('radio', { checked: true }).count()).toBe(0)
    expect(reports(walk)).toHaveLength(1)
  },
  'desktop',
)

// Three copies are added and the middle one is deleted, so what is stored has a gap that reopening
// must not show. The answers have to come back in order, and changing the last of them must not
// make another incident.
journey('copies of a group come back when their report is opened again', async (walk) => {
  const { page, signIn } = walk
  const form = new FormPage(page)
  await signIn({ route: '/createIncident' })
  await form.begin('Asked to leave', 'Anti-social behaviour')
  await form.answer('What did they do?', 'Refused to leave')
  await form.next()
  for (const look of ['Grey hood', 'Nobody', 'Red cap']) {
    await form.press('Add another')
    await page.getByRole('textbox').last().fill(look)
  }
  // The number belongs to the second copy, "Nobody". The plain Delete after it confirms, which
  // leaves "Grey hood" and "Red cap".
  await form.press('Delete 2')
  await form.press('Delete')
  await form.next()
  await form.next()
  await form.answer('Was anybody hurt?', 'No')
  await form.next()
  await form.sayNoOffenders()
  await form.press('Submit')
  await page.getByText('Thank you').waitFor()

  const { id } = reports(walk)[0]
  await page.goto(`dashboard.html#/incident/${id}/edit`)
  await form.openPart('Details')
  await form.next()
  const looks = page.getByRole('textbox', { name: 'look like' })
  // Reads all the fields in one go, so that a surplus copy or a wrong order fails as well as a
  // wrong text.
  expect(
    await looks.evaluateAll((fields) => fields.map((field) => (field as HTMLInputElement).value)),
  ).toEqual(['Grey hood', 'Red cap'])
  await looks.last().fill('Red cap, blue coat')
  await form.save('Saved', 'Save changes')
  // Saving changes to a submitted incident must neither turn it back into a draft nor add a second
  // one.
  const [report, ...others] = reports(walk)
  expect(others).toEqual([])
  expect(report.status).not.toBe(DRAFT)
  expect(JSON.stringify(report.sent.dynamicQues)).toContain('Red cap, blue coat')
})

// With skip_validation set, Next lets incomplete pages pass and the check comes at Submit. It
// names one part at a time, and "Go there" leads to it: first Offenders, then What was seen.
journey('where nobody is held up, the form says at the end what is missing', async (walk) => {
  const { page, signIn, service } = walk
  const form = new FormPage(page)
  // The number of pages depends on the answers, so this presses Next for as long as there is such
  // a button, and then submits.
  const goToEnd = async () => {
    while (await page.getByRole('button', { name: 'Next' }).count()) await form.next()
    await form.press('Submit')
  }
  // json_set changes this one key and keeps the rest of the configuration. It runs before the
  // sign-in, so the form is begun with the setting in place.
  service.store.run("UPDATE incident_configuration SET record = json_set(record, '$.skip_validation', 1)")
  // The address brings the classification along, so the form opens at Where and when and not at
  // What happened.
  await signIn({ route: '/createIncident/1/12/102' })
  await form.isAt('Where and when')
  await form.write('Title', 'At the north gate')
  await form.next()
  await form.choose('What was false?', 'Card')
  await goToEnd()
  await form.isRefused('Error in Offenders')
  await form.press('Go there')
  await form.sayNoOffenders()
  await goToEnd()
  await form.isRefused('Error in What was seen')

  await form.press('Go there')
  await form.answer('Was anybody hurt?', 'No')
  await goToEnd()
  await page.getByText('Thank you').waitFor()
  // The two refused submissions must have left nothing behind in the store.
  expect(reports(walk)).toHaveLength(1)
})

journey(
  'whoever came by the address of the form stays in it, or leaves by one press of Back',
  async (walk) => {
    const { page, signIn } = walk
    const form = new FormPage(page)
    // One full round of Back and Stay. The pause gives a late change of page time to happen;
    // without it isAt could pass just before the form disappears.
    const stays = async () => {
      await page.goBack()
      await form.press('Stay')
      await page.waitForTimeout(500)
      await form.isAt('What happened')
    }
    await signIn({ route: '/createIncident' })
    await form.answer('Category', 'Security')
    await stays()
    // The second round catches a question that is asked only once. The single Back after it shows
    // that staying has not piled up entries in the history which would have to be stepped through.
    await stays()
    await page.goBack()
    await form.press('Discard')
    await page.waitForURL(/appconfig.js/)

    await signIn()
    await page.getByRole('heading', { name: 'Welcome Dana' }).waitFor()
    // Setting the hash changes the route without loading the page again. This time the welcome
    // page comes before the form in the history, and the discard has to end there.
    await page.evaluate(() => (location.hash = '#/createIncident'))
    await form.answer('Category', 'Security')
    await stays()
    await page.goBack()
    await form.press('Discard')
    await page.getByRole('heading', { name: 'Welcome Dana' }).waitFor()
  },
)

// The draft is saved while a person has no more than part of a first name. Reopening it has to
// bring back that unfinished entry, and not just the answers that were complete.
journey(
  'Back leaves a report whose draft is saved, and somebody half written down is there again',
  async (walk) => {
    const { page, signIn } = walk
    const form = new FormPage(page)
    await signIn()
    await page.getByRole('heading', { name: 'Welcome Dana' }).waitFor()
    await page.evaluate(() => (location.hash = '#/createIncident'))
    await form.begin('Goods not recovered', 'Theft')
    await form.describeTheft()
    await form.answer('Was an offender involved?', 'Yes')
    await form.answer('How do you want to name them?', 'Somebody new')
    await form.sayInvolved()
    await form.next()
    await page.getByLabel('First name').fill('Al')
    // Nobody goes back within the blink of an eye.
    await page.waitForTimeout(200)
    await page.goBack()
    await page.getByRole('alertdialog').getByRole('button', { name: 'Save draft' }).click()
    await page.getByRole('heading', { name: 'Welcome Dana' }).waitFor()
    // No step here writes this title, so it comes from one of the FormPage helpers.
    await page.getByRole('link', { name: /At the north gate/ }).click()
    // This is the answer changesWords offers when there are changes beyond what was saved.
    await form.press('Continue')
    await page.getByLabel('First name').waitFor()
    expect(await page.getByLabel('First name').inputValue()).toBe('Al')
    expect(reports(walk)).toHaveLength(1)
  },
)

// The network is gone, back for a moment, and gone again. The moment between is enough to send the
// draft, so the later changes belong to an incident the server already has and must not become a
// second one.
journey('a draft goes on without a network, though a minute of one has sent it', async (walk) => {
  const { page, signIn, device } = walk
  const form = new FormPage(page)
  await signIn()
  await page.waitForFunction('navigator.serviceWorker.controller')
  await device.offline()
  await page.evaluate(() => (location.hash = '#/createIncident'))
  await form.begin('Police informed', 'Criminal damage')
  await form.answer('Was anybody hurt?', 'No')
  await form.next()
  await form.pickPhoto('Upload')
  await page.getByText('on device').waitFor()
  await form.save('Saved on this device')
  await form.press('Close')
  await device.online()
  await page.getByText('Your stored report has been sent.').waitFor()
  const draft = page.getByRole('link', { name: /At the north gate/ })
  await draft.waitFor()
  // The network ends before the draft is opened, so both opening it and saving the change have to
  // work from the device.
  await device.offline()
  await draft.click()
  await form.write('What is damaged?', 'The door')
  await form.save('Saved on this device')
  await device.online()
  // Sending starts by itself once the network is back, so the store is asked repeatedly until the
  // new answer is there.
  await expect.poll(() => JSON.stringify(reports(walk))).toContain('The door')
  const [{ status, sent }, ...others] = reports(walk)
  expect([status, others]).toEqual([DRAFT, []])
  // Its photo, which only the server has by then, stays with it.
  expect(JSON.stringify(sent.dynamicQues)).toMatch(/"fileid":\[\d+\]/)
})
