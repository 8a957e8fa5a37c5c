/*
 * Checks how chosen files are sorted into items, refused endings and empty names, and how a
 * thumbnail's size is worked out. The files are made in memory, with their own names as content,
 * so that the bytes can be recognised afterwards.
 */
import { expect, test } from 'vitest'
import { fileExtensions, isHeldHere, kindOf, pictureExtensions } from './items'
import { itemsOf } from './pick'
import { fitted } from './thumbnail'

test('takes files of the allowed endings with their bytes and names the others', async () => {
  const names = ['Gate.JPG', 'Report.PDF', 'setup.exe', 'notes', 'other.exe']
  const files = names.map((name) => new File([name], name))

  const { items, refused, empty } = await itemsOf([...files, new File([], 'Empty.pdf')], fileExtensions)
  expect(items.map((item) => [item.title, kindOf(item)])).toEqual([
    ['Gate.JPG', 'picture'],
    ['Report.PDF', 'document'],
  ])
  // Two .exe files give one ending, and "notes" has no dot, so its whole name counts as one.
  // Empty.pdf has an allowed ending and fails only for its size.
  expect([refused, empty]).toEqual([['.exe', '.notes'], ['Empty.pdf']])
  expect(new Set(items.map(({ id }) => id)).size).toBe(2)
  expect(isHeldHere(items[1]) && (await items[1].src.text())).toBe('Report.PDF')
  expect((await itemsOf(files, pictureExtensions)).items).toHaveLength(1)
  expect((await itemsOf(files)).items).toHaveLength(5)
})

test.each([
  [1920, 1080, 200, 113],
  [1080, 1920, 169, 300],
  [120, 90, 120, 90],
])('%i × %i fits as %i × %i', (width, height, w, h) => {
  // The tighter side sets the scale: 1080 × 200 / 1920 is 112.5, rounded to 113. What already fits
  // is not enlarged.
  expect(fitted(width, height, { width: 200, height: 300 })).toEqual({ width: w, height: h })
})
