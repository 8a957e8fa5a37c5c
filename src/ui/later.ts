import { defineAsyncComponent, h, ref, shallowRef, type Component } from 'vue'
import { offlineText } from '@/core/labels'
import { log } from '@/core/log'
import LackingPart from './LackingPart.vue'
import { tellFailure } from './notices'

/** In milliseconds, until a part is asked for again that the network didn't bring; longer each time. */
const PAUSE = 1000

/** How many parts of the page somebody waits for. */
export const awaited = ref(0)

/** The network didn't bring a part of the page. */
export class MissingPart extends Error {}

/** Loads a part of the page that somebody wants to see now; a bar says so when that takes long. */
export async function bring<Part>(load: () => Promise<Part>): Promise<Part> {
  awaited.value++
  try {
    return await load()
  } catch (failure) {
    log.error(`A part of the page did not come: ${failure}`)
    throw new MissingPart(offlineText())
  } finally {
    awaited.value--
  }
}

/**
 * A component that is loaded when it is first shown, however long the network takes; something may keep its place. It is
 * asked for again by itself, and by people where it doesn't come.
 */
export function later<Part extends Component>(
  load: () => Promise<{ default: Part }>,
  place?: Component,
): Part {
  const bringAgain = shallowRef<() => void>()
  return defineAsyncComponent<Part>({
    loader: () => bring(load),
    loadingComponent: () =>
      bringAgain.value ? h(LackingPart, { load, onCome: bringAgain.value }) : place && h(place),
    onError(failure, again, _fail, attempts) {
      bringAgain.value = again
      if (attempts === 1) tellFailure(failure)
      setTimeout(again, PAUSE * attempts)
    },
  })
}
