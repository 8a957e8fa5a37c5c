import type { ObjectDirective } from 'vue'

/** How many milliseconds after a press, and how many pixels from it, another one belongs to the same double tap. */
const [PAUSE, SPOT] = [400, 32]

/** The last press of a finger or a mouse; a key names no place. */
let last: MouseEvent | undefined
addEventListener('click', (event) => (last = event.detail ? event : undefined), true)

const moved = new WeakMap<HTMLElement, MouseEvent>()

/**
 * For a list, with what stands in it now: once a press has changed that, its double tap must not hit what has moved under
 * the finger. Keys and other places always count.
 */
export const vTapGuard: ObjectDirective<HTMLElement, readonly unknown[]> = {
  mounted(list) {
    const guard = (event: MouseEvent) => {
      const press = moved.get(list)
      if (!press || !event.detail || event.timeStamp - press.timeStamp > PAUSE) return
      if (Math.hypot(event.clientX - press.clientX, event.clientY - press.clientY) > SPOT) return
      event.preventDefault()
      event.stopPropagation()
    }
    list.addEventListener('click', guard, true)
  },
  updated(list, { value, oldValue }) {
    const isSame = value.length === oldValue?.length && value.every((one, place) => one === oldValue[place])
    if (last && !isSame) moved.set(list, last)
  },
}
