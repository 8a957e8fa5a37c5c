import { nextTick } from 'vue'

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
  }
}
