/*
 * Tries `isSignature` on strokes built from a few corners or from an arc. The cases sit on both
 * sides of its three measures: the size of a stroke's box, its length against that box, and the
 * angle between straight strokes.
 */
import { expect, test } from 'vitest'
import { isSignature } from './signature'

/** Strokes through these points, with others every few pixels as a finger leaves them. */
const drawn = (...strokes: [x: number, y: number][][]) =>
  strokes.map((corners) =>
    corners.flatMap(([x, y], index) => {
      // The last corner has no next one and is paired with itself, which gives ten equal points
      // and adds no length.
      const [nextX, nextY] = corners[index + 1] ?? [x, y]
      return Array.from({ length: 10 }, (_, part) => ({
        x: x + ((nextX - x) * part) / 10,
        y: y + ((nextY - y) * part) / 10,
      }))
    }),
  )

const arc = (degrees: number, radius: number): [number, number][] =>
  Array.from({ length: 20 }, (_, part) => {
    // Dividing by 19 lets the last of the 20 points reach the full angle.
    const angle = (part / 19) * (degrees / 180) * Math.PI
    return [radius * Math.cos(angle), radius * Math.sin(angle)]
  })

// The thumb's arc is about 220 long in a box of about 207, a ratio of 1.07 and so below 1.15,
// while the L has 75 to 56, or 1.34. The T has no bent stroke and passes by its right angle.
test.each([
  ['nothing', false, []],
  ['a dot', false, drawn([[50, 50]])],
  [
    'a finger that trembles',
    false,
    drawn([
      [50, 50],
      [53, 51],
      [49, 54],
      [52, 50],
    ]),
  ],
  [
    'the stroke of a thumb',
    false,
    drawn([
      [80, 200],
      [84, 20],
    ]),
  ],
  ['the arc of a thumb', false, drawn(arc(70, 180))],
  [
    'a thumb that scrolls on',
    false,
    drawn(
      [
        [80, 200],
        [84, 20],
      ],
      [
        [90, 210],
        [70, 10],
      ],
      [[60, 60]],
    ),
  ],
  ['a small c', true, drawn(arc(200, 8))],
  [
    'an L',
    true,
    drawn([
      [50, 50],
      [50, 100],
      [75, 100],
    ]),
  ],
  [
    'a T',
    true,
    drawn(
      [
        [50, 50],
        [90, 50],
      ],
      [
        [70, 50],
        [70, 100],
      ],
    ),
  ],
  [
    'a flat wave',
    true,
    drawn([
      [0, 50],
      [20, 35],
      [40, 50],
      [60, 35],
      [80, 50],
      [100, 35],
    ]),
  ],
])('%s: a signature? %s', (_name, expected, strokes) => {
  expect(isSignature(strokes)).toBe(expected)
})
