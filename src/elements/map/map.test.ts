/*
 * Checks the calculations behind the map without showing one: which county an incident falls in,
 * what a finished sketch is stored as, and how a stored note is read back into something to draw.
 * Places and square outlines with round numbers keep the expected results easy to work out by
 * hand.
 */
import { describe, expect, test } from 'vitest'
import type { Point } from '@/core/geometry'
import { newPlace, placeOf, type CommentPointer } from './comments'
import { countByCounty, type County } from './counties'
import { Sketch } from './sketch'

const at = (lat: number, lng: number): Point => ({ lat, lng })
/**
 * Sides of two degrees put the middle one degree from the given corner: `square(54, -2)` has its
 * middle at 55, -1.
 */
const square = (south: number, west: number) => [
  at(south, west),
  at(south, west + 2),
  at(south + 2, west + 2),
  at(south + 2, west),
]

test('incidents are counted by county, of which the last of a name counts in the table', () => {
  const county = (name: string, ...outlines: Point[][]): County => ({ name, outlines })
  const counties = [
    county('North Yorkshire', square(54, -2), square(0, 0)),
    county('Kent', square(51, 0)),
    county('Fife', square(56, -4)),
    county('NorthYorkshire', square(58, -2)),
  ]
  // Incidents 5 and 1 lie in the two outlines of North Yorkshire, 9 and 7 in Kent and 3 in
  // NorthYorkshire. Number 2 has no longitude and must count nowhere; read as 0 it would lie on
  // Kent's western edge.
  const incidents = [
    { incId: 5, latitude: '55', longitude: '-1' },
    { incId: 9, latitude: 52, longitude: 1 },
    { incId: 7, latitude: 52.5, longitude: 0.5 },
    { incId: 3, latitude: 59, longitude: -1 },
    { incId: 1, latitude: 1, longitude: 1 },
    { incId: 2, latitude: 52, longitude: '' },
  ]
  const { rows, counties: marked } = countByCounty(counties, incidents)
  // Both spellings share one row: the later county replaces the name and the incidents but keeps
  // the earlier position, so 5 and 1 are missing. Fife has no incidents and gets no row.
  expect(rows).toEqual([
    { name: 'NorthYorkshire', incidents: 1, incidentList: [3] },
    { name: 'Kent', incidents: 2, incidentList: [9, 7] },
  ])
  // The markers keep both spellings apart, each at the middle of its county's first outline.
  expect(marked.map(({ name, center }) => [name, center])).toEqual([
    ['North Yorkshire', at(55, -1)],
    ['Kent', at(52, 1)],
    ['NorthYorkshire', at(59, -1)],
  ])
})

describe('drawings', () => {
  // One degree along the equator is about 111,195 metres, hence the circle's radius, which may be
  // off by less than half a metre.
  test.each([
    ['marker', [at(1, 2)], { overlayType: 'marker', latitude: 1, longitude: 2, drawInfo: null }],
    [
      'circle',
      [at(0, 0), at(0, 1)],
      {
        overlayType: 'circle',
        latitude: 0,
        longitude: 0,
        drawInfo: { lat: 0, lng: 0, center: at(0, 0), radius: expect.closeTo(111_195, 0) },
      },
    ],
    ['polygon', square(1, 1), { overlayType: 'polygon', latitude: 0, longitude: 0, drawInfo: square(1, 1) }],
  ] as const)('a %s becomes the place of a new note', (kind, points, place) => {
    // The sketches before the last point, with none up to all but one. Of these only the area's is
    // complete, as three of its four corners are enough.
    const steps = points.map((_, index) => new Sketch(kind, points.slice(0, index)))
    expect(steps.some(({ complete }) => complete)).toBe(kind === 'polygon')
    const sketch = new Sketch(kind, points)
    expect(sketch.complete).toBe(true)
    expect(newPlace(sketch.drawing)).toEqual(place)
  })

  test.each<[CommentPointer, unknown]>([
    [{ overlayType: 'marker', latitude: '51.1', longitude: '-0.2' }, at(51.1, -0.2)],
    [
      { overlayType: 'circle', circleInfo: { center: { lat: '51', lng: '1' }, radius: '250.5' } },
      { kind: 'circle', center: at(51, 1), radius: 250.5 },
    ],
    [
      { overlayType: 'polygon', polygonPaths: [{ lat: '1', lng: '2' }] },
      { kind: 'polygon', points: [at(1, 2)] },
    ],
    [{ overlayType: 'polyline' }, undefined],
    // Somebody's broken note takes no other off the map.
    [{ overlayType: 'polygon', polygonPaths: [null] } as unknown as CommentPointer, undefined],
    [{ overlayType: 'polygon', polygonPaths: 7 } as unknown as CommentPointer, undefined],
    [{ overlayType: 'circle', circleInfo: { center: null } } as unknown as CommentPointer, undefined],
    [{ note_id: 4 }, undefined],
  ])('the note %j stands at %j', (note, place) => {
    // `toMatchObject` needs an object to compare with, so notes without a place are checked
    // separately.
    if (place) expect(placeOf(note)).toMatchObject(place)
    else expect(placeOf(note)).toBeUndefined()
  })
})
