import { recallClock } from '../clock'
import { configuration } from '../configuration'
import { keys } from '../keys'
import { forgetEarlierSession } from '../lastSession'
import { listenToBackButton } from './backButton'
import { showKeyboardBar } from './keyboard'
import { platform } from './platform'
import { secureStorage } from './secureStorage'
import { endTransactionsWithPage } from './transactions'

/** To be raised with a release that can't use what older ones left on the device. */
const appbuildno = 1

/** Every page's first step, before it reads anything from the device or shows anything. */
export async function prepareDevice(): Promise<void> {
  endTransactionsWithPage()
  await checkBuild()
  recallClock()
  await forgetEarlierSession()
  if (platform.name === 'browser') return
  const { ScreenOrientation } = await import('@capacitor/screen-orientation')
  await Promise.allSettled([
    ScreenOrientation.lock({ orientation: platform.tablet ? 'landscape' : 'portrait' }),
    listenToBackButton(),
    showKeyboardBar(),
  ])
}

/** A new build starts with an empty device, except for what still waits to be sent. */
export async function checkBuild(build = appbuildno): Promise<void> {
  const last = Number.parseInt(keys.get('appbuildno'), 10)
  if (last && last !== build) await clearStorage()
  keys.set('appbuildno', build)
}

/** Forgets who was signed in, their credentials and every copy of server data. What waits to be sent stays. */
export async function clearStorage(): Promise<void> {
  keys.clear()
  keys.set('appbuildno', appbuildno)
  await Promise.all([secureStorage.clear(), configuration.clear()])
}
