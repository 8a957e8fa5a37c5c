/*
 * Checks the library routes through one app that is set up while the module loads: filters, pages,
 * the choice of venues, and whether what the lists point to opens. Requests go through one helper
 * where the parsed answer matters and through another where status and headers do.
 */
import { expect, test } from 'vitest'
import { everybodySignedIn } from '../../tests/support/everybody'

const DANA = 'dana.whitlow@example.org'
const TOM = 'tom.brandt@example.org'

const { app, store, tokens, ask } = await everybodySignedIn()

/**
 * Gives the raw response, without a network in between, so that refusals can be examined too.
 */
const get = (path: string, email = DANA) =>
  app.inject({ url: path, headers: { authorization: `Bearer ${tokens[email]}` } })
/**
 * An answer without data counts as an empty list, which the search for "no such thing" relies on.
 */
const titles = async (path: string): Promise<string[]> =>
  ((await ask(DANA, path)).data ?? []).map(({ title }: { title: string }) => title)

test.each<[path: string, titles: string[]]>([
  ['list-faqs?search-text=swap+shift&type=1', ['How do I swap a shift?']],
  ['list-faqs?category-id=2&type=3', ['How do I swap a shift?']],
  ['list-faqs?search-text=device&category-id=1&type=3', ['What happens to a report that I write offline?']],
  ['list-documents?search-text=no+such+thing&type=1', []],
])('%s has %j', async (path, found) => {
  expect(await titles(path)).toEqual(found)
})

test('documents come in pages, and those of a venue with those for all of them', async () => {
  const first = await ask(DANA, 'list-documents')
  expect(first).toMatchObject({ current_page: 1, prev_page_url: null })
  expect((await ask(DANA, 'list-documents?page=2')).data[0].id).not.toBe(first.data[0].id)

  // Looked up by name, so the test does not depend on how venues are numbered.
  const venue = (name: string) =>
    store.one<{ id: number }>('SELECT id FROM venues WHERE name = ?', [name])!.id
  const [chosen, usual] = [venue('Northfield Park'), venue('Station Arcade')]
  // Both filters are sent on purpose: the one with the kind in front has to win, and the bare one
  // must add nothing.
  const there = await titles(`list-documents?document-venue[]=${chosen}&venue[]=${usual}&type=2`)
  expect(there).toEqual(expect.arrayContaining(['Floor plan, Northfield Park', 'Evacuation plan']))
  expect(there).not.toContain('Floor plan, Station Arcade')
})

test('everything opens for those who may see it, and a lost file says so', async () => {
  const { data } = await ask(DANA, 'list-documents?search-text=barriers')
  // Being listed does not mean that the file is there.
  const lost = await get(data[0].url)
  expect([lost.statusCode, lost.json().error]).toEqual([404, 'File not found.'])
  const [form] = (await ask(DANA, 'list-documents?search-text=ban+from')).data
  expect((await get(form.url)).headers['content-type']).toBe('application/pdf')

  const [news] = (await ask(DANA, 'list-news?search-text=radios')).data
  const { image, detail } = await ask(TOM, `get-news-detail/${news.id}`)
  expect(detail).toContain('<a href="#/faqs">')
  expect((await get(image)).headers['content-type']).toBe('image/svg+xml')
  const [question] = (await ask(DANA, 'list-faqs?search-text=body-worn')).data
  // The stored text holds a relative picture address, which must arrive as a full one.
  expect((await ask(DANA, `get-faq-detail/${question.id}`)).detail).toMatch(/src="http[^"]+\/cameras\.svg"/)

  const [video] = (await ask(DANA, 'list-videos')).data
  const { source, download_url } = await ask(DANA, `get-video-detail/${video.id}`)
  expect([source, (await get(download_url)).headers['content-type']]).toEqual([1, 'video/webm'])
  expect((await ask(DANA, 'list-links')).data[0].url_lks).toMatch(/^https:/)
  // The second person could read the news above, yet has no right to the list of videos.
  expect((await get('/api/v1/list-videos', TOM)).statusCode).toBe(403)
})
