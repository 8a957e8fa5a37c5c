/*
 * Runs the sign-in flow against the test service and checks which pane or page comes next. Most
 * tests sign somebody in with `sendSignIn`, act on the flow it returns, and then look at the pane,
 * the stored keys or the recorded page openings.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { keys } from '@/core/keys'
import { pages } from '@/core/pages'
import { isSignedIn } from '@/core/session'
import { dataBaseObj } from '@/core/tables'
import { hasConfiguration } from '@/shared/device/download/download'
import { outbox } from '@/shared/device/outbox/outbox'
import { sendSignIn } from '../../tests/support/signInPage'
import { cutOff, reconnect, service } from '../../tests/support/service'
import { ChooseQuestions } from './chooseQuestions'
import { SignInFlow, type Pane } from './flow'
import { openingPane } from './lock'

/**
 * Opening a page is only recorded, so the tests can ask for the page without leaving their own.
 */
const opened = vi.spyOn(pages, 'open').mockReturnValue()
const HOUR = 60 * 60 * 1000

// A new flow picks its first pane from the stored keys, so those of one test must not reach the
// next.
beforeEach(() => keys.clear())

test.each<[string, Pane]>([
  ['sofia.quarrie@example.org', 'change-password'],
  ['mara.osei@example.org', 'pin'],
  ['joel.penhale@example.org', 'choose-questions'],
])('%s is asked for what is still due', async (email, pane) => {
  expect((await sendSignIn(email)).pane).toBe(pane)
  // In, but with a step left: their reports go out, and the main page stays shut.
  expect([keys.get('token'), isSignedIn()]).toEqual([expect.stringMatching(/^Bearer ./), false])
})

// The lock lasts eight hours, so 7.9 and 8.1 lie on either side of its end. The last row shows
// that a due change of password goes before the PIN.
test.each<[hours: number, settings: Record<string, number>, Pane]>([
  [7.9, { is_pin_allowed: 1 }, 'pin'],
  [8.1, { is_pin_allowed: 1 }, 'sign-in'],
  [1, { is_pin_allowed: 0 }, 'sign-in'],
  [1, { is_pin_allowed: 1, enabled_change_password: 1 }, 'change-password'],
])('%d hours after the last touch, with %j, the page opens with %s', (hours, settings, pane) => {
  // The times start at 1 because a last touch of 0 would count as none.
  for (const [name, value] of Object.entries({ loginTimeStamp: 1, lastTouchTimeStamp: 1, ...settings }))
    keys.set(name, value)
  expect(openingPane(1 + hours * HOUR)).toBe(pane)
})

test('two questions are chosen before the first way in', async () => {
  const flow = await sendSignIn('joel.penhale@example.org')
  const screen = new ChooseQuestions(flow)
  await screen.lists.refresh()
  const { security_questions_1: first, security_questions_2: second } = screen.lists.value!
  // With one question and no answers the pair is incomplete, so this first submit sends nothing.
  screen.pair.question_1 = first[0].id_question
  await screen.submit()
  expect(flow.welcoming).toBe(false)
  Object.assign(screen.pair, { answer_1: 'Rex', question_2: second[1].id_question, answer_2: 'Baker' })
  // The complete pair now fails on its way, and the flow must not go on. The next submit sends the
  // same pair again.
  service.loseNextAnswer('saveSecurityQuestion')
  await screen.submit()
  expect(flow.welcoming).toBe(false)
  await screen.submit()
  expect([flow.welcoming, isSignedIn()]).toEqual([true, true])
  expect([keys.get('display_security_question'), keys.get('securityQuestionSet')]).toEqual(['', '1'])
})

test('a forced change of the password may wait, until the next sign-in', async () => {
  const flow = await sendSignIn('sofia.quarrie@example.org')
  // Leaving without a change keeps the key, which only `passwordChanged` removes.
  flow.leavePassword()
  expect([flow.welcoming, keys.get('enabled_change_password')]).toEqual([true, '1'])
  // A download that is still running is shared, so this waits for it to end before the next
  // sign-in.
  await flow.openMainPage()
  expect((await sendSignIn('sofia.quarrie@example.org')).pane).toBe('change-password')
})

test('a forced change of the password leads on, and sends what waited', async () => {
  const sending = vi.spyOn(outbox, 'flush')
  // Without a waiting row the flow would return before it reaches the outbox.
  await dataBaseObj.insertData('createIncidentRequest', { temp_id: '1', userId: 'somebody' })
  const flow = await sendSignIn('sofia.quarrie@example.org')
  flow.passwordChanged()
  // The flow moves on 300 milliseconds after the change, hence the polling.
  await expect.poll(() => opened).toHaveBeenCalledWith('main')
  await expect.poll(() => sending).toHaveBeenCalledWith('resend')
  expect(keys.get('enabled_change_password')).toBe('')
})

test('whoever signed in at an identity service gets in without a network, too', async () => {
  // Being let in without a network needs a session and a downloaded configuration, so both are
  // fetched first.
  await (await sendSignIn('ravi.imlay@example.org')).openMainPage()
  await expect.poll(hasConfiguration).toBeTruthy()
  APP_CONFIG.feature = { getMock: true }
  // Each call builds a new flow, as a freshly opened page would.
  const opens = async () => {
    await new SignInFlow().prepare()
    return opened.mock.lastCall
  }
  expect(await opens()).toEqual(['hosted'])
  cutOff()
  // An answer that was on its way may come yet, and prove a network.
  await expect.poll(opens).toEqual(['main'])
  await reconnect()
  // The feature setting is global and would otherwise carry over into later tests.
  APP_CONFIG.feature = {}
})
