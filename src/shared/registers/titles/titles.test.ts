import { expect, test } from 'vitest'
import { signIn } from '../../../../tests/support/service'
import { listTitles } from './requests'
import { TitleForm } from './titleForm'

test('two people who change different terms of a title both keep theirs', async () => {
  await signIn()
  const [title] = await listTitles()
  const forms = [1, 2].map(() => new TitleForm({ title, renew: () => {} }))
  for (const form of forms) await form.show()
  forms[0].written.keyTerms = 'roof'
  forms[1].written.blockedTerms = 'holiday'
  for (const form of forms) expect(await form.save()).toBe(true)
  const changed = (await listTitles()).find(({ id }) => id === title.id)
  expect(changed).toEqual({ ...title, keyTerms: 'roof', blockedTerms: 'holiday' })
})
