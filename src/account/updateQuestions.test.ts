/*
 * Drives the security questions form against the test service: the current questions are answered
 * first, then the same submit call sends new ones. The tests share what the service stores, so the
 * second depends on the questions and answers that the first has saved. The last uses another
 * account, which starts without questions to verify.
 */
import { expect, test } from 'vitest'
import { service, signIn } from '../../tests/support/service'
import { UpdateQuestions } from './updateQuestions'

test('new security questions take the place of the current ones once these are answered', async () => {
  await signIn()
  const form = new UpdateQuestions()
  await form.current.refresh()
  expect(form.verifying).toBe(true)
  expect(form.current.value?.titles[1]).toBe('In which town were you born?')

  Object.assign(form.pair, { answer_1: 'Biscuit', answer_2: 'Leeds' })
  await form.submit()
  expect(form.wrong).toEqual({ answer2: 'This is not the answer that we know.' })
  form.pair.answer_2 = 'Poole'
  await form.submit()
  expect(form.verifying).toBe(false)

  Object.assign(form.pair, { question_1: 3, answer_1: 'Mr O’Finch' })
  await form.submit()
  expect(Object.keys(form.wrong)).toEqual(['question2', 'answer2'])
  Object.assign(form.pair, { question_2: 12, answer_2: 'Baker' })
  // With the answer lost no success is shown, yet the form stays past the verification, so the
  // same pair can simply be sent again.
  service.loseNextAnswer('updateSecurityQuestion')
  await form.submit()
  expect([form.success, form.verifying]).toEqual(['', false])
  await form.submit()
  expect(form.success).toBe('Your security questions have been updated.')

  const next = new UpdateQuestions()
  await next.current.refresh()
  expect([next.verifying, next.current.value?.titles[0]]).toEqual([true, 'Who was your favourite teacher?'])
})

test('only whoever has just answered the current questions replaces them, in the same session', async () => {
  await signIn()
  const form = new UpdateQuestions()
  await form.current.refresh()
  const { question1, question2 } = form.current.value!
  const answer = async () => {
    // The straight apostrophe and trailing space differ from what was saved before, and still have
    // to be accepted.
    Object.assign(form.pair, { answer_1: "Mr O'Finch ", answer_2: 'Baker' })
    await form.submit()
  }
  await answer()
  expect([question1, question2, form.verifying]).toEqual([3, 12, false])
  const chosen = { question_1: 1, answer_1: 'Biscuit', question_2: 12, answer_2: 'Poole' }
  Object.assign(form.pair, chosen)
  // The new session doesn't count the answers given in the old one, so the update is refused and
  // the form sets the chosen pair aside until the questions are answered again.
  await signIn()
  await form.submit()
  expect([form.verifying, form.failure]).toEqual([true, 'Please answer your current questions again.'])
  await answer()
  expect(form.pair).toEqual(chosen)
  await form.submit()
  expect(form.success).toBe('Your security questions have been updated.')
})

test('questions that were set on another device meanwhile are asked first', async () => {
  await signIn('joel.penhale@example.org')
  const forms = [new UpdateQuestions(), new UpdateQuestions()]
  // Both forms load before either saves, so neither expects a verification; the second learns of
  // the first one's questions when its update is refused.
  for (const form of forms) await form.current.refresh()
  for (const [index, form] of forms.entries()) {
    expect(form.verifying).toBe(false)
    const answer_1 = ['Biscuit', 'Crumb'][index]
    Object.assign(form.pair, { question_1: 1, answer_1, question_2: 12, answer_2: 'Poole' })
    await form.submit()
  }
  expect(forms.map(({ success, verifying }) => [!!success, verifying])).toEqual([
    [true, false],
    [false, true],
  ])
})
