/*
 * Walks the sign-in panes through their objects alone, with no page rendered. A test signs in
 * through a flow, builds a pane on that flow or on a new one, fills and submits it, then reads the
 * messages, the flow's current pane and the stored keys. A new flow takes its start from the keys
 * that an earlier sign-in left, which is how a returning person is played. Service, keys and the
 * spy on opened pages are shared, so they are reset before each test.
 */
import { beforeEach, describe, expect, test, vi } from 'vitest'
import { keys } from '@/core/keys'
import { pages } from '@/core/pages'
import { dataBaseObj } from '@/core/tables'
import { ChangePassword } from '@/shared/security/changePassword'
import { outbox } from '@/shared/outbox/outbox'
import { cutOff, reconnect, service } from '../../tests/support/service'
import { ChooseQuestions } from './chooseQuestions'
import { SignInFlow } from './flow'
import { Forgotten, ForgottenAnswers } from './forgotten'
import { Pin } from './pin'

/**
 * The stub stays for the whole file; mockClear() in beforeEach drops only its recorded calls.
 */
const opened = vi.spyOn(pages, 'open').mockReturnValue()

const mara = ['mara.osei@example.org', 'Harbour-Gate-6'] as const
const joel = ['joel.penhale@example.org', 'Station-Arcade-7'] as const
const owen = ['owen.tarrant@example.org', 'Tramyard-8'] as const

/**
 * A refused sign-in does not throw here: the flow comes back with the message in
 * flow.signIn.failure.
 */
async function signIn(email: string, password: string): Promise<SignInFlow> {
  const flow = new SignInFlow()
  Object.assign(flow.signIn, { email, password })
  await flow.signIn.login()
  return flow
}

/**
 * type() takes the whole text and not one keystroke, so each digit is added to what the pane still
 * holds: with '24681' left over, entering '1' submits '246811'.
 */
async function enter(pin: Pin, digits: string): Promise<string> {
  for (const digit of digits) pin.type(pin.digits + digit)
  await pin.submit()
  return pin.failure
}

beforeEach(async () => {
  await service.renew()
  keys.clear()
  opened.mockClear()
})

describe('the PIN', () => {
  test('opens a locked session, but only the right one', async () => {
    await signIn(...mara)
    // Set after the sign-in, because storing a session removes the lock.
    keys.set('locked', 1)
    const flow = new SignInFlow()
    const pin = new Pin(flow)
    expect([flow.pane, pin.title]).toEqual(['pin', 'Mara Enter Passcode'])

    expect(await enter(pin, '24681')).toBe('Please provide 6 digits passcode')
    // Seven digits are refused as a whole and not cut to six, so the five from before stay.
    pin.type('2468109')
    expect([pin.failure, pin.digits]).toEqual(['Only 6 digits are allowed', '24681'])
    // This sends '246811'. The refusal empties the digits, so the next entry starts from nothing.
    expect(await enter(pin, '1')).toBe('Login Error : Invalid Credentials')
    expect([pin.digits, keys.get('locked')]).toEqual(['', '1'])

    const before = keys.get('token')
    expect(await enter(pin, '246810')).toBe('')
    expect(keys.get('locked')).toBe('')
    // The answer to a PIN brings a token of its own, which replaces the one from the password.
    expect(keys.get('token')).not.toBe(before)
    expect(flow.welcoming).toBe(true)
  })

  test('is chosen twice alike, and not one that others would guess', async () => {
    // Must come before the sign-in: the pane lets a PIN be chosen only if the flow has an answer
    // and that answer left no PIN available.
    service.store.run('UPDATE users SET pin = NULL WHERE email = ?', [mara[0]])
    const flow = await signIn(...mara)
    const pin = new Pin(flow)
    // One is a sequence, the other repeats a digit. Neither is remembered as the first entry, so
    // the title does not move on to the repeat.
    for (const weak of ['123456', '112345']) {
      expect(await enter(pin, weak)).toMatch(/^Error : Please enter a different PIN with\n- No sequence/)
      expect(pin.title).toBe('Enter a 6 digit PIN for quick access in the future')
    }
    await enter(pin, '135792')
    expect(pin.title).toBe('Repeat PIN')
    // A mismatch keeps the first entry, so '135792' needs to be typed only once more to be saved.
    expect(await enter(pin, '135798')).toBe('Sorry. Passcodes do not match.')
    expect(await enter(pin, '135792')).toBe('')
    expect(keys.get('is_pin_available')).toBe('1')
    expect(flow.welcoming).toBe(true)
  })

  test('says that nothing can be sent without a network, and keeps the digits', async () => {
    await signIn(...mara)
    const pin = new Pin(new SignInFlow())
    cutOff()
    await enter(pin, '246810')
    // Only refused credentials empty the digits; a request that never arrived leaves them for
    // another try.
    expect([pin.offline, pin.digits]).toEqual([expect.stringMatching(/^No connection/), '246810'])
    await reconnect()
  })

  test('gives way to the password after one idle period', async () => {
    await (await signIn(...mara)).openMainPage()
    await dataBaseObj.replaceTables({
      userInfo: [{ user_config: { time_out: '1', idle_time_out_period: '4' } }],
    })
    // The clock is replaced before the pane exists, so that the pane's interval is registered with
    // the fake one.
    vi.useFakeTimers({ toFake: ['Date', 'setInterval', 'clearInterval'] })
    const flow = new SignInFlow()
    const pin = new Pin(flow)
    // The pane starts its interval only after it has read userInfo; time moved on before that
    // would trigger nothing.
    await vi.waitFor(() => expect(vi.getTimerCount()).toBe(1))
    vi.advanceTimersByTime(29 * 60_000)
    expect(flow.pane).toBe('pin')
    vi.advanceTimersByTime(61_000)
    expect(flow.pane).toBe('sign-in')
    pin.leave()
    vi.useRealTimers()
  })
})

test('two questions are chosen before the first way in', async () => {
  const flow = await signIn(...joel)
  const screen = new ChooseQuestions(flow)
  // The ids come from the service's lists, so these have to be loaded before a question can be
  // picked.
  await screen.lists.refresh()
  const [first, second] = [screen.lists.value!.security_questions_1, screen.lists.value!.security_questions_2]
  screen.pair.question_1 = first[0]!.id_question
  // One question without an answer is not enough, and the flow must not let the person in.
  await screen.submit()
  expect(flow.welcoming).toBe(false)
  Object.assign(screen.pair, { answer_1: 'Rex', question_2: second[1]!.id_question, answer_2: 'Baker' })
  await screen.submit()
  expect(flow.welcoming).toBe(true)
  expect([keys.get('display_security_question'), keys.get('securityQuestionSet')]).toEqual(['', '1'])
})

test('a forced change of the password leads on, and sends what waited', async () => {
  const sending = vi.spyOn(outbox, 'flush')
  await dataBaseObj.insertData('createIncidentRequest', { temp_id: '1', userId: 'somebody' })
  const flow = await signIn('sofia.quarrie@example.org', 'Northfield-5')
  const form = new ChangePassword()
  // The form is the same throughout and Object.assign keeps earlier entries, so each call names
  // only what changes. By the fourth call it holds 'wrong' and 'Northfield-55' twice.
  const change = async (entries: Partial<ChangePassword>) => {
    await Object.assign(form, entries).confirm()
    return form.failure
  }
  expect(await change({})).toBe('Please enter your current password')
  // The wrong current password goes unmentioned as yet: the rules for the new one, and then its
  // repetition, are checked first.
  expect(await change({ current: 'wrong', fresh: 'Northfield' })).toBe(
    'New password does not meet the requirements',
  )
  expect(await change({ fresh: 'Northfield-55' })).toBe('Passwords do not match')
  expect(await change({ repeated: 'Northfield-55' })).toBe('Your current password is not right.')
  expect(await change({ current: 'Northfield-5' })).toBe('')
  expect(form.changed).toBe(true)
  // The form was built without the flow, so the test has to report the change itself.
  flow.passwordChanged()
  // passwordChanged() is not awaited, so the main page may open a little later.
  await vi.waitFor(() => expect(opened).toHaveBeenCalledWith('main'))
  expect(sending).toHaveBeenCalledWith('resend')
  expect(keys.get('enabled_change_password')).toBe('')
})

describe('a forgotten password', () => {
  test('is replaced by who knows the answers, and no longer opens anything', async () => {
    const flow = new SignInFlow()
    const screen = new Forgotten(flow)
    screen.email = 'nobody@example.org'
    await screen.submit()
    expect([screen.failure, flow.pane]).toEqual(['There is no account with this e-mail address.', 'sign-in'])
    // The spaces around the address must not keep the account from being found.
    screen.email = ` ${mara[0]} `
    await screen.submit()
    expect(flow.pane).toBe('forgotten-answers')

    const answers = new ForgottenAnswers(flow)
    await answers.lists.refresh()
    expect(answers.questions).toEqual([
      'What was the name of your first pet?',
      'In which town were you born?',
    ])
    // With everything empty, the missing answer is reported before the missing password.
    await answers.submit()
    expect(answers.failure).toBe('Please answer the first question.')
    Object.assign(answers, { password: 'Quite-New-66', repeated: 'Quite-New-66' })
    // Only 'leeds' is wrong: below, the second answer alone is corrected, and 'biscuit' passes in
    // lower case.
    Object.assign(answers.answers, { answer_1: 'biscuit', answer_2: 'leeds' })
    await answers.submit()
    expect(answers.failure).toBe('Your answers do not match.')
    answers.answers.answer_2 = 'Poole'
    await answers.submit()
    expect([flow.pane, flow.success]).toEqual([
      'sign-in',
      'Your new password is set. Please sign in with it.',
    ])

    // The old password must fail and the new one work, which then leads on to the PIN.
    expect((await signIn(...mara)).signIn.failure).toBe('Login Error : Invalid Credentials')
    expect((await signIn(mara[0], 'Quite-New-66')).pane).toBe('pin')
  })

  test('of somebody without questions is replaced by mail', async () => {
    const flow = new SignInFlow()
    const screen = new Forgotten(flow)
    screen.email = joel[0]
    await screen.submit()
    expect([flow.pane, flow.forgottenAddress]).toEqual(['reset-sent', joel[0]])
    // Back goes to the form for the address, not all the way to the sign-in.
    flow.back()
    expect(flow.pane).toBe('forgotten')
  })
})

test('two answers are asked at the sign-in where the organisation wants them', async () => {
  const flow = await signIn(...owen)
  expect(flow.pane).toBe('sign-in-questions')
  const { signIn: screen } = flow
  Object.assign(screen.answers, { answer_1: 'Biscuit', answer_2: 'Poole' })
  // The same form is sent a second time, now with the answers, so the test has to go on with the
  // flow of the first attempt.
  await screen.login()
  expect(flow.welcoming).toBe(true)
})
