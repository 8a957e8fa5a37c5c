import { nextTick, type ObjectDirective } from 'vue'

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

/** For what leads on once an answer is there: tells then whether somebody is still where they pressed, or nowhere. */
export function stayingFocused(): () => boolean {
  const pressed = document.activeElement
  return () => [pressed, document.body].includes(document.activeElement)
}

const focused = new WeakMap<HTMLElement, HTMLElement | null>()

/**
 * For a group of buttons: whoever pressed one that can't be used any more goes on from the nearest that can, or from the
 * group. A button loses the focus as soon as it is disabled.
 */
export const vKeepsFocus: ObjectDirective<HTMLElement> = {
  beforeUpdate: (group) => void focused.set(group, group.querySelector<HTMLElement>('button:focus')),
  updated(group) {
    const pressed = focused.get(group)
    if (!pressed?.matches(':disabled')) return
    // Something else may have taken it in the same moment.
    if (![pressed, document.body].includes(document.activeElement as HTMLElement)) return
    const buttons = [...group.querySelectorAll<HTMLElement>('button')]
    const distance = (button: HTMLElement) => Math.abs(buttons.indexOf(button) - buttons.indexOf(pressed))
    const usable = buttons.filter((button) => !button.matches(':disabled'))
    const [nearest = group] = usable.sort((a, b) => distance(a) - distance(b))
    if (nearest === group) group.tabIndex = -1
    nearest.focus({ preventScroll: true })
  },
}
