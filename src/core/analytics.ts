import { platform } from './device/platform'

declare global {
  var dataLayer: unknown[] | undefined
}

/** Whether page views are counted here; not known before the first. */
let measured: boolean | undefined

/**
 * Counts the view of a page, by the name of the deployment: that of the page may say whom a record is about. The first
 * one also brings in the analytics service's script.
 */
export function countPageView(path: string): void {
  if (!(measured ??= installTag())) return
  call('js', new Date())
  call('config', APP_CONFIG.GA_TagID, { page_path: path, page_title: APP_CONFIG.title })
}

function installTag(): boolean {
  const { GA_TagID, analyticsURL } = APP_CONFIG
  // The phone app's own pages come from "localhost" too.
  if (platform.name === 'browser' && ['localhost', '127.0.0.1'].includes(location.hostname)) {
    console.info("It's a local server!")
    return false
  }
  if (!GA_TagID || !analyticsURL) return false
  const src = `${analyticsURL}?id=${encodeURIComponent(GA_TagID)}`
  document.head.prepend(Object.assign(document.createElement('script'), { id: 'gatag', async: true, src }))
  return true
}

/** The service's script reads the calls from this list, and only as the argument lists that they were made with. */
function call(command: string, ...parameters: unknown[]): void
function call(): void {
  // eslint-disable-next-line prefer-rest-params
  ;(globalThis.dataLayer ??= []).push(arguments)
}
