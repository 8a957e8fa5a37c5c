/*
 * Runs keep off the page's thread and answers with its failure's message, or '' once everything is
 * written.
 */
import { keep, type Delivery } from './keep'

onmessage = async ({ data }: MessageEvent<Delivery>) => {
  postMessage(
    await keep(data).then(
      () => '',
      (failure: Error) => failure.message,
    ),
  )
}
