import type { Point } from './geometry'

/** Tells how far a finger or mouse has moved since it came down, until it is lifted. A second finger is ignored. */
export function follow(
  down: PointerEvent,
  moved: (by: Point, event: PointerEvent) => void,
  ended: () => void,
) {
  if (!down.isPrimary || down.button) return
  const target = down.currentTarget as HTMLElement
  const over = new AbortController()
  const listen = (
    event: 'pointermove' | 'pointerup' | 'pointercancel',
    listener: (event: PointerEvent) => void,
  ) => target.addEventListener(event, (heard) => heard.isPrimary && listener(heard), { signal: over.signal })
  const end = () => {
    over.abort()
    ended()
  }
  target.setPointerCapture(down.pointerId)
  listen('pointermove', (event) =>
    moved({ x: event.clientX - down.clientX, y: event.clientY - down.clientY }, event),
  )
  listen('pointerup', end)
  listen('pointercancel', end)
}

const arrows: Record<string, Point | undefined> = {
  ArrowLeft: { x: -1, y: 0 },
  ArrowRight: { x: 1, y: 0 },
  ArrowUp: { x: 0, y: -1 },
  ArrowDown: { x: 0, y: 1 },
}

/** The step of an arrow key, larger with Shift; other keys keep their meaning. */
export function arrowStep(event: KeyboardEvent): Point | undefined {
  const arrow = arrows[event.key]
  if (!arrow) return undefined
  event.preventDefault()
  const length = event.shiftKey ? 40 : 8
  return { x: arrow.x * length, y: arrow.y * length }
}
