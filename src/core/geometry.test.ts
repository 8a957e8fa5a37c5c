/*
 * Checks how places are read, enclosed, averaged and described, on figures small enough to work
 * out by hand.
 */
import { expect, test } from 'vitest'
import { inside, middleOf, pointOf, wayFrom, type Point } from './geometry'

const at = (lat: number, lng: number): Point => ({ lat, lng })
const box = [at(50, -1), at(50, 1), at(52, 1), at(52, -1)]

test.each([
  ['51.5', '-0.1', at(51.5, -0.1)],
  [0, 0, at(0, 0)],
  [51.5, '', undefined],
  [null, 3, undefined],
  ['N/A', 3, undefined],
])('%j and %j are the place %j', (latitude, longitude, place) => {
  expect(pointOf(latitude, longitude)).toEqual(place)
})

// In the notch, a line east from 3, 2 crosses edges at longitudes 3.33 and 4: twice, so the point
// is outside. Across the 180th meridian, -179.5 counts as 180.5 and lies between 179 and 181.
test.each<[name: string, shape: Point[], point: Point, within: boolean]>([
  ['in the middle, across Greenwich', box, at(51, 0.5), true],
  ['outside', box, at(51, 2), false],
  ['at the height of a corner', box, at(50, 0), true],
  ['in a notch', [at(0, 0), at(0, 4), at(4, 4), at(1, 2), at(4, 0)], at(3, 2), false],
  ['east of the 180th meridian', [at(0, 179), at(0, -179), at(2, -179), at(2, 179)], at(1, -179.5), true],
  ['far from the 180th meridian', [at(0, 179), at(0, -179), at(2, -179), at(2, 179)], at(1, 0), false],
])('a place %s', (_name, shape, point, within) => {
  expect(inside(shape)(point)).toBe(within)
})

test('the middle of places is that of the box around them', () => {
  // Averaging the longitudes would give about -1.67 instead of -2.
  expect(middleOf([at(50, -4), at(52, 0), at(51, 0)])).toEqual(at(51, -2))
})

// Kilometres get one decimal below 10 km and none from there on.
test.each([
  [at(51, 0), undefined],
  [at(51.0049, 0), '545 m north'],
  [at(51, -0.0229), '1.6 km west'],
  [at(50, 1.6), '159 km south-east'],
])('from one place to %j it is %s', (place, way) => {
  expect(wayFrom(at(51, 0), place)).toBe(way)
})
