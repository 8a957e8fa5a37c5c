import { crc32 } from 'node:zlib'

/** What stands before the facts about a photo: in a JPEG, a PNG and a WebP. */
const FACTS = /(?:Exif\0\0|eXIf|EXIF[^]{4})(?=II\*\0|MM\0\*)/g
/** The facts that point to those about the position. */
const POSITION = 0x8825
/** How many bytes a value has, by its type. */
const sizes = [0, 1, 1, 2, 4, 8, 1, 1, 2, 4, 8, 4, 8]

/** The same as words, which editors add: `exif:GPSLatitude="51,30.5N"`, or an element of that name. */
const WORDS = /exif:GPS\w+(?:\s*=\s*["']|>)([^"'<]+)/dg

/**
 * A photo without the position where it was taken, which may be somebody's home. Its length stays, and all else that it
 * says of itself, such as which side is up. One that is damaged stays as it is.
 */
export function withoutPosition(photo: Buffer): Buffer {
  const text = photo.toString('latin1')
  const places: Place[] = [...text.matchAll(WORDS)].map(({ indices }) => [...indices![1]!, ' '])
  for (const { index, 0: sign } of text.matchAll(FACTS)) {
    places.push(...placesIn(photo.subarray(index + sign.length)).map(moved(index + sign.length)))
  }
  if (!places.length) return photo
  const blanked = Buffer.from(photo)
  for (const [start, end, blank] of places) blanked.fill(blank, start, end)
  if (text.startsWith('\x89PNG')) signParts(blanked)
  return blanked
}

type Place = [start: number, end: number, blank: string]

const moved =
  (by: number) =>
  ([start, end, blank]: Place): Place => [start + by, end + by, blank]

/** Where the facts tell the position: a list of entries, and values that are too long for theirs. */
function placesIn(facts: Buffer): Place[] {
  const isLittle = facts[0] === 0x49
  const short = (at: number) => (isLittle ? facts.readUInt16LE(at) : facts.readUInt16BE(at))
  const long = (at: number) => (isLittle ? facts.readUInt32LE(at) : facts.readUInt32BE(at))
  const entries = (list: number) => Array.from({ length: short(list) }, (_, place) => list + 2 + 12 * place)
  try {
    const pointer = entries(long(4)).find((entry) => short(entry) === POSITION)
    if (pointer === undefined) return []
    const list = long(pointer + 8)
    const own = entries(list)
    const values = own.flatMap((entry): Place[] => {
      const size = sizes[short(entry + 2)] * long(entry + 4)
      return size > 4 ? [[long(entry + 8), long(entry + 8) + size, '\0']] : []
    })
    const places: Place[] = [...values, [list, list + 2 + 12 * own.length, '\0']]
    return places.every(([, end]) => end <= facts.length) ? places : []
  } catch (failure) {
    if (failure instanceof RangeError) return []
    throw failure
  }
}

/** Each part of a PNG ends in a sum of what it holds; readers pass over one whose sum is wrong. */
function signParts(png: Buffer): void {
  for (let part = 8; part + 12 <= png.length;) {
    const end = part + 8 + png.readUInt32BE(part)
    if (end + 4 > png.length) return
    png.writeUInt32BE(crc32(png.subarray(part + 4, end)), end)
    part = end + 4
  }
}
