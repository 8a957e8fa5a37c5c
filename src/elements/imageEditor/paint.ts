import { isText, type Edits, type Line, type Text } from './editing'
import { filterPixels, unfiltered, type Filter } from './filter'
import { matrixOf, shownAt, type Box, type Size } from './geometry'

/** A picture that is there to be drawn, as large as it really is or smaller. */
export type Drawable = HTMLImageElement | HTMLCanvasElement

/** Every browser can make a canvas of so many pixels; phones may refuse more. */
const SAFE = 16_777_216

function canvasOf({ width, height }: Size) {
  const canvas = Object.assign(document.createElement('canvas'), {
    width: Math.max(1, Math.round(width)),
    height: Math.max(1, Math.round(height)),
  })
  return { canvas, context: canvas.getContext('2d') }
}

/** A smaller copy that is quick to work with. */
export function reduced(picture: Drawable, size: Size, longest: number): Drawable {
  const scale = Math.min(1, longest / Math.max(size.width, size.height))
  const { canvas, context } = canvasOf({ width: size.width * scale, height: size.height * scale })
  context?.drawImage(picture, 0, 0, canvas.width, canvas.height)
  return canvas
}

export function filtered(picture: Drawable, size: Size, filter: Filter): Drawable {
  if (filter === unfiltered) return picture
  const { canvas, context } = canvasOf(size)
  if (!context) return canvas
  context.drawImage(picture, 0, 0, canvas.width, canvas.height)
  recolour(context, filter)
  return canvas
}

function recolour(context: CanvasRenderingContext2D, filter: Filter): void {
  if (filter === unfiltered) return
  const { width, height } = context.canvas
  const pixels = context.getImageData(0, 0, width, height)
  filterPixels(pixels.data, filter)
  context.putImageData(pixels, 0, 0)
}

export const fontOf = ({ size }: Pick<Text, 'size'>) =>
  `600 ${size}px "Inter Variable", system-ui, sans-serif`

/** Draws a piece of the edited picture, of which the colours are filtered already; without it only the marks. */
export function paint(
  context: CanvasRenderingContext2D,
  picture: Drawable | undefined,
  size: Size,
  { view, marks }: Edits,
  frame: Box,
  scale: number,
): void {
  const matrix = matrixOf(view, size)
  const whole = [scale, 0, 0, scale, -frame.x * scale, -frame.y * scale] as const
  context.setTransform(...whole)
  context.transform(...matrix)
  if (picture) context.drawImage(picture, 0, 0, size.width, size.height)
  for (const mark of marks) {
    context.setTransform(...whole)
    if (isText(mark)) {
      write(context, { ...mark, at: shownAt(matrix, mark.at) })
    } else {
      context.transform(...matrix)
      draw(context, mark)
    }
  }
}

function draw(context: CanvasRenderingContext2D, { points, colour, width }: Line): void {
  const [first, ...others] = points
  Object.assign(context, { strokeStyle: colour, lineWidth: width, lineCap: 'round', lineJoin: 'round' })
  context.beginPath()
  context.moveTo(first.x, first.y)
  // A single touch leaves a dot. Curves from middle to middle hide that a finger is only seen now and then.
  if (!others.length) context.lineTo(first.x, first.y)
  others.forEach((point, index) => {
    const next = others[index + 1] ?? point
    context.quadraticCurveTo(point.x, point.y, (point.x + next.x) / 2, (point.y + next.y) / 2)
  })
  context.stroke()
}

function write(context: CanvasRenderingContext2D, { text, at, colour, size }: Text): void {
  Object.assign(context, {
    font: fontOf({ size }),
    textAlign: 'center',
    textBaseline: 'middle',
    lineJoin: 'round',
  })
  // A dark or light edge keeps the text readable on every ground.
  Object.assign(context, {
    strokeStyle: isDark(colour) ? 'white' : 'black',
    lineWidth: size / 9,
    fillStyle: colour,
  })
  context.strokeText(text, at.x, at.y)
  context.fillText(text, at.x, at.y)
}

function isDark(colour: string): boolean {
  const [red, green, blue] = [1, 3, 5].map((at) => parseInt(colour.slice(at, at + 2), 16)) as [
    number,
    number,
    number,
  ]
  return red * 0.3 + green * 0.59 + blue * 0.11 < 110
}

/** The edited picture as a data address, in all the pixels that it has and this device can handle. */
export function exported(picture: Drawable, size: Size, edits: Edits, cut: Box, type: string): string {
  const make = (scale: number) => {
    const { canvas, context } = canvasOf({ width: cut.width * scale, height: cut.height * scale })
    if (!context) return ''
    // Filtered as cut, since the whole picture may be too large for a canvas, which then stays blank.
    paint(context, picture, size, { ...edits, marks: [] }, cut, scale)
    recolour(context, edits.filter)
    paint(context, undefined, size, edits, cut, scale)
    const address = canvas.toDataURL(type, 0.92)
    return address.startsWith('data:image/') ? address : ''
  }
  const most = Math.sqrt(SAFE / (cut.width * cut.height))
  const address = make(1) || (most < 1 && make(most))
  if (!address) throw new Error('This device has too little memory to change this picture.')
  return address
}
