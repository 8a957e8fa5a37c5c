import { shallowReactive } from 'vue'
import { log } from '../log'
import { inTime } from '../patience'
import { position } from '../position'
import { platform } from './platform'

export interface Place {
  latitude: number
  longitude: number
}

/** When the device last said where it is. */
let told = -Infinity

/** For so long somebody is taken to be where they were. */
const FRESH = 5 * 60_000

/** Whether the application's position still holds; never when the clock was set back since. */
export const isLocated = () => Math.abs(Date.now() - told) < FRESH

/**
 * Asks the device where it is and keeps the answer as the application's position. The first time, the person is asked
 * for leave, so call it when they do something that needs it. Nothing comes back when the device can't or mustn't say.
 */
export async function locate(
  options: PositionOptions = { timeout: 10_000, maximumAge: 30_000 },
): Promise<Place | undefined> {
  try {
    const { latitude, longitude } = APP_CONFIG.staticApp ?? (await read(options)).coords
    const place = { latitude, longitude }
    Object.assign(position, place)
    told = Date.now()
    return place
  } catch (failure) {
    log.message(`No position: ${(failure as Error).message}`)
    return undefined
  }
}

/** For what can't wait: nothing comes back either when the device takes longer than that. */
export const locateWithin = (milliseconds: number) => inTime(locate(), milliseconds)

/** For a page that opens: finds the position where the person gave leave before, and asks nobody anything. */
export async function locateIfAllowed(): Promise<Place | undefined> {
  return (await allowed().catch(() => false)) ? locate() : undefined
}

async function read(options: PositionOptions): Promise<{ coords: Place }> {
  if (platform.name === 'browser') {
    return new Promise((resolve, reject) =>
      navigator.geolocation.getCurrentPosition(resolve, reject, options),
    )
  }
  const { Geolocation } = await import('@capacitor/geolocation')
  return Geolocation.getCurrentPosition(options)
}

async function allowed(): Promise<boolean> {
  if (APP_CONFIG.staticApp) return true
  if (platform.name === 'browser') {
    return (await navigator.permissions.query({ name: 'geolocation' })).state === 'granted'
  }
  const { Geolocation } = await import('@capacitor/geolocation')
  return (await Geolocation.checkPermissions()).location === 'granted'
}

/** Where the device was since the last start of the recording, a place every five seconds. */
export const locationTrack = shallowReactive<Place[]>([])

let recording: ReturnType<typeof setInterval> | undefined

/** Begins anew, or goes on from the places of before. */
export function startLocationTracking(earlier: readonly Place[] = []): void {
  stopLocationTracking()
  locationTrack.splice(0, Infinity, ...earlier)
  const mine = (recording = setInterval(async () => {
    const place = await locate({ maximumAge: 3000, timeout: 5000 })
    if (place && recording === mine) locationTrack.push(place)
  }, 5000))
}

/** Ends the recording and keeps what it has. */
export function stopLocationTracking(): void {
  clearInterval(recording)
  recording = undefined
}
