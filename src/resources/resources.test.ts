/*
 * Checks the libraries against a test service: searching and turning tabs through a register list,
 * the exact parameters that a search sends, restoring a saved search, and reading a single text.
 * The parameters are tested directly on the function, the rest through requests. Signing in anew
 * comes before each test.
 */
import { beforeEach, expect, test } from 'vitest'
import { service, signIn } from '../../tests/support/service'
import { RegisterList, type Asked } from '@/shared/records/register'
import { documents, faqs, links, loadText, news, videos } from './kinds'
import { parametersOf, resourceRegister } from './register'

beforeEach(() => signIn())

test.each([documents, faqs, links, news, videos])(
  'somebody looks through the $title by words and by category',
  async (kind) => {
    const list = new RegisterList(resourceRegister(kind))
    await list.open()
    const [first, ...others] = list.pages.value!
    expect(others.length).toBeGreaterThan(0)
    // Loading the list starts the categories without waiting for them, so the tabs are polled.
    // More than one means that a category stands beside "All".
    await expect.poll(() => list.register.tabs!(undefined).length).toBeGreaterThan(1)

    await list.searchWords(first.title)
    expect(list.pages.value!.map(({ title }) => title)).toContain(first.title)
    const category = list.register.tabs!(undefined).find(({ label }) => label === first.category)!
    await list.turnToTab(category.name)
    expect(list.pages.value!.map(({ title }) => title)).toContain(first.title)
    // The "All" tab has an empty name, so asking for a name leaves it out.
    const other = list.register.tabs!(undefined).find(({ name }) => name && name !== category.name)!
    await list.turnToTab(other.name)
    expect(list.pages.value!.map(({ title }) => title)).not.toContain(first.title)

    // Places take the turn of the words, within the category.
    await list.search()
    expect([list.words, list.tab, list.pages.state]).toEqual(['', other.name, 'there'])
  },
)

// Without searching, the words still go along but the type is 3: tab '2' with 'fire' asks for
// category '2' within the words. While searching, the type of the search wins, as with the 2 for
// places. A country of 0 counts as not chosen, so only 'faq-venue' joins the own places, which are
// empty here.
test.each<[what: string, asked: Partial<Asked>, sent: object]>([
  ['everything at first', {}, {}],
  ['words', { search: { name: 'fire' }, searching: true }, { 'search-text': 'fire', type: 1 }],
  ['a category of everything', { tab: '2' }, { 'category-id': '2', type: 3 }],
  [
    'a category of what words found',
    { tab: '2', search: { name: 'fire' } },
    { 'search-text': 'fire', 'category-id': '2', type: 3 },
  ],
  [
    'all categories again',
    { search: { name: 'fire' } },
    { 'search-text': 'fire', 'category-id': 0, type: 3 },
  ],
  [
    'places within a category',
    { tab: '2', search: { country: 0, venue: [7] }, searching: true },
    { country: [], region: [], zone: [], venue: [], 'faq-venue': [7], 'category-id': '2', type: 2 },
  ],
])('a library is asked for %s', async (_what, asked, sent) => {
  const whole = { tab: '', part: {}, search: {}, searching: false, ...asked }
  expect(await parametersOf(faqs, whole)).toEqual(sent)
})

test('a reload brings back what was searched for, and words end the filter', async () => {
  const list = new RegisterList(resourceRegister(documents))
  await list.open()
  expect(list.filters.chips).toEqual([])
  const [place] = list.filters.record.value!.country!
  list.filters.choosePlaces('country', [place])
  list.filters.apply()
  expect(list.filters.chips).toHaveLength(1)
  await list.searchWords('evacuation')
  expect(list.filters.chips).toEqual([])
  await list.turnToTab('1')
  // A second list starts from nothing but the saved state, as after a reload. Only the words and
  // the tab can lead it to this one document.
  const again = new RegisterList(resourceRegister(documents))
  await again.restore(list.saved)
  expect(again.pages.value!.map(({ title }) => title)).toEqual(['Evacuation plan'])
})

test('an answer is formatted, and only for people who may read it', async () => {
  const { id } = service.store.one<{ id: number }>(
    "SELECT id FROM resources WHERE kind = 'faq' AND org_id = 655",
  )!
  expect((await loadText(faqs, id)).detail).toContain('<')
  // The same request succeeded just before, so the refusal can only come from the changed
  // permissions.
  service.store.run("UPDATE users SET permissions = json_set(permissions, '$.8', 4) WHERE id = 1")
  await expect(loadText(faqs, id)).rejects.toThrow('not allowed')
})
