import { watch } from 'vue'
import { platform } from '@/core/device/platform'
import { log } from '@/core/log'
import { network } from '@/core/network'

/** Lets a browser open the pages without a network from now on; a phone app has them anyway. */
export async function keepPages(): Promise<void> {
  if (!import.meta.env.PROD || platform.name !== 'browser' || !('serviceWorker' in navigator)) return
  for (let pause = 2000; ; pause *= 2) {
    if (!network.online) await new Promise((done) => watch(() => network.online, done, { once: true }))
    if (await areKept()) return
    await new Promise((done) => setTimeout(done, pause))
  }
}

/** Whether all files came; one that is missing makes the browser forget the others. */
async function areKept(): Promise<boolean> {
  try {
    const pages = await navigator.serviceWorker.register('offline.js')
    // Where those of an earlier build are kept, the browser looks for newer ones by itself only when the page opens.
    if (!pages.installing && pages.active) await pages.update()
    return !pages.installing || (await isInstalled(pages.installing))
  } catch (failure) {
    log.error(`Pages not kept: ${failure}`)
    return false
  }
}

const isInstalled = (worker: ServiceWorker) =>
  new Promise<boolean>((tell) =>
    worker.addEventListener('statechange', () => tell(worker.state !== 'redundant'), { once: true }),
  )
