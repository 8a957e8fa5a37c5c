import { constanObject } from '@/core/addresses'
import { platform } from '@/core/device/platform'
import { webRequestObject } from '@/core/requests'
import { WebRequestType } from '@/core/requestTypes'

/** A browser or phone system with its major version. */
type Detected = [name: string, version: string]

/** The lowest version that works of a browser or phone system, and what to tell those who have an older one. */
export interface SupportEntry {
  packagename: string
  version: number | string
  icon: string
  name: string
  message: string
  link: string
}

/** What to tell somebody whose browser or phone the server no longer supports. */
export async function upgradeNotice(): Promise<SupportEntry | undefined> {
  const list = await webRequestObject.postRequest<Record<'broswer' | 'mobile', SupportEntry[]>>(
    'GET',
    constanObject.getSupportedPlatform,
    null,
    WebRequestType.GET_SUPPORTED_PLATFORM,
  )
  const { userAgent, appName, appVersion } = navigator
  return platform.name === 'browser'
    ? outdated(list.broswer, browserDetection(userAgent, { appName, appVersion }))
    : outdated(list.mobile, OSDetection(userAgent, appVersion))
}

export function browserDetection(agent: string, app: { appName: string; appVersion: string }): Detected {
  const found = /(opera|chrome|safari|firefox|msie|trident(?=\/))\/?\s*(\d+)/i.exec(agent)
  if (!found) return [app.appName, app.appVersion]
  const [, name, version] = found
  if (/trident/i.test(name)) return ['IE', /\brv[ :]+(\d+)/.exec(agent)?.[1] ?? '']
  const disguised = name === 'Chrome' && /\b(OPR|Edge)\/(\d+)/.exec(agent)
  if (disguised) return [disguised[1] === 'OPR' ? 'Opera' : 'Edge', disguised[2]]
  return [name, /version\/(\d+)/i.exec(agent)?.[1] ?? version]
}

export function OSDetection(agent: string, appVersion: string): Detected | undefined {
  if (/windows phone/i.test(agent)) return ['Windows Phone', agent.split('Windows ')[1] ?? '']
  const version = /iPad|iPhone|iPod/.test(agent) && /OS (\d+)_/.exec(appVersion)?.[1]
  return version ? ['iOS', version] : undefined
}

/** The entry of a browser or system that is too old; nothing when it works or the list doesn't know it. */
export function outdated(entries: SupportEntry[], detected?: Detected): SupportEntry | undefined {
  const entry = detected && entries.find(({ packagename }) => packagename === detected[0])
  return entry && Number(entry.version) > Number.parseInt(detected[1], 10) ? entry : undefined
}
