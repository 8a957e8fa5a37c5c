/*
 * Checks how two people's changes to one list are joined, starting from the list as both had it
 * before. `laidOver` finds the same entry by any of its names and joins it field by field;
 * `numberedApart` gives a new number to a line that only shares its number with another.
 */
import { expect, it } from 'vitest'
import { laidOver, numberedApart } from './laidOver'

interface Person {
  id?: number
  key?: string
  name?: string
  hurt?: boolean
  photos?: number[]
}
const [ann, ben, cy] = [{ id: 1, name: 'Ann' }, { id: 2, name: 'Ben' }, { name: 'Cy' }]

// Cy has neither id nor key and is found by content. In the last case the server gave 7 to what
// this device calls 0: the key '0' still matches, and since only `hurt` changed here, the id stays
// 7.
it.each<[what: string, theirs: Person[], mine: Person[], before: Person[], result: Person[]]>([
  ['nobody changed anything here', [ann, ben], [ann], [ann], [ann, ben]],
  ['both added somebody', [ann, ben], [ann, cy], [ann], [ann, ben, cy]],
  ['both added the same', [ben], [{ ...ben, hurt: true }], [], [{ ...ben, hurt: true }]],
  ['one was taken out here, one added there', [ann, ben], [], [ann], [ben]],
  ['one was taken out there', [], [ann, ben], [ann], [ben]],
  ['one without an id was taken out', [cy, ann], [], [cy], [ann]],
  [
    'both changed something about one',
    [{ id: 1, name: 'Anna' }],
    [{ ...ann, hurt: true }],
    [ann],
    [{ id: 1, name: 'Anna', hurt: true }],
  ],
  [
    'both added a photo of one',
    [{ id: 1, photos: [7, 8] }],
    [{ id: 1, photos: [7, 9] }],
    [{ id: 1, photos: [7] }],
    [{ id: 1, photos: [7, 8, 9] }],
  ],
  [
    'one of this device has become a record',
    [{ id: 7, key: '0', name: 'Ann' }],
    [{ id: 0, name: 'Ann', hurt: true }],
    [{ id: 0, name: 'Ann' }],
    [{ id: 7, key: '0', name: 'Ann', hurt: true }],
  ],
])('a list is joined where %s', (_what, theirs, mine, before, result) => {
  expect(laidOver(theirs, mine, before, ({ id, key }) => [id, key])).toEqual(result)
})

it('lines that two devices added under one number stay two', () => {
  const [first, theirs, mine] = [
    { id: 1, name: 'Coat' },
    { id: 2, name: 'Hat' },
    { id: 2, name: 'Scarf' },
  ]
  // Hat and Scarf both took 2, the highest number in either list, so Scarf gets 3. Lines with
  // equal content keep theirs.
  const numbered = numberedApart([theirs, first], [mine, first], [first])
  expect(numbered).toEqual([{ ...mine, id: 3 }, first])
  expect(numberedApart([theirs, first], [theirs, first], [first])).toEqual([theirs, first])
})
