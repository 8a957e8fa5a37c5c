// The shell of the phone app announces itself before any script of ours runs. Its packages are only ever loaded
// inside it, since the component kit takes every page that has them for a phone app.
const shell = (globalThis as { Capacitor?: { getPlatform(): string } }).Capacitor?.getPlatform() ?? 'web'

/** What the application runs on, by the names that the server knows. */
export const platform = {
  name: (shell === 'web' ? 'browser' : shell) as 'browser' | 'android' | 'ios',

  /** A tablet with our app; browsers count as no device at all. */
  get tablet(): boolean {
    return platform.name !== 'browser' && Math.min(screen.width, screen.height) >= 600
  },
}

/** The id under which the server knows this device. */
export async function deviceId(): Promise<string> {
  if (APP_CONFIG.staticApp) return APP_CONFIG.staticApp.deviceId
  if (platform.name === 'browser') return 'web'
  const { Device } = await import('@capacitor/device')
  return (await Device.getId()).identifier
}
