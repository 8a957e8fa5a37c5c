import { reactive } from 'vue'

/** Whether the device's keyboard covers part of the page. */
export const keyboard = reactive({ shown: false })

export async function listenToKeyboard(): Promise<void> {
  const { Keyboard } = await import('@capacitor/keyboard')
  await Promise.allSettled([
    Keyboard.setAccessoryBarVisible({ isVisible: true }),
    Keyboard.addListener('keyboardWillShow', () => (keyboard.shown = true)),
    Keyboard.addListener('keyboardWillHide', () => (keyboard.shown = false)),
  ])
}

export function hideKeyboard(): void {
  if (document.activeElement instanceof HTMLElement) document.activeElement.blur()
}
