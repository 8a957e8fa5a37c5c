import { setMany } from 'idb-keyval'
import { effect, stop, watch } from 'vue'
import { atOnce } from '@/core/device/store'
import { pages } from '@/core/pages'
import { tell } from '@/ui/notices'

/** In milliseconds; who types fast causes one writing for a few keys. */
const PAUSE = 50

/**
 * Keeps something on the device with each change of what `keep` reads, and at the latest when the page closes, until
 * the returned function is called. Phones end a page that is out of sight without telling it.
 */
export function withEachChange(keep: () => Promise<unknown> | undefined, whenFull: string): () => void {
  let pause: ReturnType<typeof setTimeout> | undefined
  let ran = 0
  let isFull = false
  const running = effect(
    () => {
      pause = undefined
      ran = performance.now()
      keep()?.catch(() => {
        if (!isFull) tell(`This device is full. ${whenFull}`, 'failure')
        isFull = true
      })
    },
    // What comes after a rest, such as a photo, is written at once: a phone may end the page any moment.
    { scheduler: () => (pause ??= setTimeout(running, ran + PAUSE - performance.now())) },
  )
  const keepNow = () => {
    if (!pause) return
    clearTimeout(pause)
    running()
  }
  addEventListener('pagehide', keepNow)
  // Some phones write nothing more by then, but a page whose session ends knows it a moment before.
  const endWatch = watch(() => pages.next, keepNow, { flush: 'sync' })
  return () => {
    keepNow()
    stop(running)
    endWatch()
    removeEventListener('pagehide', keepNow)
  }
}

/** All of it or nothing, and also while the page closes. */
export const writeAtOnce = (...rows: [name: IDBValidKey, value: unknown][]): Promise<void> =>
  setMany(rows, atOnce)
