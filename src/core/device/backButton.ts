import { onWatcherCleanup, watch } from 'vue'

type Handler = () => boolean | void

const handlers: Handler[] = []
const covers: Handler[] = []

/**
 * Takes the device's back button until the returned function is called. The newest handler is asked first; one that
 * answers false leaves the press to the one before it. Open dialogs close by themselves and ask nobody.
 */
export function onBackButton(handler: Handler): () => void {
  handlers.push(handler)
  return () => void handlers.splice(handlers.indexOf(handler), 1)
}

/** For something that covers the screen and is no dialog: the device's back button closes it, and the browser's. */
export function closesWithBack(close: () => void): () => void {
  covers.push(close)
  const end = onBackButton(close)
  return () => {
    covers.splice(covers.indexOf(close), 1)
    end()
  }
}

/** The same in a view, for whatever it has open from time to time. */
export function useBackToClose(isOpen: () => boolean, close: () => void): void {
  watch(isOpen, (now) => void (now && onWatcherCleanup(closesWithBack(close))), { immediate: true })
}

/** Closes what covers the screen; tells whether there was anything. */
export function closeCover(): boolean {
  const close = covers.at(-1)
  close?.()
  return !!close
}

/** What a press of the back button does. */
export function pressBack(): void {
  handlers.findLast((handler) => handler() !== false)
}

/** The component kit listens to the button, closes what it has opened, and otherwise calls what would end the app. */
export async function listenToBackButton(): Promise<void> {
  await import('@capacitor/app')
  Object.assign(navigator, { app: { exitApp: pressBack } })
}

export async function closeApp(): Promise<void> {
  const { App } = await import('@capacitor/app')
  await App.exitApp()
}
