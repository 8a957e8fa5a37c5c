import type { ObjectDirective } from 'vue'

/** How many milliseconds after a press, and how many pixels from it, another one belongs to the same double tap. */
const [PAUSE, SPOT] = [400, 32]

/** The last press of a finger or a mouse; a key names no place. */
let last: MouseEvent | undefined

function isDoubleTap(event: MouseEvent, press: MouseEvent): boolean {
  const isSoon = event.detail > 0 && event.timeStamp - press.timeStamp <= PAUSE
  return isSoon && Math.hypot(event.clientX - press.clientX, event.clientY - press.clientY) <= SPOT
}

function drop(event: MouseEvent): void {
  event.preventDefault()
  event.stopPropagation()
}

/** What lies over the page, or beside it: a menu, a dialog, a message. */
const layerOf = ({ target }: Event) =>
  target instanceof Element ? target.closest('.q-menu, .q-dialog, .notices > *') : null

/** Where the last press was. */
let layer: Element | null = null

/** What a press opened or closed must not be hit by its double tap, nor what lies below: nobody has read it yet. */
const isUnseen = (event: MouseEvent) => !!last && layerOf(event) !== layer && isDoubleTap(event, last)

// The kit closes a dialog as soon as something beside it gets the focus.
addEventListener('mousedown', (event) => isUnseen(event) && drop(event), true)
addEventListener(
  'click',
  (event) => {
    if (isUnseen(event)) return drop(event)
    last = event.detail ? event : undefined
    layer = layerOf(event)
  },
  true,
)

const moved = new WeakMap<HTMLElement, MouseEvent>()

/**
 * For a list, or a switch, with what stands in it now: once a press has changed that, its double tap must not hit what has
 * moved under the finger, nor switch back. Keys and other places always count.
 */
export const vTapGuard: ObjectDirective<HTMLElement, readonly unknown[]> = {
  mounted(list) {
    const guard = (event: MouseEvent) => {
      const press = moved.get(list)
      if (press && isDoubleTap(event, press)) drop(event)
    }
    list.addEventListener('click', guard, true)
  },
  updated(list, { value, oldValue }) {
    const isSame = value.length === oldValue?.length && value.every((one, place) => one === oldValue[place])
    if (last && !isSame) moved.set(list, last)
  },
}
