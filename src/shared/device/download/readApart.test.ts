/*
 * Checks that readApart gives the same kind of result whether its thread finishes, gives up or
 * never loads, using a fake Worker that posts prepared messages.
 */
import { afterEach, expect, test, vi } from 'vitest'
import { readApart } from './readApart'

afterEach(() => vi.unstubAllGlobals())

const content = new Blob(['{"data":{"ListVenues":{"data":[{"id":7}]}}}'])

// The first thread posts tables that differ from the content, which proves where the result came
// from. In the second row markers is missing from the result: what a failed thread had already
// posted is dropped, and the page reads the content itself.
test.each<[thread: string, answers: unknown[], documents: object]>([
  ['reads it', [{ listVenues: [] }, { markers: 1 }, true], { listVenues: [], markers: 1 }],
  ['fails on its way', [{ markers: 1 }, false], { listVenues: [{ id: 7 }] }],
  ['can’t be loaded', [], { listVenues: [{ id: 7 }] }],
])('an answer is read whole where the thread %s', async (_, answers, documents) => {
  class Thread {
    onmessage?: (answer: { data: unknown }) => void
    onerror?: () => void
    postMessage() {
      for (const data of answers) this.onmessage!({ data })
      if (!answers.length) this.onerror!()
    }
    terminate() {}
  }
  vi.stubGlobal('Worker', Thread)
  expect(await readApart({ content })).toEqual(documents)
})

test('whoever waits hears what is wrong with an answer', async () => {
  await expect(readApart({ content: new Blob(['{}']) })).rejects.toThrow('The server sent none.')
})
