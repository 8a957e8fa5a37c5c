import { configuration } from '@/core/configuration'
import { locateIfAllowed } from '@/core/device/location'
import { startPush } from '@/core/device/push'
import { prepareDevice } from '@/core/device/start'
import { connectRemoteFlags } from '@/core/features'
import { keys } from '@/core/keys'
import { log } from '@/core/log'
import { network } from '@/core/network'
import { pages } from '@/core/pages'
import { webRequestObject } from '@/core/requests'
import { holdSession, isSignedIn } from '@/core/session'
import { loadBranding } from '@/shared/application/branding/branding'
import { downloadConfiguration, hasConfiguration } from '@/shared/device/download/download'
import { fieldLabels, filterPreselection, incidentFieldLabels } from '@/shared/device/lists/lists'
import { onNotificationGCM } from '@/shared/application/messages/receive'
import { sayLanguage } from '@/shared/application/translation/language'
import { outbox } from '@/shared/device/outbox/outbox'
import { application } from '@/ui/app'
import { firstAddress, keepLink } from './entrance'
import { guardLayers } from './browserBack'
import { coverWhenLeft } from './cover'
import { fetchAhead } from './fetchAhead'
import { idleLock } from './idleLock'
import { followLinks } from './links'
import MainPage from './MainPage.vue'
import { keepPages } from './offline/keepPages'
import { router } from './router'

// A page that the browser kept would show what was there before a lock or another sign-in.
addEventListener('pageshow', ({ persisted }) => persisted && location.reload())
coverWhenLeft()

await prepareDevice()
holdSession()
// Whoever can't be given a configuration has to sign in, where they hear why.
await configuration.load().catch((failure) => log.error(`The tables could not be read: ${failure}`))
keepLink(location.hash)

if (isSignedIn()) idleLock.start()
// Whoever has no configuration never finished signing in.
if (isSignedIn() && hasConfiguration()) await open()
else pages.open('signIn')

async function open(): Promise<void> {
  followRights()
  connectRemoteFlags()
  void loadBranding()
  void bringFilters()
  // Only a server that left them out of the configuration is asked.
  void Promise.allSettled([fieldLabels.get(), incidentFieldLabels.get()])
  document.body.classList.add(`accesslevel-${keys.get('access_level')}`)
  // Without a screen a phone has no menu either, and home needs nothing more from the network.
  await router
    .replace(firstAddress(location.hash))
    .catch(() => router.replace('/dashboard'))
    .catch(() => {})
  guardLayers()
  outbox.layOver = async (row) => (await import('@/report/layOver')).layOver(row)
  application(MainPage).use(router).mount('#app')
  sayLanguage()
  followLinks()
  // Fetching all pages in advance must not hold up the first screen.
  setTimeout(keepPages, 3000)
  fetchAhead()
  setTimeout(listDashboards, 1500)
  await startPush((message) => void onNotificationGCM(message))
}

/** Menus follow rights that were taken away while somebody works. */
function followRights(): void {
  const DUE = 'rightsDue'
  let last = 0
  const renew = () => {
    if (Date.now() - last < 60_000) return
    last = Date.now()
    // The page may close before they have come.
    keys.set(DUE, 1)
    downloadConfiguration().then(
      () => {
        keys.remove(DUE)
        return bringFilters()
      },
      () => {},
    )
  }
  webRequestObject.onForbidden = renew
  if (keys.get(DUE)) renew()
}

/** The menu's last entries; what is on the first screen goes first. */
async function listDashboards(): Promise<void> {
  const menu = await import('@/dashboards/menu').catch(() => undefined)
  menu?.listDashboards()
}

/** The choices of location filters depend on where the device is, and go with each configuration. */
async function bringFilters(): Promise<void> {
  const place = await locateIfAllowed()
  if (network.online) await (place ? filterPreselection.renew() : filterPreselection.get()).catch(() => {})
}
