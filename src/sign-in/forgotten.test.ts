/*
 * Follows both ways to replace a forgotten password, by security questions and by mail. The two
 * forms share one flow, so the tests read its pane to see where the server's answer has led.
 */
import { beforeEach, expect, test } from 'vitest'
import { keys } from '@/core/keys'
import { sendSignIn } from '../../tests/support/signInPage'
import { SignInFlow } from './flow'
import { Forgotten, ForgottenAnswers } from './forgotten'

beforeEach(() => keys.clear())

test('a forgotten password is replaced by who knows the answers, and no longer opens anything', async () => {
  const mara = 'mara.osei@example.org'
  const flow = new SignInFlow()
  const screen = new Forgotten(flow)
  screen.email = 'nobody@example.org'
  await screen.submit()
  expect([screen.failure, flow.pane]).toEqual(['There is no account with this e-mail address.', 'sign-in'])
  // The spaces check that the address is trimmed before it is sent.
  screen.email = ` ${mara} `
  await screen.submit()
  expect(flow.pane).toBe('forgotten-answers')

  const answers = new ForgottenAnswers(flow)
  await answers.lists.refresh()
  expect(answers.questions).toEqual(['What was the name of your first pet?', 'In which town were you born?'])
  // Everything is still empty, and the first gap in the form's order is the one reported.
  await answers.submit()
  expect(answers.failure).toBe('Please answer the first question.')
  Object.assign(answers, { password: 'Quite-New-66', repeated: 'Quite-New-66' })
  Object.assign(answers.answers, { answer_1: 'biscuit', answer_2: 'leeds' })
  await answers.submit()
  expect(answers.failure).toBe('Your answers do not match.')
  // Only the wrong answer is replaced; the other entries have outlasted the refusal.
  answers.answers.answer_2 = 'Poole'
  await answers.submit()
  expect([flow.pane, flow.success]).toEqual(['sign-in', 'Your new password is set. Please sign in with it.'])

  expect((await sendSignIn(mara)).signIn.failure).toBe('Login Error : Invalid Credentials')
  // The new password leads to the PIN, the next step for this account.
  expect((await sendSignIn(mara, 'Quite-New-66')).pane).toBe('pin')
})

test('the forgotten password of somebody without questions is replaced by mail', async () => {
  const joel = 'joel.penhale@example.org'
  const flow = new SignInFlow()
  const screen = new Forgotten(flow)
  screen.email = joel
  await screen.submit()
  expect([flow.pane, flow.forgottenAddress]).toEqual(['reset-sent', joel])
  // From here the way back is the address form, not the sign-in form.
  flow.back()
  expect(flow.pane).toBe('forgotten')
})
