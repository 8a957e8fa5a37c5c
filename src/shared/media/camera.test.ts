/*
 * Checks what `imageService` makes of the device's answers: a file with its bytes, null after a
 * cancellation, or a message fit to be shown. Each test sets `phone.take` first, which plays the
 * camera and the gallery.
 */
import { expect, test } from 'vitest'
import { phone } from '../../../tests/support/phone'
import '../../../tests/support/service'
import { imageService, type MediaFailure } from './camera'
import { isHeldHere } from './items'

const webPath = `${APP_CONFIG.apiURL}v1/pictures/theft.svg?12`

test('a photo is taken small, and its bytes are kept', async () => {
  const wishes: object[] = []
  phone.take = (wish) => {
    wishes.push(wish)
    return { webPath }
  }
  const taken = await imageService.getCameraImage()
  const chosen = await imageService.getMediaImage()
  expect(taken!.title).toMatch(/^photo_\d+\.svg$/)
  // A chosen picture keeps its own name, taken from the last part of the path with the query "?12"
  // cut off.
  expect(chosen!.title).toBe('theft.svg')
  expect(isHeldHere(chosen!) && (await chosen.src.text())).toContain('<svg')
  const small = { quality: 50, targetWidth: 500, targetHeight: 500, correctOrientation: true }
  expect(wishes).toEqual([small, small])
})

test.each([
  [{ code: 'OS-PLUG-CAMR-0006' }, null],
  [{ code: 'OS-PLUG-CAMR-0003' }, 'Please allow the use of the camera in the settings of your device.'],
  [{ webPath: `${APP_CONFIG.apiURL}v1/pictures/gone` }, 'Your device returned no picture. Please try again.'],
])('the camera that ends with %j gives %j', async (end, outcome) => {
  phone.take = () => {
    if ('code' in end) throw end
    return end
  }
  // A cancellation resolves with null and passes the catch untouched, so `told` holds either that
  // or the message.
  const told = await imageService.getCameraImage().catch((failure: MediaFailure) => failure.message)
  expect(told).toBe(outcome)
})

test('a video that is too long stays among the photos of the phone', async () => {
  // 90 seconds exceeds the 60 allowed plus 5 of tolerance, and `saved` must be true for the video
  // to be turned away.
  phone.take = () => ({ webPath, saved: true, metadata: { duration: 90 } })
  await expect(imageService.getVideoImage()).rejects.toThrow('Videos can be up to 60 seconds long.')
})
