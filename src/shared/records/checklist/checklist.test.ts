/*
 * Lets three holders of answers work on one task, to check that what isn't sent outlives a newer
 * record and that saving leaves others' answers alone. All take the same record first; then
 * `theirs` saves, `mine` takes the result, and `others` saves from the old record. Each step rests
 * on what the last one left in the service.
 */
import { expect, test } from 'vitest'
import { constanObject } from '@/core/addresses'
import { loadTask } from '@/shared/records/tasks/detail'
import { service, signIn } from '../../../../tests/support/service'
import { ChecklistAnswers, type Asking } from './checklist'

test('what somebody answers stays theirs while the task changes, and apart from what the server has', async () => {
  await signIn()
  const { id } = service.store.one<{ id: number }>(
    "SELECT id FROM tasks WHERE title = 'Open the centre' AND assigned_to = 1 AND status < 3",
  )!
  const url = constanObject.updateChecklistsOnLineForm
  const asking: Asking = { role: 'taskCheckLists', name: 'task', id, url, signs: true }
  const [mine, theirs, others] = [1, 2, 3].map(() => new ChecklistAnswers(asking, () => {}))
  const before = await loadTask(id)
  for (const answers of [mine, theirs, others]) await answers.take(before)
  mine.fields[0].answer = '06:45'
  mine.signature = 'data:image/png;base64,AA=='
  theirs.fields[0].answer = '07:00'
  theirs.fields[1].answer = theirs.fields[1].options![1]
  // The signature is mandatory and empty, so save gives false before it posts, whichever status is
  // asked for.
  expect(await theirs.save('completed')).toBe(false)
  expect(theirs.wrong.signature).toBeTruthy()
  expect(await theirs.save('in progress')).toBe(false)
  theirs.signature = 'data:image/png;base64,BB=='
  expect(await theirs.save('in progress')).toBe(true)

  const now = await loadTask(id)
  await mine.take(now)
  // `mine` wrote only the first answer and keeps it; the second comes from what `theirs` saved.
  expect(mine.fields.slice(0, 2).map(({ answer }) => answer)).toMatchObject(['06:45', { label: 'No' }])
  expect(mine.signature).toBe('data:image/png;base64,AA==')
  // `fields` holds only the active fields, so its index 0 is index 1 in the whole form here.
  expect(now.online_form!.fields[1].answer).toBe('07:00')
  // Somebody else completed it: what is only here can still be read.
  expect(mine.missingIn(now)).toMatchObject([{ answer: '06:45' }])
  mine.leave()

  // Whoever has it open since before answers another question.
  others.fields[1].answer = others.fields[1].options![0]
  others.signature = 'data:image/png;base64,CC=='
  // The first field still holds its old answer here, but is named in `unchanged`, so '07:00'
  // stays.
  expect(await others.save('in progress')).toBe(true)
  const { online_form } = await loadTask(id)
  expect(online_form!.fields.slice(1, 3).map(({ answer }) => answer)).toMatchObject([
    '07:00',
    { label: 'Yes' },
  ])
})
