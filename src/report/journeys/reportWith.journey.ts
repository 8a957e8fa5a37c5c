/*
 * One journey presses the button that starts a report with an offender in situations where the
 * report cannot open or is not decided on. After a failed press and after going back, the list of
 * attached records in localStorage has to be empty, so that a later report does not include
 * somebody by accident.
 */
import { expect } from 'vitest'
import { journey } from '../../../tests/support/journey'
import { FormPage } from '../../../tests/support/report/formPage'

journey('a report with an offender takes nobody along who was pressed for in vain', async (walk) => {
  const { page, signIn, device } = walk
  const report = page.getByRole('button', { name: 'Report with this offender' })
  const attached = () => page.evaluate('localStorage.attachedRecords ?? "[]"')
  const form = new FormPage(page)
  // Nothing is kept yet, and the code of the report gets lost until the page opens anew.
  let isLost = true
  await page.route(/offline\.js/, (route) => route.abort())
  // The flag is read at each request, so changing it later lets the same address through.
  await page.route(/ReportPage-.*\.js/, (route) => (isLost ? route.abort() : route.continue()))

  await signIn({ route: '/offenderView?id=7' })
  await report.waitFor()
  await device.offline()
  await report.click()
  await page.getByText(/^No connection/).waitFor()
  expect(await attached()).toBe('[]')

  await device.online()
  // The flag changes when a new document has loaded, so this press succeeds only if the page is
  // loaded again.
  page.once('domcontentloaded', () => (isLost = false))
  await report.click()
  await page.getByText('is part of this report.').waitFor()
  await form.answer('Category', 'Security')
  await form.next()
  await form.question('Outcome').waitFor()

  // A change of the hash alone would keep the running page, so a blank page comes in between.
  await page.goto('about:blank')
  await page.goto('dashboard.html#/offenderView?id=8')
  await report.click()
  await page.getByText('Continue your last report?').waitFor()
  await page.goBack()
  await report.waitFor()
  expect(await attached()).toBe('[]')
  // Nothing was decided.
  await report.click()
  await page.getByText('Continue your last report?').waitFor()
})
