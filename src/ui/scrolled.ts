import { ref } from 'vue'

/** Somebody reads on: they scrolled down and not yet back up. */
export const readsOn = ref(false)

const places = new WeakMap<EventTarget, number>()

/** What only trembles under a thumb goes nowhere. */
const STEP = 8

globalThis.document?.addEventListener(
  'scroll',
  ({ target }) => {
    const scrolled = target === document ? document.documentElement : (target as Element)
    const top = Math.max(0, scrolled.scrollTop)
    const before = places.get(scrolled)
    if (top && Math.abs(top - (before ?? 0)) < STEP) return
    places.set(scrolled, top)
    // The first step of a page may be its own, to what matters.
    if (before !== undefined && top !== before) readsOn.value = top > before
  },
  { capture: true, passive: true },
)

const HELD = 'q-document--prevent-scroll'

/** Shows where a new page begins, also while a dialog closes, which brings back the place of before. */
export function showTop(): void {
  const { documentElement: page } = document
  scrollTo({ top: 0 })
  if (!page.classList.contains(HELD)) return
  const release = new MutationObserver(() => {
    if (page.classList.contains(HELD)) return
    release.disconnect()
    scrollTo({ top: 0 })
  })
  release.observe(page, { attributeFilter: ['class'] })
}
