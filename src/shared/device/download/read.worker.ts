import { documentsIn, type Answer } from './documents'

/** Hands over one table at a time, so that the page can do something else in between, and then whether that was all. */
onmessage = async ({ data }: MessageEvent<Answer>) => {
  const documents = await documentsIn(data).catch(() => undefined)
  for (const [table, document] of Object.entries(documents ?? {})) postMessage({ [table]: document })
  postMessage(!!documents)
}
