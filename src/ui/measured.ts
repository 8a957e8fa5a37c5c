import type { Directive } from 'vue'

const heights = new Map<string, Map<Element, number>>()

function tell(name: string, element: Element, height: number): void {
  const known = heights.get(name) ?? new Map<Element, number>()
  heights.set(name, known.set(element, height))
  if (!element.isConnected) known.delete(element)
  document.documentElement.style.setProperty(`--${name}`, `${Math.max(0, ...known.values())}px`)
}

const observers = new WeakMap<Element, ResizeObserver>()

/**
 * Tells the styles of the whole page how high an element is: `v-measured:docked` sets the variable `--docked`, the
 * highest one's where there are several. Whatever floats goes by that.
 */
export const vMeasured: Directive<Element, void, string, string> = {
  mounted(element, { arg }) {
    const measure = () => tell(arg!, element, element.getBoundingClientRect().height)
    // What it changes may change measured heights in turn, which browsers call a loop within one frame.
    const observer = new ResizeObserver(() => requestAnimationFrame(measure))
    observer.observe(element)
    observers.set(element, observer)
  },
  unmounted(element, { arg }) {
    observers.get(element)?.disconnect()
    tell(arg!, element, 0)
  },
}
