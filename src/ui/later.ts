import { defineAsyncComponent, ref, type Component } from 'vue'
import { offlineText } from '@/core/labels'
import { log } from '@/core/log'
import { tellFailure } from './notices'

/** In milliseconds, until a part is asked for again that the network didn't bring; longer each time. */
const PAUSE = 1000

/** How many parts of the page somebody waits for. */
export const awaited = ref(0)

/** Loads a part of the page that somebody wants to see now; a bar says so when that takes long. */
export async function bring<Part>(load: () => Promise<Part>): Promise<Part> {
  awaited.value++
  try {
    return await load()
  } catch (failure) {
    log.error(`A part of the page did not come: ${failure}`)
    throw new Error(offlineText())
  } finally {
    awaited.value--
  }
}

/** A component that is loaded when it is first shown, however long the network takes; something may keep its place. */
export function later<Part extends Component>(
  load: () => Promise<{ default: Part }>,
  loadingComponent?: Component,
): Part {
  return defineAsyncComponent<Part>({
    loader: () => bring(load),
    loadingComponent,
    onError(failure, again, _fail, attempts) {
      if (attempts === 1) tellFailure(failure)
      setTimeout(again, PAUSE * attempts)
    },
  })
}
