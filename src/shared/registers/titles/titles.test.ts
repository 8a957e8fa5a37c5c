/*
 * Checks against the test service that saving a title leaves alone what somebody else changed in
 * it meanwhile. The forms are opened on titles just listed, and the list is read again after the
 * saves.
 */
import { expect, test } from 'vitest'
import { service, signIn } from '../../../../tests/support/service'
import { listTitles } from './requests'
import { TitleForm } from './titleForm'

test('two people who change different terms of a title both keep theirs', async () => {
  await signIn()
  const [title] = await listTitles()
  const forms = [1, 2].map(() => new TitleForm({ title, renew: () => {} }))
  // Both are open before either is saved, so the second still has the old key terms when it goes
  // out.
  for (const form of forms) await form.show()
  forms[0].written.keyTerms = 'roof'
  forms[1].written.blockedTerms = 'holiday'
  for (const form of forms) expect(await form.save()).toBe(true)
  const changed = (await listTitles()).find(({ id }) => id === title.id)
  expect(changed).toEqual({ ...title, keyTerms: 'roof', blockedTerms: 'holiday' })
})

test('a title whose answer got lost keeps what a colleague corrected since', async () => {
  await signIn()
  const [title] = await listTitles()
  const terms = async () => (await listTitles()).find(({ id }) => id === title.id)!
  const open = async () => {
    const form = new TitleForm({ title: await terms(), renew: () => {} })
    await form.show()
    return form
  }
  const form = await open()
  form.written.keyTerms = 'gate'
  service.loseNextAnswer('monitoring/update')
  expect(await form.save()).toBe(false)
  form.leave()
  const colleague = await open()
  await colleague.discard()
  colleague.written.keyTerms = 'north gate'
  expect(await colleague.save()).toBe(true)
  // The form wrote "gate" before its answer got lost. Sending that again with the priority terms
  // would undo "north gate".
  form.written.priorityTerms = 'lorry'
  expect(await form.save()).toBe(true)
  expect(await terms()).toMatchObject({ keyTerms: 'north gate', priorityTerms: 'lorry' })
})
