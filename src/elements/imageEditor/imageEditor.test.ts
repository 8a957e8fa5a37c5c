/*
 * Checks the editor's geometry, its history of edits and its colour filters without a canvas,
 * since each works on plain numbers. The places in the tables are worked out by hand from one
 * small picture, so a changed sign or order of steps shows up as a wrong coordinate.
 */
import { expect, test } from 'vitest'
import { Editing, untouched } from './editing'
import { filterPixels } from './filter'
import { flipped, matrixOf, pictureAt, pulled, shownAt, turned, type Grip, type View } from './geometry'

/**
 * The sides differ so that a turn which forgets to swap them fails: to the right, (10, 20) must
 * land at (300 - 20, 10).
 */
const size = { width: 400, height: 300 }
const upright: View = { mirrored: false, quarters: 0 }

/** Where the view shows a point near the top left corner of the picture. */
const seen = (view: View) => shownAt(matrixOf(view, size), { x: 10, y: 20 })

// Order counts in the last two rows: turning first gives (280, 10), which flips within the new
// width of 300 to (20, 10).
test.each<[string, View, { x: number; y: number }]>([
  ['turned to the right', turned(upright, 1), { x: 280, y: 10 }],
  ['turned to the left', turned(upright, -1), { x: 20, y: 390 }],
  ['turned round', turned(upright, 2), { x: 390, y: 280 }],
  ['flipped from left to right', flipped(upright, false), { x: 390, y: 20 }],
  ['flipped upside down', flipped(upright, true), { x: 10, y: 280 }],
  ['turned, then flipped from left to right', flipped(turned(upright, 1), false), { x: 20, y: 10 }],
  ['flipped, then turned to the right', turned(flipped(upright, false), 1), { x: 280, y: 390 }],
])('a picture that is %s shows its places there, and finds them again', (_, view, place) => {
  expect(seen(view)).toEqual(place)
  expect(pictureAt(matrixOf(view, size), place)).toEqual({ x: 10, y: 20 })
})

// A grip names the edges that move, and zero leaves an axis alone. In the first row the right edge
// goes from 200 to 150, while the lower one stops at the picture's 300. Grip [0, 0] moves the
// whole box and keeps its size.
test.each<[Grip, { x: number; y: number }, number[]]>([
  [[1, 1], { x: -50, y: 500 }, [100, 100, 50, 200]],
  [[-1, -1], { x: 500, y: -500 }, [180, 0, 20, 200]],
  [[0, -1], { x: 30, y: 30 }, [100, 130, 100, 70]],
  [[0, 0], { x: 900, y: -30 }, [300, 70, 100, 100]],
])('the cut follows its grip %j by %j within the picture', (grip, by, [x, y, width, height]) => {
  const box = { x: 100, y: 100, width: 100, height: 100 }
  // The 20 is the shortest side allowed, which stops the left edge at 180 in the second row.
  expect(pulled(box, grip, by, size, 20)).toEqual({ x, y, width, height })
})

test('every step can be taken back and done again, up to the loaded picture', () => {
  const editing = new Editing(size, '#ffffff')
  expect(editing.canUndo).toBe(false)

  editing.pull(editing.cut, [1, 0], { x: -50, y: 0 })
  // Pulls count from the box handed in, so this gives 400 - 100 = 300 whatever the pull before it
  // did; both become one step on settling.
  editing.pull(editing.whole, [1, 0], { x: -100, y: 0 })
  editing.settle()
  editing.rotate(1)
  expect(editing.cut).toEqual({ x: 0, y: 0, width: 300, height: 300 })
  editing.use('draw')
  editing.touch({ x: 1, y: 1 })
  editing.draw({ x: 5, y: 5 })
  editing.settle()
  editing.write('Gate', { x: 100, y: 100 })
  editing.write('Gate 2', { x: 0, y: 0 })
  // Writing again changes the same text, which keeps its first place and stays one step: a single
  // undo leaves just the line.
  expect(editing.text).toMatchObject({ text: 'Gate 2', at: { x: 100, y: 100 } })

  editing.undo()
  expect(editing.edits.marks).toHaveLength(1)
  editing.undo()
  editing.undo()
  expect(editing.cut).toEqual({ x: 0, y: 0, width: 300, height: 300 })
  editing.redo()
  expect(editing.edits.view.quarters).toBe(1)
  // Only two steps are left by now; the surplus calls must do nothing.
  for (let step = 0; step < 5; step++) editing.undo()
  expect(editing.edits).toBe(untouched)
  expect(editing.changed).toBe(false)
})

// Results stay within a byte, as 200 + 64 becomes 255, and the fourth value, opacity, is kept.
test.each([
  [{ tint: 'grey', brightness: 0, contrast: 0 }, [124, 124, 124, 255]],
  [{ tint: 'negative', brightness: 0, contrast: 0 }, [55, 155, 205, 255]],
  [{ tint: 'none', brightness: 50, contrast: 0 }, [255, 164, 114, 255]],
  [{ tint: 'none', brightness: 0, contrast: -100 }, [128, 128, 128, 255]],
] as const)('the filter %j changes the colours', (filter, expected) => {
  const pixels = Uint8ClampedArray.from([200, 100, 50, 255])
  filterPixels(pixels, filter)
  expect([...pixels]).toEqual(expected)
})
