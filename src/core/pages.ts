const files = { signIn: 'index.html', hosted: 'auth.html', main: 'dashboard.html' }

export type Page = keyof typeof files

/** The page that is on its way. */
let next: Page | undefined

/** Moving between the three pages. Each starts afresh, so nothing of an earlier session stays in memory. */
export const pages = {
  get current(): Page {
    const file = globalThis.location?.pathname?.split('/').at(-1) ?? ''
    if (file.includes('dashboard')) return 'main'
    return file.includes('auth') ? 'hosted' : 'signIn'
  },

  /** Takes the place of the page that is open: nobody gets back to a form that let them in, or behind a lock. */
  open(page: Page): void {
    // Asked for twice, it would begin anew.
    if (page === next) return
    next = page
    location.replace(new URL(files[page], document.baseURI))
  },
}
