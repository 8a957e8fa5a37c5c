/** What a drawing's elements may say of their look. */
interface Look {
  fill?: string
  stroke?: string
  'stroke-width'?: string
  opacity?: string
}

type Attributes = Look & Record<string, string | undefined>

const attributesOf = (text: string): Attributes =>
  Object.fromEntries([...text.matchAll(/([\w-]+)="([^"]*)"/g)].map(([, name, value]) => [name, value]))

/** A colour such as "#fff", "#0003" or "#ffffffb0" with its density. */
function colourOf(text: string, opacity = '1'): [colour: string, density: number] {
  const letters = text.slice(1)
  const full = letters.length < 6 ? letters.replace(/./g, '$&$&') : letters
  return [`#${full.slice(0, 6)}`, (parseInt(full.slice(6) || 'ff', 16) / 255) * Number(opacity)]
}

/**
 * Draws an SVG into a box, which PDFs can't take as a picture: rectangles, circles, ellipses, paths and words in plain
 * colours, as the pictures have it that this service draws itself.
 */
export function drawVector(
  document: PDFKit.PDFDocument,
  svg: string,
  [x, y, width, height]: readonly number[],
): void {
  const { viewBox } = attributesOf(svg.slice(0, svg.indexOf('>')))
  const [left, top, across, down] = viewBox!.split(' ').map(Number)
  const scale = Math.min(width / across, height / down)
  document.save()
  document.translate(x, y + height - down * scale).scale(scale)
  document.translate(-left, -top).rect(left, top, across, down).clip()
  for (const [, name, attributes, words] of svg.matchAll(
    /<(rect|circle|ellipse|path|text) ([^>]*)>([^<]*)/g,
  )) {
    const look = attributesOf(attributes)
    const at = (...names: string[]) =>
      names.map((one) => Number(look[one] ?? 0)) as [number, number, number, number]
    const { fill = '#000', stroke, opacity } = look
    if (fill !== 'none') document.fillColor(...colourOf(fill, opacity))
    if (stroke)
      document
        .lineWidth(Number(look['stroke-width']))
        .lineCap('round')
        .strokeColor(...colourOf(stroke, opacity))
    if (name === 'text') {
      const [left, base, size] = at('x', 'y', 'font-size')
      document
        .font('Courier')
        .fontSize(size)
        .text(words, left, base, { lineBreak: false, baseline: 'alphabetic' })
      continue
    }
    if (name === 'rect') document.roundedRect(...at('x', 'y', 'width', 'height'), Number(look.rx ?? 0))
    else if (name === 'path') document.path(look.d!)
    else {
      const [middle, centre, radius, high] = at('cx', 'cy', name === 'circle' ? 'r' : 'rx', 'ry')
      document.ellipse(middle, centre, radius, high || radius)
    }
    if (fill === 'none') document.stroke()
    else if (stroke) document.fillAndStroke()
    else document.fill()
  }
  document.restore()
  document.fillOpacity(1).strokeOpacity(1)
}
