/*
 * Tries the device modules as they behave in a browser, together with the stores they write to.
 * Places come from a stubbed `navigator` and faked timers, so the recording runs without waiting.
 * The modules keep their state between tests: handlers, track and stored keys outlive the test
 * that made them.
 */
import { afterEach, expect, test, vi } from 'vitest'
import { configuration } from '../configuration'
import { keys } from '../keys'
import { position } from '../position'
import { dataBaseObj } from '../tables'
import { onBackButton, pressBack } from './backButton'
import { locationTrack, startLocationTracking, stopLocationTracking } from './location'
import { secureStorage } from './secureStorage'
import { checkBuild } from './start'

afterEach(() => {
  vi.useRealTimers()
  vi.unstubAllGlobals()
})

test('keeps no credentials', async () => {
  await secureStorage.set('password', 'Harbour-Gate-1')
  expect(await secureStorage.get('password')).toBe('')
  expect(JSON.stringify(localStorage)).not.toContain('Harbour')
})

test('records a place every five seconds until it is stopped', async () => {
  // One answer for each tick: the refusal at ten seconds leaves no gap in the track, and 51.8
  // would show up only if the recording went on after its end.
  const answers = [51.5, new Error('denied'), 51.7, 51.8]
  const getCurrentPosition = (found: PositionCallback, failed: PositionErrorCallback) => {
    const latitude = answers.shift()
    if (latitude instanceof Error) failed(latitude as unknown as GeolocationPositionError)
    else found({ coords: { latitude, longitude: -0.1 } } as GeolocationPosition)
  }
  vi.stubGlobal('navigator', { geolocation: { getCurrentPosition } })
  vi.useFakeTimers()

  startLocationTracking()
  // Three ticks, at 5, 10 and 15 seconds; the async form lets the promises in between settle.
  await vi.advanceTimersByTimeAsync(15_100)
  expect(locationTrack.map(({ latitude }) => latitude)).toEqual([51.5, 51.7])
  expect(position).toEqual({ latitude: 51.7, longitude: -0.1 })
  stopLocationTracking()
  await vi.advanceTimersByTimeAsync(10_000)
  expect(locationTrack).toHaveLength(2)
  // Without earlier places a new start empties the track, which the stop had kept.
  startLocationTracking()
  expect(locationTrack).toHaveLength(0)
  stopLocationTracking()
})

test('a new build forgets everything but what waits to be sent', async () => {
  // Settles the number first, so that the second call with 7 meets a known build and must leave
  // the token alone.
  await checkBuild(7)
  keys.set('token', 'Bearer x')
  await configuration.replace({ quickADD: 1 })
  await dataBaseObj.insertData('createIncidentRequest', { tmp_id: 5 })

  await checkBuild(7)
  expect(keys.get('token')).toBe('Bearer x')
  await checkBuild(8)
  expect([keys.get('token'), keys.get('appbuildno')]).toEqual(['', '8'])
  expect(await dataBaseObj.countNoOfRow('quickADD')).toBe(0)
  expect(await dataBaseObj.countNoOfRow('createIncidentRequest')).toBe(1)
})

test('the newest handler has the back button, until it passes on the press or ends', () => {
  const pressed: string[] = []
  onBackButton(() => void pressed.push('page'))
  const endPane = onBackButton(() => void pressed.push('pane'))
  // Answers `false` once two entries are there, and `undefined` before, which counts as having
  // taken the press.
  onBackButton(() => pressed.length < 2 && void pressed.push('dialog'))
  pressBack()
  expect(pressed).toEqual(['dialog'])
  // The second entry: from here on the dialog passes each press on, first to the pane and, once
  // that has ended, to the page.
  pressed.push('closed')
  pressBack()
  endPane()
  pressBack()
  expect(pressed.slice(2)).toEqual(['pane', 'page'])
})
