/** Shows the bar above the device's keyboard, which leads from field to field. The page makes room for both by itself. */
export async function showKeyboardBar(): Promise<void> {
  const { Keyboard } = await import('@capacitor/keyboard')
  await Keyboard.setAccessoryBarVisible({ isVisible: true })
}

export function hideKeyboard(): void {
  if (document.activeElement instanceof HTMLElement) document.activeElement.blur()
}
