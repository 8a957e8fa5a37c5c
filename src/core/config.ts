import type { Log } from './log'

/** What differs between deployments; public/appconfig.js sets it before any script of ours runs. */
export interface DeploymentConfiguration {
  project: string
  orgId: number
  title: string
  /** The style of navigation; "FOOTER" also shows the sections along the bottom edge. */
  TAB_NAVIGATION?: string
  /** Base of every address of the main server, ending in a slash. */
  apiURL: string
  /** Of the main server's clock, since its times name no zone; without one the device's own counts. */
  timeZone?: string
  GA_TagID?: string
  storageServiceURL?: string
  awsLogonURL?: string
  awsImportURL?: string
  awsStockImportURL?: string
  awsOffenderImportURL?: string
  awsVehicleImportURL?: string
  awsVictimsImportURL?: string
  awsWitnessesImportURL?: string
  feature?: Record<string, unknown>
  featureFlag?: { namespace: string; key: string; url?: string }
  /** Base of the service that looks through the web, ending in a slash; without it nothing is monitored. */
  webWendleUrl?: string
  redirectUrl?: string
  clientId?: string
  amazoncognitoLoginPage?: string
  amazoncognitoUrl?: string
  graphqlServiceURL?: string
  cross_match_daily_dashboard?: string
  androidGmapApiKey?: string
  iosGmapApiKey?: string
  /** Of accounts that were never personalised; signing in with one of them is remembered. */
  defaultPasswords?: string[]
  /** Password under which the device's fingerprint service files the credential; it protects nothing by itself. */
  fingerprintPassword?: string
  /** Fixed values in place of the device's own, for demonstrations on machines that know no position. */
  staticApp?: { deviceId: string; latitude: number; longitude: number; password?: string }
  /** Where maps take their pictures from, by kind; without any only outlines are drawn. */
  mapTiles?: Partial<Record<MapKind, MapTiles>>
  /** A place search that answers `search` and `reverse` below this address as Nominatim does. */
  placeSearchURL?: string
  /** A route service that answers `longitude,latitude;longitude,latitude` below this address as OSRM does. */
  routeURL?: string
  /** Script of the page-translation widget. */
  translationURL?: string
  analyticsURL?: string
  /** Where people find help; without it none is offered. */
  helpSiteUrl?: string
  /** Where browsers, which no push service reaches, ask for the messages that phones get. */
  pushURL?: string
  /** A service that collects reports of failures; without one they stand in the console. */
  log?: Log
}

/** `plain` shows no administrative borders, stations and points of interest. */
export type MapKind = 'roadmap' | 'terrain' | 'satellite' | 'hybrid' | 'plain'

export interface MapTiles {
  /** With {z}, {x} and {y}. */
  url: string
  attribution: string
  /** The nearest zoom that has pictures. */
  maxZoom?: number
}

declare global {
  var APP_CONFIG: DeploymentConfiguration
}

/** Whether a build switch is on: true, 1 or "1". */
export function checkFeature(name: string): boolean {
  const value = globalThis.APP_CONFIG?.feature?.[name]
  return value === true || value === 1 || value === '1'
}

/** The version text of this build, exactly as the file beside the page holds it. */
export async function versionText(): Promise<string> {
  const answer = await fetch('version', { cache: 'no-store' })
  return answer.ok ? answer.text() : ''
}
