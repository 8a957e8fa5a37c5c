import { documentsIn, type Answer, type Documents } from './documents'

/**
 * Reads an answer in a thread of its own: the lists of a large organisation would hold up the page for seconds. The thread
 * stores nothing, since one that ends with its page in the middle of that would hold up what the next page stores.
 */
export async function readApart(answer: Answer): Promise<Documents> {
  if (!globalThis.Worker) return documentsIn(answer)
  const worker = new Worker(new URL('./read.worker.ts', import.meta.url), { type: 'module' })
  const documents: Documents = {}
  const isRead = await new Promise<boolean>((end) => {
    worker.onmessage = ({ data }: MessageEvent<Documents | boolean>) =>
      typeof data === 'boolean' ? end(data) : Object.assign(documents, data)
    worker.onerror = () => end(false)
    worker.postMessage(answer)
  })
  worker.terminate()
  // Without the thread it takes longer, and whoever waits hears what is wrong with the answer.
  return isRead ? documents : documentsIn(answer)
}
