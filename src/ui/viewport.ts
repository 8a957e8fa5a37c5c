import { reactive } from 'vue'

const queries = { wide: '(min-width: 768px)', wider: '(min-width: 769px)', low: '(max-height: 480px)' }

export const viewport = reactive({
  /** There is room for rows and for what stands side by side; otherwise it is a phone's layout. */
  wide: true,
  /** The same for tasks and conferences, whose records stand beside their lists on somewhat wider screens only. */
  wider: true,
  /** A phone held sideways: what stands above the screen gives way. */
  low: false,
  /** A keyboard on the screen takes much of it. */
  keyboard: false,
  /** How much of the screen's height that leaves, in pixels. */
  seen: 0,
  /** What a dialog may leave around itself. */
  get roomy(): boolean {
    return this.wide && !this.low
  },
})

for (const [name, text] of Object.entries(queries) as [keyof typeof queries, string][]) {
  const query = globalThis.matchMedia?.(text)
  if (!query) continue
  viewport[name] = query.matches
  query.addEventListener('change', () => (viewport[name] = query.matches))
}

/** Only a keyboard makes the screen of a phone this much lower, and not narrower. */
const KEYBOARD = 150

const seen = globalThis.visualViewport
const tallest = { width: 0, height: 0 }
function measure() {
  const height = seen!.height * seen!.scale
  if (innerWidth !== tallest.width) Object.assign(tallest, { width: innerWidth, height })
  tallest.height = Math.max(tallest.height, height)
  viewport.seen = seen!.height
  viewport.keyboard = matchMedia('(pointer: coarse)').matches && height < tallest.height - KEYBOARD
}
if (seen) {
  measure()
  seen.addEventListener('resize', measure)
}
