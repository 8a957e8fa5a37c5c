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

addEventListener(
  'click',
  (event) => {
    // A menu closes with a press in it, whose double tap must not hit what lies below.
    const menu = last?.target instanceof Element && last.target.closest('.q-menu')
    if (menu && isDoubleTap(event, last!) && !menu.contains(event.target as Node)) return drop(event)
    last = event.detail ? event : undefined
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
