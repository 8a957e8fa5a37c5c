import { closeCover } from '@/core/device/backButton'
import { router } from '@/shared/application/navigation/router'

/**
 * The browser's Back closes what lies on top, a menu, a dialog or the search, and leaves the screen beneath as it is.
 * In the phone's application the component kit does the same for the device's button.
 */
export function guardLayers(): void {
  const { history } = router.options
  let pressed = false
  history.listen((_to, _from, { direction }) => {
    pressed = direction === 'back'
    if (!direction) countTyped()
  })

  router.beforeEach(() => {
    const closes = pressed && closeTop()
    if (closes) pressed = false
    return !closes
  })
  router.afterEach((_to, _from, failure) => {
    if (pressed && !failure && history.state.place === 'below') window.history.back()
    pressed = false
  })

  // On the first screen Back would leave the application with whatever is open, so an entry more lies below it.
  const { back, place } = history.state
  if (back || place === 'first') return
  // Whoever comes back to the application by Forward finds what they had open in the entry above.
  if (place === 'below') return window.history.forward()
  const { fullPath } = router.currentRoute.value
  history.replace(fullPath, { place: 'below' })
  // It shows the same screen, with all that this keeps beside the address.
  const { state } = window.history
  history.push(fullPath, { ...state, place: 'first', back: null, position: state.position + 1 })
}

/**
 * The router gives an address that somebody typed the same number as the one before it. It would then take Back from
 * there for another typed address, and whoever decides to stay would be sent further back, out of the application.
 */
function countTyped(): void {
  const { state } = router.options.history
  state.position = Number(state.position) + 1
  history.replaceState({ ...history.state, position: state.position }, '')
}

/** The dialog or menu that was opened last. */
function topLayer(): Element | undefined {
  return [...document.querySelectorAll('[id^=q-portal] > :is(.q-dialog--modal, .q-menu)')].at(-1)
}

function closeTop(): boolean {
  const layer = topLayer()
  if (!layer) return closeCover()
  // A form may want to ask first.
  const content = layer.querySelector('.q-dialog__inner > *') ?? layer
  if (content.matches('[data-of-page]')) return false
  const isFree = content.dispatchEvent(new Event('back', { cancelable: true }))
  if (!isFree) return true
  // Each tooltip that still shows takes an Escape for itself.
  const tooltips = document.querySelectorAll('[id^=q-portal] > .q-tooltip:not([class*="-leave-"])')
  for (const key of [...tooltips, layer].flatMap(() => ['keydown', 'keyup'])) dispatchEvent(escape(key))
  return true
}

/** The kit still looks at the number of a key, which events made by a script don't have. */
const escape = (type: string) => Object.assign(new Event(type), { key: 'Escape', keyCode: 27 })
