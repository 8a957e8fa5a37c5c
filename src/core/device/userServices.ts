import { keys } from '../keys'
import { log } from '../log'
import { platform } from './platform'

/** The analytics service that a phone app may bring along. */
interface Analytics {
  setUserId(options: { userId: string }): Promise<void>
  setUserProperty(options: { key: string; value: string }): Promise<void>
  logEvent(options: { name: string; params: Record<string, string> }): Promise<void>
}

/** Tells the device's own services who uses the application; the home page does so whenever it opens. */
export async function introduceUser(): Promise<void> {
  const user = keys.get('userId')
  const name = keys.get('fullUsername')
  log.identify('username', name)
  log.identify('userId', user)
  if (platform.name === 'browser') return
  await Promise.allSettled([tellAnalytics(user, name), tellBattery()])
}

let analytics: Analytics | undefined

async function tellAnalytics(user: string, name: string): Promise<void> {
  const { Capacitor, registerPlugin } = await import('@capacitor/core')
  if (!Capacitor.isPluginAvailable('Analytics')) return
  analytics ??= registerPlugin<Analytics>('Analytics')
  await analytics.setUserId({ userId: user })
  await analytics.setUserProperty({ key: 'name', value: name })
  await analytics.logEvent({ name: 'login_ready', params: { uid: user, item_id: 'home' } })
}

async function tellBattery(): Promise<void> {
  const { Device } = await import('@capacitor/device')
  log.identify('battery Status', JSON.stringify(await Device.getBatteryInfo()))
}
