import { reactive } from 'vue'
import { checkFeature } from './config'
import { configuration } from './configuration'
import { keys } from './keys'

/** A switch that the server sent with the configuration. */
export function serverFlag(name: string): unknown {
  return configuration.get('FeatureFlag')?.findLast((entry) => entry.flag === name)?.value
}

/** Switches that an organisation turns at the remote flag service, without a new build. */
const remoteFlags = {
  'google-translate-option': 'allow user to change language',
  'web-monitoring': 'To hide/show creating and saving key search terms',
  'incident-detail-add-note': 'To hide/show secondary add note button on incident detail page',
  'daily-cross-match': 'To get the cross match data of a particular day using new endpoint',
  'info-window-open': 'To keep the location info window open and not close it on clicking a different pin',
  'map-infowindow-sitename': 'To hide/show site label in location tracking infowindow',
  'poi-location-name': 'To hide/show location name field in location screen',
  'enable-type-outcome-edit-mode': 'To allows uses to edit the type and outcome of incident',
  'allow-click-through-on-dashboard':
    'To allows uses to click on a widget and go to the list or detail page of incident',
  'display-custom-comm-dropdown-on-incident-detail-page': 'if true displays comms dropdown in detail page',
  'display-only-venue-name-in-dropdown':
    'when creating an incident to displays only the name for location otherwise displays name with site Id and other info',
  'disable-restricted-venues-in-dropdown': 'To disable the restricted venues in the dropdown',
}

export type RemoteFlag = keyof typeof remoteFlags

const values = reactive<Partial<Record<string, boolean>>>({})
const REFRESH = 5 * 60_000

/** Resolves when the flag service has answered for the first time, or failed to. */
export let remoteFlagsAsked: Promise<void> = Promise.resolve()

/** Asks the flag service for this organisation's switches now and every few minutes. Until it answers all are off. */
export function connectRemoteFlags(): void {
  const { featureFlag, orgId } = APP_CONFIG
  if (!featureFlag?.url) return
  const query = new URLSearchParams({
    namespace: featureFlag.namespace,
    key: featureFlag.key,
    orgid: String(parseInt(keys.get('SITE_ID') || String(orgId), 10)),
    flags: Object.keys(remoteFlags).join(),
  })
  const refresh = async () => {
    const answer = await fetch(`${featureFlag.url}?${query}`).catch(() => undefined)
    if (answer?.ok) Object.assign(values, await answer.json().catch(() => ({})))
  }
  remoteFlagsAsked = refresh()
  setInterval(refresh, REFRESH)
}

/** Acceptance tests set a switch by storing a number under its name. */
export function remoteFlag(name: RemoteFlag): boolean {
  return checkFeature('ACTest') ? parseInt(keys.get(name), 10) > 0 : values[name] === true
}
