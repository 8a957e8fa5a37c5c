/*
 * Takes the pictures of a record through picking, sending, reading back and deleting, against the
 * test service and its store. `RecordPictures` is opened a second time with the stored pictures
 * wherever a test needs the view of somebody who returns later. Each test starts with no stored
 * pictures and a fresh session. The last one leaves the class out and uploads directly, to check
 * what the service itself accepts.
 */
import { beforeEach, expect, test } from 'vitest'
import { webRequestObject } from '@/core/requests'
import { loadStaffDetail } from '@/shared/directory/staffDetail'
import { mediaItem } from '@/shared/media/items'
import { forgetPictures } from '@/shared/media/pictures/pictures'
import { vehicleDetails } from '@/shared/registers/vehicles/requests'
import { questions } from '@/ui/dialogs'
import { picturesOf } from '../../../../service/data/recordPictures'
import { service, signIn } from '../../../../tests/support/service'
import { pictureAddress, pictureKinds } from './kinds'
import { loadPicture, pictureItem, RecordPictures, type LinkedImage } from './recordPictures'

const PNG = '\x89PNG\r\n\x1a\n'
/**
 * Each character becomes one byte; as text, the first would be encoded as two and the beginning
 * would no longer be that of a PNG. The name follows as content, so that a test can tell which
 * picture it got.
 */
const picture = (name: string, content = name) =>
  mediaItem(new File([Uint8Array.from(PNG + content, (byte) => byte.charCodeAt(0))], name))

const VEHICLE = 1
const stored = () => picturesOf(service.store, 'Vehicle', VEHICLE).map(({ name }) => name)
/**
 * Places count from 1, in the order of the store.
 */
const linked = (): LinkedImage[] =>
  stored().map((imagename, index) => ({ imagename, imageurl: pictureAddress('vehicle', VEHICLE, index + 1) }))

beforeEach(async () => {
  service.store.run('DELETE FROM record_pictures')
  // The same addresses come back in the next test with other pictures behind them.
  forgetPictures('')
  await signIn()
})

test('pictures go one by one, and only those that failed go again', async () => {
  const pictures = new RecordPictures(pictureKinds.vehicle)
  pictures.items = [
    await picture('gate.png'),
    await picture('image.png'),
    await picture('image.png', 'other'),
  ]
  pictures.profile = [await picture('front.png')]
  // The profile picture goes first, so the refusal meets front.png and the lost answer gate.png.
  // The other two go through in the same round.
  service.refuseNext('UploadVehicleFiles', 503)
  service.loseNextAnswer('UploadVehicleFiles')
  expect(await pictures.send(VEHICLE)).toEqual(['front.png', 'gate.png'])
  expect(pictures.waiting).toHaveLength(2)
  expect(await pictures.send(VEHICLE)).toEqual([])
  // gate.png went twice under the same key and is stored once, while the two different pictures
  // called image.png are both kept.
  expect(stored()).toEqual(['front.png', 'gate.png', 'image.png', 'image (2).png'])

  const later = new RecordPictures(pictureKinds.vehicle, VEHICLE, linked())
  expect(await (await loadPicture(later.profile[0])).text()).toContain('front.png')
  expect(await (await loadPicture(later.items[3])).text()).toContain('other')

  // Somebody thought better of it while the form was still open.
  pictures.profile = [await picture('newer.png')]
  // front.png was already sent, so choosing another puts its key among the replaced ones. They
  // travel with newer.png, which takes its place instead of joining it.
  await pictures.send(VEHICLE)
  expect(stored()).toEqual(['newer.png', 'gate.png', 'image.png', 'image (2).png'])
})

test('a stored picture goes by its name when the person agrees, and others keep theirs', async () => {
  const pictures = new RecordPictures(pictureKinds.vehicle)
  pictures.items = [await picture('a.png'), await picture('b.png'), await picture('c.png')]
  await pictures.send(VEHICLE)
  const later = new RecordPictures(pictureKinds.vehicle, VEHICLE, linked())
  const [a, b, c] = later.items
  // `mayRemove` runs up to its question before it hands back its promise, so the question is there
  // to be answered on the next line.
  const remove = async (item: typeof a, yes: boolean) => {
    const asked = later.mayRemove(item)
    questions[0]?.answer(yes)
    return asked
  }
  expect(await remove(b, false)).toBe(false)
  expect(await remove(a, true)).toBe(true)
  // Its address said 3, where now nothing is.
  expect(await remove(c, true)).toBe(true)
  // With a.png gone, c.png has moved to place 2 while its address still says 3. The name sent
  // along finds it, and b.png, which was declined, stays.
  expect(stored()).toEqual(['b.png'])
  // What was never sent is nobody's business at the server.
  expect(await later.mayRemove(await picture('new.png'))).toBe(true)
})

test('a picture that a colleague has deleted is taken for no other one', async () => {
  const pictures = new RecordPictures(pictureKinds.vehicle)
  pictures.items = [await picture('a.png'), await picture('b.png')]
  await pictures.send(VEHICLE)
  const shown = async () => {
    const { linked_images } = await vehicleDetails<{ linked_images: LinkedImage[] }>(VEHICLE)
    // Other servers name pictures by their places alone.
    const places = linked_images.map((one) => ({ ...one, imageurl: one.imageurl.split('?')[0] }))
    // Each picture is loaded by its full address and by its place alone. A place may have passed
    // to another picture since the first round, so one kept from then must not be shown.
    for (const one of [...linked_images, ...places]) {
      expect(await (await loadPicture(pictureItem(one))).text()).toContain(one.imagename)
    }
    return linked_images
  }
  const before = await shown()
  const { id, ...again } = service.store.one<{ id: number }>(
    "SELECT * FROM record_pictures WHERE name = 'a.png'",
  )!
  service.store.run('DELETE FROM record_pictures WHERE id = ?', [id])
  // The same row under a new id stands for a new upload with the same name.
  service.store.insert('record_pictures', again)
  await shown()

  // These addresses date from before the deletion. Removing the old a.png succeeds, yet must leave
  // the new one alone, although the name is the same.
  const opened = new RecordPictures(pictureKinds.vehicle, VEHICLE, before)
  const removing = opened.mayRemove(opened.items[0])
  questions[0].answer(true)
  expect(await removing).toBe(true)
  expect(stored()).toEqual(['b.png', 'a.png'])
})

test('a further picture of a colleague never stands for them', async () => {
  const MARA = 6
  const open = async () =>
    new RecordPictures(pictureKinds.staff, MARA, (await loadStaffDetail(MARA))!.linked_images)
  const pictures = await open()
  pictures.items = [await picture('scar.png')]
  await pictures.send(MARA)
  // For staff only picture number 1 counts as chosen, so a further one leaves the profile empty,
  // where a vehicle would show its first.
  expect((await open()).profile).toEqual([])
  pictures.profile = [await picture('face.png')]
  await pictures.send(MARA)
  const [face] = (await open()).profile
  expect(await (await loadPicture(face)).text()).toContain('face.png')
})

// The name always ends in .jpg, so it is the content that decides: a GIF is taken, markup is
// refused with 422. The other cases depend on who asks and on whether the record exists.
test.each([
  ['of another kind', 'offender', undefined, 'GIF89a', 200],
  ['that is none', 'offender', undefined, '<svg onload="alert(1)"/>', 422],
  ['from somebody who may only read', 'offender', 'lena.marsh@example.org', 'GIF89a', 403],
  ['for a record of somebody else by who may only add', 'offender', 'tom.brandt@example.org', 'GIF89a', 403],
  ['of oneself', 'staff', 'ravi.imlay@example.org', 'GIF89a', 200],
  ['for a record that is gone', 'victim', undefined, 'GIF89a', 404],
] as const)('the service and a picture %s', async (_what, kind, email, content, status) => {
  await signIn(email)
  const id = kind === 'staff' ? 2 : kind === 'victim' ? 999_999 : 1
  const { upload, fileKey } = pictureKinds[kind]
  const answer = webRequestObject.postRequestBinary(
    'POST',
    upload + id,
    fileKey,
    new File([content], 'x.jpg'),
  )
  // Success gives no status here, so it is turned into 200 and compared in the same way as the
  // status of a failure.
  expect(
    await answer.then(
      () => 200,
      ({ status }) => status,
    ),
  ).toBe(status)
})
