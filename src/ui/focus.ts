import { nextTick } from 'vue'

/** Leads to the page as a whole, unless the focus is on it already. Says whether there is a page. */
export function goToScreen(): boolean {
  const screen = document.querySelector<HTMLElement>('main')
  if (screen && !screen.contains(document.activeElement)) {
    screen.tabIndex = -1
    screen.focus({ preventScroll: true })
  }
  return !!screen
}

/**
 * For a q-dialog, with `v-bind`: gives the focus back as soon as it closes. The dialog itself would wait until it is
 * out of sight, and then take the focus from what was touched meanwhile.
 */
export function givesFocusBack() {
  let before: Element | null = null
  return {
    noRefocus: true,
    onBeforeShow() {
      before = document.activeElement
    },
    async onBeforeHide() {
      await nextTick()
      if (before instanceof HTMLElement && before.isConnected) before.focus({ preventScroll: true })
    },
    /** What led to the dialog may have gone away meanwhile. */
    async onHide() {
      await nextTick()
      if (document.activeElement === document.body) goToScreen()
    },
  }
}
