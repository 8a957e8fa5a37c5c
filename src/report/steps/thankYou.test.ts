/*
 * Checks against the test service that the last page shows the priority the server holds, even
 * when the answer to a change never arrives.
 */
import { expect, test } from 'vitest'
import { fields } from '@/shared/questions/formFields'
import { rate } from '@/shared/registers/incidents/rating'
import { service, signIn } from '../../../tests/support/service'
import { openPages, shown } from '../../../tests/support/report/openPages'
import type { ThankYouStep } from './thankYou.step'

test('what is changed after a report stands as the server has it, also after a lost answer', async () => {
  await signIn()
  const { id, priority } = service.store.one<{ id: number; priority: number }>(
    'SELECT id, priority FROM incidents WHERE org_id = 655 AND status = 1 AND priority > 0',
  )!
  const { form } = await openPages([[fields.selectedOffenders]])
  form.receipt = { inc_id: id, tmp_id: 1, priority_id: priority }
  form.show(fields.thankYou)
  const step = shown<ThankYouStep>(form)
  // Searched anew each time, because loading puts a new list in the step.
  const rating = () => step.ratings.find(({ name }) => name === 'Priority')!
  await expect.poll(() => rating()?.value).toBe(priority)

  const other = rating().options.find((option) => option.id !== priority)!.id
  // The server makes the change but its answer is lost. So rate gives false, and only
  // renewRatings, which loads the details again, shows the new value.
  service.loseNextAnswer('updatePriority')
  expect(await rate(rating(), other)).toBe(false)
  await step.renewRatings()
  expect(rating().value).toBe(other)
})
