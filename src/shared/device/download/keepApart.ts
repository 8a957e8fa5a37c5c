import { keep, type Delivery } from './keep'

const AGAIN = 'again'

/** Keeps a delivery in a thread of its own: the lists of a large organisation would hold up the page for seconds. */
export async function keepApart(delivery: Delivery): Promise<void> {
  if (!globalThis.Worker) return keep(delivery)
  const worker = new Worker(new URL('./keep.worker.ts', import.meta.url), { type: 'module' })
  // Frozen with the page, it would hold up what the next page writes. A page that comes back begins anew.
  const left = new AbortController()
  const ended = new Promise<string>((end) => {
    worker.onmessage = ({ data }) => end(data)
    worker.onerror = ({ message }) => end(message || 'It could not be read.')
    addEventListener('pagehide', () => worker.terminate(), { signal: left.signal })
    addEventListener('pageshow', ({ persisted }) => persisted && end(AGAIN), { signal: left.signal })
    worker.postMessage(delivery)
  })
  const failure = await ended
  left.abort()
  worker.terminate()
  if (failure === AGAIN) return keepApart(delivery)
  if (failure) throw new Error(failure)
}
