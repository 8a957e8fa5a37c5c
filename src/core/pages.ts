import { shallowRef } from 'vue'

export const files = { signIn: 'index.html', hosted: 'auth.html', main: 'dashboard.html' }

export type Page = keyof typeof files

/** The address of the page that is on its way. */
const next = shallowRef('')

const go = () => location.replace(next.value)

/** Moving between the three pages. Each starts afresh, so nothing of an earlier session stays in memory. */
export const pages = {
  get current(): Page {
    const file = globalThis.location?.pathname?.split('/').at(-1) ?? ''
    if (file.includes('dashboard')) return 'main'
    return file.includes('auth') ? 'hosted' : 'signIn'
  },

  /** The address of the page that is about to take the place of this one; empty while this one stays. */
  get next(): string {
    return next.value
  },

  /** Takes the place of the page that is open: nobody gets back to a form that let them in, or behind a lock. */
  open(page: Page): void {
    const address = new URL(files[page], document.baseURI).href
    // Asked for twice, it would begin anew.
    if (address === next.value) return
    // Back, pressed meanwhile, calls off what is on its way.
    if (!next.value) addEventListener('popstate', go)
    next.value = address
    go()
  },
}
