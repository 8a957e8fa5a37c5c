export interface Size {
  width: number
  height: number
}
export interface Point {
  x: number
  y: number
}
export type Box = Point & Size

/** How a picture is shown: mirrored from left to right or not, and then turned clockwise by quarters. */
export interface View {
  mirrored: boolean
  quarters: number
}

const quarter = (quarters: number) => ((quarters % 4) + 4) % 4

export const turned = ({ mirrored, quarters }: View, by: number): View => ({
  mirrored,
  quarters: quarter(quarters + by),
})

/** The view after a flip from left to right, or from top to bottom, of what is seen. */
export const flipped = ({ mirrored, quarters }: View, upsideDown: boolean): View => ({
  mirrored: !mirrored,
  quarters: quarter((upsideDown ? 2 : 0) - quarters),
})

export const sizeIn = ({ quarters }: View, { width, height }: Size): Size =>
  quarters % 2 ? { width: height, height: width } : { width, height }

/** What takes a place of the picture to where the view shows it, as a canvas wants it: a, b, c, d, e, f. */
export type Matrix = [number, number, number, number, number, number]

export function matrixOf({ mirrored, quarters }: View, { width, height }: Size): Matrix {
  const [a, b, c, d, e, f] = (
    [
      [1, 0, 0, 1, 0, 0],
      [0, 1, -1, 0, height, 0],
      [-1, 0, 0, -1, width, height],
      [0, -1, 1, 0, 0, width],
    ] satisfies Matrix[]
  )[quarters]
  return mirrored ? [-a, -b, c, d, a * width + e, b * width + f] : [a, b, c, d, e, f]
}

export function shownAt([a, b, c, d, e, f]: Matrix, { x, y }: Point): Point {
  return { x: a * x + c * y + e, y: b * x + d * y + f }
}

/** The place of the picture that the view shows here. */
export function pictureAt([a, b, c, d, e, f]: Matrix, { x, y }: Point): Point {
  // Nothing is stretched, so the way back is the same turn the other way round.
  return { x: a * (x - e) + b * (y - f), y: c * (x - e) + d * (y - f) }
}

function boxBetween(one: Point, other: Point): Box {
  return {
    x: Math.min(one.x, other.x),
    y: Math.min(one.y, other.y),
    width: Math.abs(one.x - other.x),
    height: Math.abs(one.y - other.y),
  }
}

const corner = ({ x, y, width, height }: Box): Point => ({ x: x + width, y: y + height })

export const shownBox = (matrix: Matrix, box: Box) =>
  boxBetween(shownAt(matrix, box), shownAt(matrix, corner(box)))
export const pictureBox = (matrix: Matrix, box: Box) =>
  boxBetween(pictureAt(matrix, box), pictureAt(matrix, corner(box)))

const between = (low: number, value: number, high: number) => Math.max(low, Math.min(value, high))

/** What of a box somebody holds: an edge or corner by -1 and 1, or the whole of it by twice 0. */
export type Grip = readonly [x: -1 | 0 | 1, y: -1 | 0 | 1]

/** The box after its grip was moved, never smaller than `least` and never out of the frame. */
export function pulled(box: Box, [across, down]: Grip, by: Point, frame: Size, least: number): Box {
  if (!across && !down) {
    return {
      ...box,
      x: between(0, box.x + by.x, frame.width - box.width),
      y: between(0, box.y + by.y, frame.height - box.height),
    }
  }
  const [left, right] = side(box.x, box.width, across, by.x, frame.width, least)
  const [top, bottom] = side(box.y, box.height, down, by.y, frame.height, least)
  return { x: left, y: top, width: right - left, height: bottom - top }
}

function side(start: number, length: number, held: number, by: number, limit: number, least: number) {
  const end = start + length
  if (held < 0) return [between(0, start + by, Math.max(0, end - least)), end] as const
  if (held > 0) return [start, between(Math.min(limit, start + least), end + by, limit)] as const
  return [start, end] as const
}
