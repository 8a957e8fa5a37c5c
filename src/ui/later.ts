import { defineAsyncComponent, h, shallowRef, type Component } from 'vue'
import { bring } from './bring'
import LackingPart from './LackingPart.vue'
import { tellFailure } from './notices'

/** In milliseconds, until a part is asked for again that the network didn't bring; longer each time. */
const PAUSE = 1000

/**
 * A component that is loaded when it is first shown, however long the network takes; something may keep its place. It is
 * asked for again by itself, and by people where it doesn't come. A `ref` first holds what keeps its place.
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
