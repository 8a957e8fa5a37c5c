import { hostReachable } from '@/core/network'
import { service } from './setup'

export { signIn } from './signIn'
export { service }

await service.open()

/** The device loses its network. */
export function cutOff(): void {
  service.cutOff()
  dispatchEvent(new Event('offline'))
}

/** The network comes back, and the application has noticed. */
export async function reconnect(): Promise<void> {
  service.reconnect()
  dispatchEvent(new Event('online'))
  await hostReachable()
}
