import { keep, type Delivery } from './keep'

/** Keeps a delivery in a thread of its own: the lists of a large organisation would hold up the page for seconds. */
export async function keepApart(delivery: Delivery): Promise<void> {
  if (!globalThis.Worker) return keep(delivery)
  const worker = new Worker(new URL('./keep.worker.ts', import.meta.url), { type: 'module' })
  // Frozen with the page, it would hold up what the next page writes.
  const end = () => worker.terminate()
  addEventListener('pagehide', end)
  const failure = await new Promise<string>((ended) => {
    worker.onmessage = ({ data }) => ended(data)
    worker.onerror = ({ message }) => ended(message || 'It could not be read.')
    worker.postMessage(delivery)
  })
  removeEventListener('pagehide', end)
  end()
  if (failure) throw new Error(failure)
}
