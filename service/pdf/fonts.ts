import { readFileSync } from 'node:fs'
import { createRequire } from 'node:module'
import { dirname, join } from 'node:path'
import bidiFactory from 'bidi-js'
import { create, type Font } from 'fontkit'

const require = createRequire(import.meta.url)
const INTER = 'inter'
/** The typeface of everything, and those that have the letters that it lacks. */
const typefaces = [
  INTER,
  ...[
    ...['hebrew', 'arabic', 'syriac', 'thaana', 'armenian', 'georgian', 'ethiopic'],
    ...['devanagari', 'bengali', 'gurmukhi', 'gujarati', 'oriya', 'tamil', 'telugu', 'kannada', 'malayalam'],
    ...['sinhala', 'thai', 'lao', 'myanmar', 'khmer'],
  ].map((letters) => `noto-sans-${letters}`),
  'noto-serif-tibetan',
  'noto-sans',
  // Chinese signs are written in the way of the mainland where it has them.
  ...['sc', 'hk', 'jp', 'kr', 'symbols'].map((letters) => `noto-sans-${letters}`),
  'noto-emoji',
]

interface Alphabet {
  name: string
  /** Where its files lie. */
  folder: string
  /** The letters that it may have; only its font says which. */
  ranges: [from: number, to: number][]
  font?: Font
}

/** A typeface comes in one file for each alphabet; its style sheet says which letters to look for in each. */
const alphabets: Alphabet[] = typefaces.flatMap((typeface) => {
  const folder = dirname(require.resolve(`@fontsource-variable/${typeface}/index.css`))
  const all = readFileSync(join(folder, 'index.css'), 'utf8').matchAll(
    /files\/([\w-]+)-wght-normal\.woff2[^}]*unicode-range: ([^;]+)/g,
  )
  return [...all].map(([, name, ranges]) => ({
    name,
    folder: join(folder, 'files'),
    ranges: ranges.split(',').map((range): [number, number] => {
      const [from, to = from] = range
        .replace('U+', '')
        .split('-')
        .map((code) => parseInt(code, 16))
      return [from, to]
    }),
  }))
})
// Blanks are in all of them.
const latin = alphabets.find(({ name }) => name === `${INTER}-latin`)!
alphabets.unshift(latin)

const fileOf = ({ name, folder }: Alphabet) => join(folder, `${name}-wght-normal.woff2`)

function has(alphabet: Alphabet, sign: string): boolean {
  const code = sign.codePointAt(0)!
  if (!alphabet.ranges.some(([from, to]) => from <= code && code <= to)) return false
  alphabet.font ??= create(readFileSync(fileOf(alphabet))) as Font
  return alphabet.font.hasGlyphForCodePoint(code)
}

/** Joiners and the like, which only say how the letters beside them look. */
const unseen = /[\p{Cc}\p{Cf}\p{Variation_Selector}\u034f]/u
/** Stands where no font has a letter. */
export const GAP = '□'

/** A letter or a part of it, with the font to write it in. */
interface Written {
  alphabet: string
  text: string
  /** It is only a gap. */
  lacks?: boolean
}
const known = new Map<string, Written[]>()

/** A letter with its accents, or an emoji with its parts, from one font where that has them all. */
function written(letter: string): Written[] {
  let parts = known.get(letter)
  if (!parts) {
    const signs = [...letter].filter((sign) => !unseen.test(sign))
    const whole = signs.length && alphabets.find((alphabet) => signs.every((sign) => has(alphabet, sign)))
    parts = whole
      ? [{ alphabet: whole.name, text: letter }]
      : signs.flatMap((sign) => (signs.length > 1 ? written(sign) : missing(sign)))
    known.set(letter, parts)
  }
  return parts
}

const missing = (sign: string): Written[] =>
  /\p{Z}/u.test(sign) ? written(' ') : written(GAP).map((part) => ({ ...part, lacks: true }))

const segmenter = new Intl.Segmenter('en', { granularity: 'grapheme' })
/** What people take for single letters. Latin ones are that without being looked at. */
export const lettersOf = (text: string) =>
  /^[\0-\u02ff]*$/.test(text) ? [...text] : Array.from(segmenter.segment(text), ({ segment }) => segment)

/** The letters of a text that no font has. */
export const lettersWithoutFont = (text: string) =>
  lettersOf(text.normalize('NFC')).filter((letter) => written(letter).some(({ lacks }) => lacks))

/** A part of a text whose letters all come from one font. */
interface Run {
  text: string
  font: string
  /** The font has no bold letters; their outlines are drawn too. */
  isOutlined?: boolean
}

const bidi = bidiFactory()
const rightToLeft = /[\u0590-\u08ff\ufb1d-\ufdff\ufe70-\ufefc]/
const LEFT_TO_RIGHT = '\u200e'

/** The parts of a line in the order in which they stand on paper, from left to right. */
export function runsOf(line: string, bold: boolean): Run[] {
  let text = line.normalize('NFC')
  let levels: Uint8Array | undefined
  if (rightToLeft.test(text)) {
    // What stands beside a name keeps its place.
    text = text.replaceAll(' · ', `${LEFT_TO_RIGHT} · ${LEFT_TO_RIGHT}`)
    levels = bidi.getEmbeddingLevels(text).levels
  }
  const runs: { text: string; alphabet: string; level: number }[] = []
  let place = 0
  for (const letter of lettersOf(text)) {
    const level = levels?.[place] ?? 0
    place += letter.length
    for (const { alphabet, text } of written(letter)) {
      const last = runs.at(-1)
      if (last?.alphabet === alphabet && last.level === level) last.text += text
      else runs.push({ text, alphabet, level })
    }
  }
  return inPlace(runs).map(({ text, alphabet, level }) => {
    const isInter = alphabet.startsWith(INTER)
    const isBackwards = level % 2 > 0
    return {
      // Fonts turn such letters themselves, also their digits, which are read like any others; and no signs between them.
      text: isBackwards === rightToLeft.test(text) ? text : turned(text, isBackwards),
      font: bold && isInter ? `${alphabet} bold` : alphabet,
      ...(bold && !isInter && { isOutlined: true }),
    }
  })
}

const turned = (text: string, isMirrored: boolean) =>
  lettersOf(text)
    .reverse()
    .map((letter) => (isMirrored && bidi.getMirroredCharacter(letter)) || letter)
    .join('')

/** Whatever is read from right to left is turned, the innermost first. */
function inPlace<Part extends { level: number }>(parts: Part[]): Part[] {
  const placed = [...parts]
  for (let level = Math.max(0, ...parts.map((part) => part.level)); level > 0; level--) {
    for (let from = 0; from < placed.length; from++) {
      let to = from
      while (to < placed.length && placed[to].level >= level) to++
      if (to > from + 1) placed.splice(from, to - from, ...placed.slice(from, to).reverse())
      from = Math.max(from, to)
    }
  }
  return placed
}

/** Makes the fonts known to a document, which reads and embeds only what it uses. */
export function registerFonts(document: PDFKit.PDFDocument): void {
  for (const alphabet of alphabets) {
    const { name, folder } = alphabet
    document.registerFont(name, fileOf(alphabet), 'Regular')
    // Two weights of one file would be taken for the same font.
    if (name.startsWith(INTER)) {
      document.registerFont(`${name} bold`, join(folder, `${name}-standard-normal.woff2`), 'Bold')
    }
  }
}
