/*
 * Exercises the page that lists a venue's keyholders and logs the calls made to them, against the
 * test service. Each test opens a small form, lets `show` choose a venue and wait for its list,
 * and then checks what the step shows against what the report holds. The two differ on purpose:
 * looking at the list writes nothing, while Next on a new report or a saved call does. Every test
 * starts signed in and ends on real timers.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { compareClocks } from '@/core/clock'
import { configuration } from '@/core/configuration'
import { fields } from '@/shared/questions/formFields'
import { openPages } from '../../../../tests/support/report/openPages'
import { cutOff, reconnect, service, signIn } from '../../../../tests/support/service'
import { noCall } from '../../model/parts/keyholders'
import type { Start } from '../../model/reportForm'
import type { KeyholdersStep } from './keyholders.step'

const venueOf = (name: string) =>
  service.store.one<{ id: number }>('SELECT id FROM venues WHERE name = ?', [name])!
const names = ({ people }: KeyholdersStep) => people.map(({ staff_name }) => staff_name)

beforeEach(() => signIn())
afterEach(() => void vi.useRealTimers())

/**
 * The keyholders page stands between two others, so a test can press Next and see where the form
 * lands. `show` waits only until loading is over, which includes the state 'failed', so it also
 * serves the test without a network.
 */
async function open(start?: Start) {
  const opened = await openPages<KeyholdersStep>([[fields.reporter], [fields.keyholders], [fields.title]], {
    start,
  })
  const { form, report } = opened
  const show = async (venue: string) => {
    report.chooseVenue(venueOf(venue))
    form.show(fields.keyholders)
    const step = form.steps[0] as KeyholdersStep
    await expect.poll(() => step.found.state !== 'loading').toBeTruthy()
    return step
  }
  return { ...opened, show }
}

/**
 * Logs a call to the first person on their first number, through the same three steps as the
 * popup.
 */
function call(step: KeyholdersStep, outcome: string, note = '') {
  step.openPopup(0, step.numbersOf(0)[0])
  step.write({ outcome, note })
  step.saveKeyholderPopup()
}

it('the keyholders of the venue enter a new report with Next, and go with the venue', async () => {
  const { form, report, show } = await open()
  expect(names(await show('Harbour Gate Centre'))).toEqual(['Dana Whitlow', 'Nia Prosser', 'Mara Osei'])
  expect(report.KeyholderData).toEqual({})
  await form.next()
  expect(report.keyholder).toMatchObject([{ work_mobile: noCall() }, {}, {}])
  const step = await show('Northfield Park')
  // Choosing another venue empties KeyholderData again, so nobody from Harbour Gate Centre stays
  // in the report.
  expect([names(step), report.KeyholderData]).toEqual([['Beth Anscombe', 'Rowan Tilley'], {}])
})

it('a call is written down with its time, changed and taken out again', async () => {
  // Only Date is faked. The real timers go on running, which `expect.poll` in `show` needs.
  vi.useFakeTimers({ toFake: ['Date'], now: new Date(2024, 2, 3, 9, 5) })
  const { report, show } = await open()
  const step = await show('Harbour Gate Centre')
  // The service answers by the real clock.
  compareClocks(new Date().toUTCString())
  const logged = () => Object.values(report.keyholder)[0]?.work_mobile
  // Without an outcome the save is refused: nothing is logged, and the popup stays open for the
  // next `write` to complete the same call.
  call(step, '')
  expect([step.incomplete, logged()]).toEqual([true, undefined])
  step.write({ outcome: 'No answer', note: 'Rang for long' })
  step.saveKeyholderPopup()
  // Months count from 0 in the Date constructor, so 2024, 2, 3 is 3 March. Hours and minutes are
  // stored without padding: 9:05 becomes '9:5'.
  const first = {
    call_log_outcome: 'No answer',
    call_log_note: 'Rang for long',
    call_log_datetime: '3/3/2024 9:5',
  }
  expect([logged(), step.call]).toEqual([first, undefined])

  step.openPopup(0, step.numbersOf(0)[0])
  step.write({ note: 'Never mind' })
  expect(step.changed).toBe(true)
  step.cancelPopup()
  expect(logged()).toEqual(first)
  // Removing a call puts the empty entry of `noCall()` back, not undefined, so the person keeps an
  // entry in the report.
  step.openPopup(0, step.numbersOf(0)[0])
  step.remove()
  expect(logged()).toEqual(noCall())
})

it('a call stays with whoever was called when the list comes anew in another order', async () => {
  const { report, show } = await open()
  const step = await show('Harbour Gate Centre')
  step.openPopup(0, step.numbersOf(0)[0])
  // The list is turned round while the popup is open. Had the step remembered only position 0, the
  // call would now go to whoever was last before.
  step.found.value = [...step.found.value!].reverse()
  expect(step.call?.name).toBe('Dana Whitlow')
  step.write({ outcome: 'Answered' })
  step.saveKeyholderPopup()
  // The two parts of the report belong together by position: the index of the logged call must
  // lead to Dana in KeyholderData too.
  const called = Object.values(report.keyholder).findIndex((calls) => calls.work_mobile.call_log_outcome)
  expect(Object.values(report.KeyholderData)[called]).toMatchObject({ staff_name: 'Dana Whitlow' })
})

it('only the numbers show that the organisation lets people see', async () => {
  await configuration.replace({
    userInfo: { ...configuration.get('userInfo')!, display_phone_numbers_staff: ['3', 1] },
  })
  const { show } = await open()
  const step = await show('Harbour Gate Centre')
  expect(step.numbersOf(0).map(({ phone }) => phone)).toEqual(['work_mobile', 'home_phone'])
})

it('without a network it says that the numbers can’t be had, and nobody is held up', async () => {
  const { form, show } = await open()
  // The network goes after the form has opened but before the list is asked for, so that only the
  // loading of the keyholders fails.
  cutOff()
  const step = await show('Harbour Gate Centre')
  expect([step.found.state, names(step)]).toEqual(['failed', []])
  await form.next()
  expect(form.page?.fields).toEqual([fields.title])
  await reconnect()
})

it('a stored report shows its calls, and changes only when somebody calls', async () => {
  const { show, form, report } = await open({
    stored: { incidentId: 1, categoryID: 1, outcomeID: 5, typeId: 10 },
  })
  const step = await show('Harbour Gate Centre')
  await form.next()
  expect(report.KeyholderData).toEqual({})
  // The step is used after the form has moved on. Next left the stored report alone; this one call
  // brings in all three keyholders, not just the one who was called.
  call(step, 'Answered')
  expect(report.KeyholderData).toHaveLength(3)
})
