import { readFileSync } from 'node:fs'
import { createRequire } from 'node:module'
import { dirname, join } from 'node:path'

const folder = dirname(createRequire(import.meta.url).resolve('@fontsource-variable/inter/index.css'))

interface Alphabet {
  name: string
  ranges: [from: number, to: number][]
}

/** The typeface comes in one file for each alphabet; its style sheet says which letters each has. */
const alphabets: Alphabet[] = [
  ...readFileSync(join(folder, 'index.css'), 'utf8').matchAll(
    /inter-([\w-]+)-wght-normal[^}]*unicode-range: ([^;]+)/g,
  ),
].map(([, name, ranges]) => ({
  name,
  ranges: ranges.split(',').map((range) => {
    const [from, to = from] = range
      .replace('U+', '')
      .split('-')
      .map((code) => parseInt(code, 16))
    return [from, to]
  }),
}))

const LATIN = 'latin'

function alphabetOf(letter: string): string {
  const code = letter.codePointAt(0)!
  const found = alphabets.filter(({ ranges }) => ranges.some(([from, to]) => from <= code && code <= to))
  // Blanks are in all of them.
  return (found.find(({ name }) => name === LATIN) ?? found[0])?.name ?? LATIN
}

/** A part of a text whose letters all come from one font. */
interface Run {
  text: string
  font: string
}

const fontName = (alphabet: string, bold: boolean) => (bold ? `${alphabet} bold` : alphabet)

export function runsOf(text: string, bold: boolean): Run[] {
  const runs: Run[] = []
  for (const letter of text.normalize('NFC')) {
    const font = fontName(alphabetOf(letter), bold)
    const last = runs.at(-1)
    if (last?.font === font) last.text += letter
    else runs.push({ text: letter, font })
  }
  return runs
}

/** Makes the fonts known to a document, which embeds only the letters that it uses. */
export function registerFonts(document: PDFKit.PDFDocument): void {
  const file = (alphabet: string, axes: string) =>
    join(folder, 'files', `inter-${alphabet}-${axes}-normal.woff2`)
  for (const { name } of alphabets) {
    document.registerFont(fontName(name, false), file(name, 'wght'), 'Regular')
    // Two weights of one file would be taken for the same font.
    document.registerFont(fontName(name, true), file(name, 'standard'), 'Bold')
  }
}
