/*
 * Checks which answers count as questions: a record keyed by id becomes a list, null means there
 * are none, and an error sent with status 200 is still a failure.
 */
import { beforeAll, expect, test } from 'vitest'
import { service, signIn } from '../../../../tests/support/service'
import { downloadDynamicQuestions } from './questions'

beforeAll(() => signIn())

test.each([
  [{ 4: { question_id: 4 }, 7: { question_id: 7 } }, 2],
  [null, 0],
])('%j has %i questions', async (answer, count) => {
  service.refuseNext('GenerateDynamicQuestions', 200, answer)
  expect(await downloadDynamicQuestions('dynamicQuestions')).toHaveLength(count)
})

// The record becomes a list whose one entry has no question_id; the bare text is turned down for
// being a text.
test.each([{ error: 'Out of memory' }, 'Out of memory'])(
  '%j has none that a form could go by',
  async (answer) => {
    service.refuseNext('GenerateDynamicQuestions', 200, answer)
    await expect(downloadDynamicQuestions('dynamicQuestions')).rejects.toThrow(
      'The server sent no questions.',
    )
  },
)
