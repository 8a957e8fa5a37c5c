/*
 * Takes two reports from the empty form to the service's store. The first is filled in online and
 * runs into refusals at several pages before it is accepted; the second is written and submitted
 * offline across two restarts, and its photo is refused once. Both must arrive as one incident
 * with one file, which reports() and files() read from the store.
 */
import { expect } from 'vitest'
import { journey, type Journey } from '../../../tests/support/journey'
import { FormPage } from '../../../tests/support/report/formPage'

/**
 * The part of an incident's row that is used here. The sent column stays JSON text, so each test
 * parses it where it needs it.
 */
interface Stored {
  id: number
  title: string
  status: number
  sent: string
}

const reports = ({ service }: Journey) =>
  service.store.all<Stored>('SELECT * FROM incidents WHERE temporary_id IS NOT NULL')

/**
 * Finds files through the same temporary_id condition as the reports, so a file attached to some
 * other incident is not counted.
 */
const files = ({ service }: Journey) =>
  service.store.all<{ incident_id: number; name: string; question_id: number | null }>(
    'SELECT * FROM incident_files WHERE incident_id IN (SELECT id FROM incidents WHERE temporary_id IS NOT NULL)',
  )

journey('a person reports an incident, from the menu to its number', async (walk) => {
  const { page, signIn } = walk
  const form = new FormPage(page)
  await signIn()
  await form.press('Menu')
  await form.press('Add New Incident')
  await page.getByRole('link', { name: 'Add New Incident' }).click()

  // Nothing is chosen yet, so the first page has to refuse to go on.
  await form.next()
  await form.isRefused('Please choose a category.')
  await form.classify('Police informed', 'Anti-social behaviour')
  await form.chooseVenue()
  await form.next()
  await form.write('Title', 'At the north gate')
  // Midnight is chosen on purpose: hour 0 and minute 0 are valid answers and must not be taken for
  // missing ones. The time of the sent date is checked for this below.
  for (const part of ['Hours', 'Minutes']) {
    await form.question('When did it start?').getByLabel(part).selectOption('00')
  }
  const day = form.question('When did it start?').getByRole('textbox')
  // The day the form filled in is kept, so that it can be put back after the empty field has been
  // refused.
  const today = await day.inputValue()
  await day.fill('')
  await form.next()
  await form.isRefused('Enter a day such as')
  await day.fill(today)
  await form.next()
  await form.answer('What did they do?', 'Refused to leave')
  await form.next()

  await form.write('How many were there?', '2')
  for (const look of ['Grey hood', 'Red cap']) {
    await form.press('Add another')
    await page.getByRole('textbox').last().fill(look)
  }
  await form.next()
  await form.answer('Have you seen this before?', 'Yes')
  await page.getByRole('textbox').first().fill('Every week')
  await form.next()
  await form.answer('Did a camera see it?', 'Yes')
  await form.write('Which camera?', '14')
  // The question whether anybody was hurt is still open, so this press has to be refused.
  await form.next()
  // The message outlives the moment in which somebody could have gone on typing.
  await page.waitForTimeout(800)
  await form.isRefused('Insufficient Information')
  await form.answer('Was anybody hurt?', 'No')
  // The second press must not pass over a page that nobody has seen.
  await form.tap(page.getByRole('button', { name: 'Next' }), 2)
  await form.sayNoOffenders()

  await form.answer('Do you have any files?', 'Yes')
  await form.attachPhoto()
  // Changing to No would drop the attached photo, so the form asks first. After Cancel both the
  // Yes and the photo have to remain, and the check for gate.png further down relies on that.
  await form.answer('Do you have any files?', 'No')
  await form.press('Cancel')
  expect(await page.getByRole('radio', { name: 'Yes' }).isChecked()).toBe(true)
  await form.write('Comment', 'They left towards the station.')
  await form.next()
  // Submitted without a signature first, to see the refusal. The same report goes through once it
  // is signed.
  await form.press('Submit')
  await form.isRefused('Please sign.')
  await form.sign()
  await form.press('Submit')

  await page.getByText('Thank you').waitFor()
  const [report, ...others] = reports(walk)
  // The number shown is the incident's id plus 20000, so id 7 would read IR-20007.
  await page.getByText(`IR-${20_000 + report.id}`).waitFor()
  expect(others).toEqual([])
  const sent = JSON.parse(report.sent)
  // Formatted in the local time zone, the one in which midnight was chosen.
  expect(new Date(sent.date).toLocaleTimeString('en-GB')).toBe('00:00:00')
  expect(sent).toMatchObject({
    report_title: 'At the north gate',
    comment: { additionalComment: 'They left towards the station.' },
    signature: { image: expect.stringMatching(/^data:image/) },
  })
  // The answers lie in groups, each with a list of its own. They are flattened into one list,
  // because the check below is not about the group an answer came from.
  const answers = sent.dynamicQues.flatMap((group: { answer: { answer: unknown }[] }) =>
    group.answer.map(({ answer }) => answer),
  )
  // Order and further answers don't matter here. A choice from a list is sent as an array, while
  // written answers are plain strings, even the numbers.
  expect(answers).toEqual(
    expect.arrayContaining([['Refused to leave'], '2', 'Grey hood', 'Red cap', 'No', 'Yes', '14']),
  )
  // The file may arrive after the report, so the store is asked until it is there.
  await expect.poll(() => files(walk)).toMatchObject([{ incident_id: report.id, name: 'gate.png' }])

  // Whoever taps on before the next screen has come gets to the one chosen last.
  await page.getByRole('main').evaluate(async (main) => {
    // The links are collected before the first click, so the second one can be clicked at once.
    // Both clicks run inside the page, because Playwright's own would wait for each element to be
    // ready and be too slow for this.
    const ways = [...main.querySelectorAll<HTMLElement>('a, button')]
    for (const name of ['Home', 'New linked report']) {
      ways.find((way) => way.innerText.trim() === name)!.click()
      await new Promise((pause) => setTimeout(pause))
    }
  })
  await page.waitForURL(/linked_incident_id/)
  await form.isAt('What happened')
})

journey('a report outlives its page, without a network, and arrives once', async (walk) => {
  const { page, signIn, device, service } = walk
  const form = new FormPage(page)
  // Set up before the sign-in so that the response can't be missed. A colleague is chosen later
  // without a network, so the list has to have come before that.
  const colleagues = page.waitForResponse(/ListStaffMembers/)
  await signIn({ route: '/createIncident' })
  await colleagues
  await page.waitForFunction('navigator.serviceWorker.controller')
  await device.offline()
  await form.begin('Police informed', 'Criminal damage')
  await form.answer('Was anybody hurt?', 'No')
  await form.next()
  await form.write('What is damaged?', 'The door of the north gate')
  await form.pickPhoto('Upload')
  await page.getByText('on device').waitFor()
  // The report has neither been saved nor submitted at this point. The text and the photo both
  // have to come back after the restart.
  await device.restart()

  await page.getByText('on device').waitFor()
  expect(await page.getByRole('textbox').inputValue()).toBe('The door of the north gate')
  await form.next()
  await form.next()
  await form.answer('Were the police informed?', 'Yes')
  await form.answer('Are the police coming?', 'Yes')
  await form.next()
  await form.next()
  await form.answer('Was another member of staff involved?', 'Yes')
  await form.choose('Who was it?', /^Tom Brandt/)
  await form.press('Done')
  await form.next()
  await form.answer('Was a vehicle damaged, or in an accident?', 'No')
  await form.next()
  await form.next()
  await form.sign()
  await form.press('Submit')
  await page.getByText('Your report is stored on this device').waitFor()
  await page.getByRole('link', { name: 'Home' }).click()
  await page.waitForURL(/#\/dashboard/)
  // This restart comes after the submission, so the finished report has to survive on the device
  // too. The store is still empty, as the network has been off since before the report was begun.
  await device.restart()
  expect(reports(walk)).toEqual([])

  // Arranged before the network returns, because sending begins by itself then. Just the next
  // upload of files is refused, so a later attempt can succeed.
  service.refuseNext('UploadAllIncidentFiles', 422, { error: 'There is no room for it.' })
  await device.online()
  // The report goes out although its file is refused; the file is counted and shown on its own.
  await page.getByText('Your stored report has been sent.').waitFor()
  await form.press('Close')
  await page.getByRole('button', { name: '1 file could not be sent. Show' }).click()
  const waiting = page.getByRole('dialog', { name: 'Waiting to be sent' })
  await waiting.getByText('There is no room for it.').waitFor()
  await waiting.getByRole('button', { name: 'Delete gate.png' }).click()
  // Cancelling the deletion has to keep the file waiting. Otherwise "Send now" would have nothing
  // to send and the last check would find no file.
  await form.press('Cancel')
  await waiting.getByRole('button', { name: 'Send now' }).click()
  await waiting.getByText('Nothing is waiting any more.').waitFor()
  const [report, ...others] = reports(walk)
  expect(others).toEqual([])
  expect(JSON.parse(report.sent)).toMatchObject({ report_title: 'At the north gate', insertType: 'submit' })
  // The number in question_id shows that the photo is still tied to a question after being stored,
  // refused and sent again. One entry means that the two attempts did not leave two files.
  expect(files(walk)).toMatchObject([{ incident_id: report.id, question_id: expect.any(Number) }])
})
