/** How the colours of a picture are changed. */
export interface Filter {
  tint: keyof typeof tints
  /** From -100 to 100, as the contrast. */
  brightness: number
  contrast: number
}

type Row = [red: number, green: number, blue: number, more: number]

/** For each colour, how much of every colour makes it. */
const tints = {
  none: undefined,
  grey: Array<Row>(3).fill([0.299, 0.587, 0.114, 0]),
  sepia: [
    [0.393, 0.769, 0.189, 0],
    [0.349, 0.686, 0.168, 0],
    [0.272, 0.534, 0.131, 0],
  ] as Row[],
  negative: [
    [-1, 0, 0, 255],
    [0, -1, 0, 255],
    [0, 0, -1, 255],
  ] as Row[],
}

export const tintNames: Record<Filter['tint'], string> = {
  none: 'None',
  grey: 'Black and white',
  sepia: 'Sepia',
  negative: 'Negative',
}

export const unfiltered: Filter = { tint: 'none', brightness: 0, contrast: 0 }

/** Changes the colours of pixels in place; they come as red, green, blue and how opaque they are. */
export function filterPixels(pixels: Uint8ClampedArray, { tint, brightness, contrast }: Filter): void {
  const strength = contrast < 0 ? 1 + contrast / 100 : 1 + contrast / 50
  const levels = Uint8ClampedArray.from(
    { length: 256 },
    (_, level) => (level - 128) * strength + 128 + brightness * 1.28,
  )
  const rows = tints[tint]
  for (let at = 0; at < pixels.length; at += 4) {
    const red = levels[pixels[at]]
    const green = levels[pixels[at + 1]]
    const blue = levels[pixels[at + 2]]
    if (rows) {
      for (let colour = 0; colour < 3; colour++) {
        const [fromRed, fromGreen, fromBlue, more] = rows[colour]
        pixels[at + colour] = fromRed * red + fromGreen * green + fromBlue * blue + more
      }
    } else {
      pixels[at] = red
      pixels[at + 1] = green
      pixels[at + 2] = blue
    }
  }
}
