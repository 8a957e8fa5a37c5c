import { readFileSync } from 'node:fs'
import { createRequire } from 'node:module'
import { dirname, join } from 'node:path'
import bidiFactory from 'bidi-js'

const require = createRequire(import.meta.url)
const INTER = 'inter'
/** The typeface of everything, and those that have the letters that it lacks. */
const typefaces = [
  INTER,
  ...['hebrew', 'arabic', 'devanagari', 'thai', 'kr', 'sc'].map((letters) => `noto-sans-${letters}`),
]
/** The Korean one has Chinese signs too, in the Korean way. */
const hangul = /\p{Script=Hangul}/u

interface Alphabet {
  name: string
  /** Where its files lie. */
  folder: string
  ranges: [from: number, to: number][]
}

/** A typeface comes in one file for each alphabet; its style sheet says which letters each has. */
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

const known = new Map<string, string>()
function alphabetOf(letter: string): string {
  let name = known.get(letter)
  if (!name) {
    const code = letter.codePointAt(0)!
    const has = ({ name, ranges }: Alphabet) =>
      ranges.some(([from, to]) => from <= code && code <= to) &&
      (!name.startsWith('noto-sans-kr') || hangul.test(letter))
    name = (alphabets.find(has) ?? latin).name
    known.set(letter, name)
  }
  return name
}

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
/** Accents and joiners belong to the letter before them. */
const dependent = /^[\p{M}\p{Cf}]$/u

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
  for (const letter of text) {
    const level = levels?.[place] ?? 0
    const last = runs.at(-1)
    place += letter.length
    if (letter === LEFT_TO_RIGHT) continue
    const alphabet = last && dependent.test(letter) ? last.alphabet : alphabetOf(letter)
    if (last?.alphabet === alphabet && last.level === level) last.text += letter
    else runs.push({ text: letter, alphabet, level })
  }
  return inPlace(runs).map(({ text, alphabet, level }) => {
    const isInter = alphabet.startsWith(INTER)
    return {
      // Fonts turn letters that are read from right to left themselves, but not the signs between them.
      text: isInter && level % 2 ? mirrored(text) : text,
      font: bold && isInter ? `${alphabet} bold` : alphabet,
      ...(bold && !isInter && { isOutlined: true }),
    }
  })
}

const mirrored = (text: string) =>
  [...text]
    .reverse()
    .map((sign) => bidi.getMirroredCharacter(sign) ?? sign)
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
  for (const { name, folder } of alphabets) {
    document.registerFont(name, join(folder, `${name}-wght-normal.woff2`), 'Regular')
    // Two weights of one file would be taken for the same font.
    if (name.startsWith(INTER)) {
      document.registerFont(`${name} bold`, join(folder, `${name}-standard-normal.woff2`), 'Bold')
    }
  }
}
