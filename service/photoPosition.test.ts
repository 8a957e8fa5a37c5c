/*
 * Builds small photos by hand, as JPEG, WebP and PNG, and checks that withoutPosition blanks the
 * position in them and nothing else. The function facts writes one block of facts in either byte
 * order, and phonePhoto, webp and png wrap it as their formats do. The last test sends such a
 * photo through the service and into a Paper, and looks for the blanked bytes in what comes out.
 */
import { expect, test } from 'vitest'
import { crc32 } from 'node:zlib'
import { everybodySignedIn } from '../tests/support/everybody'
import { multipart } from '../tests/support/multipart'
import { Paper } from './pdf/paper'
import { withoutPosition } from './photoPosition'

/** Where in the facts below the position stands, and where they end. */
const POSITION = 38
/**
 * The first list starts at 8 and takes 2 + 2 * 12 + 4 = 30 bytes, so the second starts at 38 and
 * ends at 68. Three fractions of 8 bytes follow, up to 92.
 */
const END = 92

/** What a phone writes down of a photo: which side is up, and where it was taken. */
function facts(isLittle: boolean): Buffer {
  const written = Buffer.alloc(END)
  const short = (at: number, value: number) =>
    isLittle ? written.writeUInt16LE(value, at) : written.writeUInt16BE(value, at)
  const long = (at: number, value: number) =>
    isLittle ? written.writeUInt32LE(value, at) : written.writeUInt32BE(value, at)
  // Writes the head of a 12-byte entry and answers where its value belongs, so that calls can be
  // nested in short, long or write.
  const entry = (at: number, name: number, type: number, amount: number) => {
    short(at, name)
    short(at + 2, type)
    long(at + 4, amount)
    return at + 8
  }
  written.write(isLittle ? 'II' : 'MM')
  short(2, 42)
  long(4, 8)
  short(8, 2)
  short(entry(10, 0x112, 3, 1), 6)
  long(entry(22, 0x8825, 4, 1), POSITION)
  short(POSITION, 2)
  // Two bytes fit into the entry itself, so they go when the list is blanked. The three fractions
  // below take 24 bytes, so their entry holds only the place where they stand, 68.
  written.write('N', entry(40, 1, 2, 2))
  long(entry(52, 2, 5, 3), 68)
  for (let at = 68; at < END; at += 4) long(at, 51)
  return written
}

const number = (value: number, isLittle = false) => {
  const bytes = Buffer.alloc(4)
  if (isLittle) bytes.writeUInt32LE(value)
  else bytes.writeUInt32BE(value)
  return bytes
}
const latin = (text: string) => Buffer.from(text, 'latin1')
/** Says of its size all that a document asks. */
const rest = Buffer.from('ffc0000b08000100010101110000ffd9', 'hex')
/**
 * The length counts its own two bytes but not the marker, and only the lower half of the four-byte
 * number is written.
 */
const jpeg = (part: Buffer) =>
  Buffer.concat([latin('\xff\xd8\xff\xe1'), number(part.length + 2).subarray(2), part, rest])
const phonePhoto = (part: Buffer) => jpeg(Buffer.concat([latin('Exif\0\0'), part]))
const webp = (part: Buffer) => Buffer.concat([latin('RIFF\0\0\0\0WEBPEXIF'), number(part.length, true), part])
function png(part: Buffer): Buffer {
  const content = Buffer.concat([latin('eXIf'), part])
  // The sum covers name and content. As the expected picture is built here too, the test also
  // proves that the sum is renewed after blanking.
  return Buffer.concat([latin('\x89PNG\r\n\x1a\n'), number(part.length), content, number(crc32(content))])
}

const words = (latitude: string) =>
  jpeg(latin(`http://ns.adobe.com/xap/1.0/\0<a tiff:Orientation="6" exif:GPSLatitude="${latitude}"/>`))

// The expected facts are zero from 38 to the end. The four bytes from 64 to 68 belong to no
// blanked place, but were zero before.
test.each<[string, Buffer, Buffer]>([
  ...[phonePhoto, webp, png].flatMap((picture) =>
    [true, false].map((isLittle): [string, Buffer, Buffer] => [
      `${picture.name}, ${isLittle ? 'little' : 'big'} end first`,
      picture(facts(isLittle)),
      picture(facts(isLittle).fill(0, POSITION)),
    ]),
  ),
  ['words of an editor', words('51,30.5N'), words('        ')],
])('a photo tells no longer where it was taken, but which side is up: %s', (_kind, photo, expected) => {
  const before = Buffer.from(photo)
  expect(withoutPosition(photo).toString('latin1')).toBe(expected.toString('latin1'))
  expect(photo).toEqual(before)
})

test('a photo that breaks off anywhere stays as it is', () => {
  const whole = phonePhoto(facts(true))
  // The longest piece lacks just the last byte of the facts: the values would end at 92 of 91
  // bytes, so nothing is blanked.
  for (let length = 0; length < whole.length - rest.length; length++) {
    const broken = whole.subarray(0, length)
    expect(withoutPosition(broken)).toEqual(broken)
  }
})

test('neither a profile picture nor a paper tells it', async () => {
  const photo = phonePhoto(facts(true))
  const { app, tokens } = await everybodySignedIn()
  const { payload, headers } = await multipart({ file: new File([new Uint8Array(photo)], 'me.jpg') })
  const authorization = `Bearer ${tokens['dana.whitlow@example.org']}`
  const url = '/api/v1/UploadStaffFiles/1'
  await app.inject({ method: 'POST', url, payload, headers: { ...headers, authorization } })
  const handedOut = await app.inject({ url: '/api/v1/getStaffImage/1/2', headers: { authorization } })
  expect(handedOut.rawPayload).toEqual(withoutPosition(photo))

  const paper = new Paper('Photo', 'Pellmoor Group', 'Foot')
  expect(paper.pictures([{ source: photo, caption: 'me.jpg' }])).toEqual([])
  expect((await paper.finish()).includes(withoutPosition(photo))).toBe(true)
})
