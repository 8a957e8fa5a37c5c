import { expect, test } from 'vitest'
import { signIn } from '../../tests/support/service'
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

  Object.assign(form.pair, { question_1: 3, answer_1: 'Mr Finch' })
  await form.submit()
  expect(Object.keys(form.wrong)).toEqual(['question2', 'answer2'])
  Object.assign(form.pair, { question_2: 12, answer_2: 'Baker' })
  await form.submit()
  expect(form.success).toBe('Your security questions have been updated.')

  const next = new UpdateQuestions()
  await next.current.refresh()
  expect([next.verifying, next.current.value?.titles[0]]).toEqual([true, 'Who was your favourite teacher?'])
})
