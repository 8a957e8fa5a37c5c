import { ref } from 'vue'
import { offlineText } from '@/core/labels'
import { log } from '@/core/log'

/** How many parts of the page somebody waits for. */
export const awaited = ref(0)

/** The network didn't bring a part of the page. */
export class MissingPart extends Error {}

/** Loads a part of the page that somebody wants to see now; a bar says so when that takes long. */
export async function bring<Part>(load: () => Promise<Part>): Promise<Part> {
  awaited.value++
  try {
    return await load().catch(async () => {
      await fetched
      return load()
    })
  } catch (failure) {
    log.error(`A part of the page did not come: ${failure}`)
    throw new MissingPart(offlineText())
  } finally {
    awaited.value--
  }
}

let fetched: Promise<unknown> | undefined

/**
 * On iPhones the browser asks no more for a script that failed once, not even when the page opens anew, until somebody
 * fetches the file. Those that belong to a part stand in the head of the page; the browser has the others.
 */
globalThis.addEventListener?.('vite:preloadError', () => {
  const files = document.querySelectorAll<HTMLLinkElement>('link[rel=modulepreload]')
  fetched = Promise.allSettled([...files].map(({ href }) => fetch(href)))
})
