import { beforeEach, expect, test } from 'vitest'
import { service, signIn } from '../../tests/support/service'
import { RegisterList } from '@/shared/records/register'
import { documents, faqs, links, loadText, news, videos } from './kinds'
import { resourceRegister } from './register'

beforeEach(() => signIn())

test.each([documents, faqs, links, news, videos])(
  'somebody looks through the $title by words and by category',
  async (kind) => {
    const list = new RegisterList(resourceRegister(kind))
    await list.open()
    const [first, ...others] = list.pages.value!
    expect(others.length).toBeGreaterThan(0)
    await expect.poll(() => list.register.tabs!(undefined).length).toBeGreaterThan(1)

    await list.searchWords(first.title)
    expect(list.pages.value!.map(({ title }) => title)).toContain(first.title)
    const category = list.register.tabs!(undefined).find(({ label }) => label === first.category)!
    await list.turnToTab(category.name)
    expect(list.pages.value!.map(({ title }) => title)).toContain(first.title)
    const other = list.register.tabs!(undefined).find(({ name }) => name && name !== category.name)!
    await list.turnToTab(other.name)
    expect(list.pages.value!.map(({ title }) => title)).not.toContain(first.title)

    // Places take the turn of the words.
    await list.search()
    expect([list.words, list.tab, list.pages.state]).toEqual(['', '', 'there'])
  },
)

test('an answer is formatted, and only for people who may read it', async () => {
  const { id } = service.store.one<{ id: number }>(
    "SELECT id FROM resources WHERE kind = 'faq' AND org_id = 655",
  )!
  expect((await loadText(faqs, id)).detail).toContain('<')
  service.store.run("UPDATE users SET permissions = json_set(permissions, '$.8', 4) WHERE id = 1")
  await expect(loadText(faqs, id)).rejects.toThrow('not allowed')
})
