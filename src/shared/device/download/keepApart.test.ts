/*
 * Plays a page that is left and restored while a delivery is being written, with a fake Worker
 * that records each instance and whether it was terminated.
 */
import { afterEach, expect, test, vi } from 'vitest'
import { keepApart } from './keepApart'

afterEach(() => vi.unstubAllGlobals())

test('what was being kept as the page was left is kept when it comes back', async () => {
  const workers: { onmessage?: (answer: { data: string }) => void; isEnded: boolean }[] = []
  class Thread {
    isEnded = false
    onmessage?: (answer: { data: string }) => void
    constructor() {
      workers.push(this)
    }
    postMessage() {
      // The first one is ended with its page.
      if (workers.length > 1) this.onmessage!({ data: '' })
    }
    terminate() {
      this.isEnded = true
    }
  }
  vi.stubGlobal('Worker', Thread)
  const keeping = keepApart({ answer: new Blob() })
  // Leaving ends the worker but settles nothing, so keepApart goes on waiting. Only a pageshow
  // whose persisted is true makes it start over, with a second worker.
  dispatchEvent(new Event('pagehide'))
  expect(workers.map(({ isEnded }) => isEnded)).toEqual([true])
  dispatchEvent(Object.assign(new Event('pageshow'), { persisted: true }))
  await keeping
  expect(workers).toHaveLength(2)
})
