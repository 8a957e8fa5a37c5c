/*
 * Drives a quick add of a fire door check through the real page, from the menu to the rows that
 * the service stores. Each walk signs in, opens the add with begin and sets the location with
 * chooseVenue; reports then reads back what arrived. The first walk is held up by an incomplete
 * form and then sends one report with its picture. The second is refused, restarts the device and
 * gives the report up, so it must leave nothing at the service.
 */
import { expect } from 'vitest'
import type { Page } from 'playwright-core'
import { journey, type Journey } from '../../tests/support/journey'
import { pickFiles } from '../../tests/support/pick'

const photo = { name: 'door.png', mimeType: 'image/png', buffer: Buffer.from('A picture') }

const press = (page: Page, name: string) => page.getByRole('button', { name, exact: true }).click()

async function begin(page: Page): Promise<void> {
  await press(page, 'Menu')
  await page.getByText('Add New Incident').click()
  await page.getByText('Fire door check-Checks and patrols').click()
  await page.getByText('Fail', { exact: true }).click()
}

async function chooseVenue(page: Page, name: string): Promise<void> {
  await page.getByRole('group', { name: 'Location' }).getByRole('combobox').click()
  await page.getByRole('option', { name }).click()
}

/**
 * Only incidents with a temporary_id count as sent from here. What was sent is parsed and spread
 * beside the row's own id, so that a walk can check both at once.
 */
const reports = ({ service }: Journey) =>
  service.store
    .all<{ id: number; sent: string }>('SELECT id, sent FROM incidents WHERE temporary_id IS NOT NULL')
    .map(({ id, sent }) => ({ id, ...JSON.parse(sent) }))

journey('a guard reports a broken fire door in a few taps', async (walk) => {
  const { page, signIn, service } = walk
  await signIn()
  await begin(page)
  // Both messages have to appear after one press: the form marks each question it shows as checked
  // before it looks for the first gap, so the lack of a location doesn't hide the unanswered
  // question.
  await press(page, 'Submit')
  await page.getByText('Please select the location').waitFor()
  await page.getByText('Please answer the question above').waitFor()

  await chooseVenue(page, 'Harbour Gate Centre')
  await page.getByText('Fail', { exact: true }).click()
  await page.getByRole('textbox', { name: 'What is wrong with it?' }).fill('The closer leaks')
  await pickFiles(page.getByRole('button', { name: 'Upload', exact: true }), photo)
  await press(page, 'Submit')

  await page.getByText('Added Successfully!').waitFor()
  const [report, ...others] = reports(walk)
  await page.getByRole('status').getByText(String(report.id), { exact: true }).waitFor()
  expect(others).toEqual([])
  expect(report.dynamicQues).toMatchObject([
    {
      parentQuestioId: 5001,
      answer: [{ answer: 'Fail' }, { answer: 'The closer leaks' }, { fileid: [expect.anything()] }],
    },
  ])
  // The page doesn't tell when the picture has been stored, so its row is polled for. It belongs
  // to question 5004, which asked for it, and not to the parent 5001 that groups the answers.
  await expect
    .poll(() =>
      service.store.all('SELECT incident_id, name, question_id FROM incident_files WHERE incident_id = ?', [
        report.id,
      ]),
    )
    .toEqual([{ incident_id: report.id, name: 'door.png', question_id: 5004 }])
})

journey(
  'what was entered survives a refusal and a closed page, and goes only when it is given up',
  async (walk) => {
    const { page, signIn, service, device } = walk
    await signIn()
    await begin(page)
    await chooseVenue(page, 'Harbour Gate Centre')
    await page.getByText('Fail', { exact: true }).click()
    const problem = page.getByRole('textbox', { name: 'What is wrong with it?' })
    await problem.fill('The closer leaks')

    service.refuseNext('v1/insertincident', 422, { error: 'This venue is closed.' })
    await press(page, 'Submit')
    await page.getByText('This venue is closed.').waitFor()
    expect(await problem.inputValue()).toBe('The closer leaks')
    // The locator looks its field up anew on each use, so after the restart it reads what the
    // device brought back, not the old page.
    await device.restart()
    expect(await problem.inputValue()).toBe('The closer leaks')

    await press(page, 'Cancel')
    await press(page, 'No')
    expect(await problem.inputValue()).toBe('The closer leaks')
    await press(page, 'Cancel')
    await press(page, 'Yes')
    await problem.waitFor({ state: 'detached' })
    expect(reports(walk)).toEqual([])
  },
)
