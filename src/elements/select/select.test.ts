/*
 * Checks how a select reads its value, how a press changes what is chosen, and how its two kinds
 * of option list fill. The searched list asks a function for rows page by page. The hosted list
 * only sends wishes, and the test plays the page around it by answering each one through
 * `complete`.
 */
import { describe, expect, test } from 'vitest'
import { chosenIn, isRestricted, press } from './choice'
import { HostedOptions, SearchedOptions, within } from './options'

const word = { id: 4, name: 'Hat' }

// Only the shape that fits the mode counts: a lone object where one entry is allowed, an array
// where several are. A bare id such as 4 chooses nothing, nor does an object without fields.
test.each<[value: unknown, multiple: boolean, chosen: object[]]>([
  [null, false, []],
  ['', true, []],
  [[], true, []],
  [4, false, []],
  [{}, false, []],
  [word, false, [word]],
  [word, true, []],
  [[word], true, [word]],
])('the value %j, several allowed: %s', (value, multiple, chosen) => {
  expect(chosenIn(value, multiple)).toEqual(chosen)
})

test('another press takes an entry back where several can be chosen', () => {
  const idOf = ({ id }: { id: number | string }) => id
  const chosen = [{ id: 1 }, { id: 2 }]
  // The id '1' as text takes back the entry with the number 1, so ids are compared across both
  // types.
  expect(press(chosen, { id: '1' }, idOf, true)).toEqual([{ id: 2 }])
  expect(press(chosen, { id: 3 }, idOf, true)).toEqual([{ id: 1 }, { id: 2 }, { id: 3 }])
  expect(press(chosen, { id: 3 }, idOf)).toEqual([{ id: 3 }])
  // `press` has to return a new array: the same `chosen` goes into all three calls and must still
  // hold two entries.
  expect(chosen).toHaveLength(2)
})

test.each([
  ['Restricted', true],
  ['  REST-ricted 7', true],
  ['Restricted area', false],
  [undefined, false],
])('a venue called %j is restricted: %s', (name, restricted) => {
  expect(isRestricted({ name })).toBe(restricted)
})

describe('a list that is searched while somebody types', () => {
  const numbers = Array.from({ length: 120 }, (_, number) => `Gate ${number}`)
  const found = within(
    () => numbers,
    (gate) => gate,
  )

  test('comes in pages, and starts again for each text', async () => {
    const options = new SearchedOptions(found, 0)
    await options.more()
    await options.more()
    expect(options.rows).toHaveLength(100)
    await options.search('gate 11')
    // "gate 11" matches Gate 11 and Gate 110 to 119, eleven rows in all. They fit in one page, so
    // the further `more` adds nothing.
    expect(options.rows).toEqual(['Gate 11', ...numbers.slice(110)])
    await options.more()
    expect(options.rows).toHaveLength(11)
  })

  test('asks only for the last text, and takes no late answer for it', async () => {
    const asked: string[] = []
    const answers: Record<string, () => void> = {}
    const options = new SearchedOptions<string>(async (text, ...page) => {
      asked.push(text)
      // Each request hangs until the test calls the function kept under its text, which lets the
      // test answer them in any order.
      await new Promise<void>((done) => (answers[text] = done))
      return found(text, ...page)
    }, 5)
    void options.search('1')
    void options.search('10')
    await expect.poll(() => asked).toEqual(['10'])
    const last = options.search('gate 7')
    await expect.poll(() => asked).toEqual(['10', 'gate 7'])
    answers['gate 7']()
    await last
    answers['10']()
    // Gives the late answer for "10" a turn of the event loop to arrive; without it the checks
    // could pass before that answer had any chance to replace the rows.
    await new Promise((done) => setTimeout(done))
    expect(options.rows[0]).toBe('Gate 7')
    expect(options.state).toBe('there')
  })
})

test('a page around the element answers its wishes', async () => {
  const wishes: string[] = []
  const options = new HostedOptions<object>((wish, search) =>
    wishes.push([wish, search?.text].filter(Boolean).join(' ')),
  )
  options.start()
  // Sends no wish, because "init" is still unanswered. After `complete` the next `more` does send
  // "loadMore", and the rows given then replace the earlier ones instead of being added to them.
  options.more()
  options.complete([word])
  options.more()
  options.complete([word, word])
  expect(options).toMatchObject({ state: 'there', rows: [word, word] })
  void options.search('h')
  await options.search('ha')
  options.complete([])
  options.paged = false
  options.more()
  expect(wishes).toEqual(['init', 'loadMore', 'filterChange ha'])
  expect(options).toMatchObject({ state: 'there', rows: [] })
})
