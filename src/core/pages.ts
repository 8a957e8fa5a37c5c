const files = { signIn: 'index.html', hosted: 'auth.html', main: 'dashboard.html' }

export type Page = keyof typeof files

/** Moving between the three pages. Each starts afresh, so nothing of an earlier session stays in memory. */
export const pages = {
  get current(): Page {
    const path = globalThis.location?.pathname ?? ''
    if (path.includes('dashboard')) return 'main'
    return path.includes('auth') ? 'hosted' : 'signIn'
  },

  open(page: Page, fragment = ''): void {
    const target = new URL(files[page] + fragment, document.baseURI)
    const samePage = target.pathname === location.pathname && target.search === location.search
    location.assign(target)
    if (samePage) location.reload()
  },
}
