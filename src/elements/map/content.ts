import { squareAround, type Point } from '@/core/geometry'

/** Colours of markers and shapes, all of the theme. */
type MapColour = 'slate' | 'red' | 'blue' | 'orange' | 'green'

/** A place on a map. `item` is what it stands for: its window and events get it. */
export interface MapMarker<Item = unknown> extends Point {
  /** Its name, for the pointer and for those who listen. */
  title?: string
  colour?: MapColour
  /** A symbol of the icon set in its middle. */
  symbol?: string
  /** A short text, such as a number, in place of the symbol. Such a marker never joins others. */
  label?: string
  draggable?: boolean
  item?: Item
  /** What choosing it does, in place of opening a window. */
  choose?: () => void
}

/** A shape as somebody draws it; distances are metres. */
export type Drawing =
  | ({ kind: 'marker' } & Point)
  | { kind: 'circle'; center: Point; radius: number }
  | { kind: 'polygon'; points: Point[] }
  | { kind: 'rectangle'; points: [Point, Point] }

export type DrawingKind = Drawing['kind']

interface ShapeLook<Item> {
  /** Its name; without one it can't be chosen by key. */
  title?: string
  colour?: MapColour
  /** Colours of their own, where a configuration names them. */
  fill?: string
  stroke?: string
  /** How dense its inside is, from 0 to 1. */
  density?: number
  item?: Item
}

export type MapShape<Item = unknown> = ShapeLook<Item> &
  (
    | Exclude<Drawing, { kind: 'marker' | 'polygon' }>
    /** Several outlines where it has islands. */
    | { kind: 'polygon'; points: Point[] | Point[][] }
    | { kind: 'line'; points: Point[] }
  )

/** The places that must be in view for a shape to be seen whole. */
export function extentOf(shape: MapShape): Point[] {
  return shape.kind === 'circle' ? squareAround(shape.center, shape.radius) : shape.points.flat()
}
