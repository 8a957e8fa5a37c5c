import { router } from './router'

/**
 * Menus and header, which other pages use too, have plain links. Were they left to the browser, the router would not
 * know the way back from where they lead.
 */
export function followLinks(): void {
  addEventListener('click', (event) => {
    const link = (event.target as Element).closest('a[href^="#/"]')
    const opensWindow = event.button || event.ctrlKey || event.metaKey || event.shiftKey || event.altKey
    if (!link || opensWindow || event.defaultPrevented) return
    event.preventDefault()
    const { path, query, fullPath } = router.resolve(link.getAttribute('href')!.slice(1))
    // The open screen is shown anew, if it may be left like any other.
    const isOpen = fullPath === router.currentRoute.value.fullPath
    void router.push({ path, query, force: isOpen, replace: isOpen })
  })
}
