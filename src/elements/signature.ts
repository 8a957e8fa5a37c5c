interface Point {
  x: number
  y: number
}

/** In pixels; what stays within them is a dot. */
const SMALL = 10

const length = (points: Point[]) =>
  points
    .slice(1)
    .reduce((sum, { x, y }, index) => sum + Math.hypot(x - points[index].x, y - points[index].y), 0)

/** How far apart the ends of a stroke's box are. */
function reach(points: Point[]): number {
  const span = (values: number[]) => Math.max(...values) - Math.min(...values)
  return Math.hypot(span(points.map(({ x }) => x)), span(points.map(({ y }) => y)))
}

/** Whether strokes are more than dots. */
export const isDrawn = (strokes: Point[][]) => strokes.some((points) => reach(points) > SMALL)

const bends = (points: Point[]) => length(points) > 1.15 * reach(points)

const directionOf = (points: Point[]) =>
  Math.atan2(points.at(-1)!.y - points[0].y, points.at(-1)!.x - points[0].x)

/**
 * Whether strokes are somebody's signature, be it only initials. A dot is none, nor are the lines that a scrolling thumb
 * leaves: each nearly straight, and side by side.
 */
export function isSignature(strokes: Point[][]): boolean {
  const lines = strokes.filter((points) => reach(points) > SMALL)
  if (lines.some(bends)) return true
  const [first, ...others] = lines.map(directionOf)
  return others.some((direction) => Math.abs(Math.sin(direction - first)) > 0.5)
}
