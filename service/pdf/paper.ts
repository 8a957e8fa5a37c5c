import { readFileSync } from 'node:fs'
import PDFDocument from 'pdfkit'
import { withoutPosition } from '../photoPosition'
import { lettersOf, lettersWithoutFont, registerFonts, runsOf } from './fonts'
import { drawVector } from './vector'

const PAGE = { width: 595.28, height: 841.89 }
const MARGIN = 46
const BOTTOM = PAGE.height - 62
const WIDTH = PAGE.width - 2 * MARGIN
const SIZE = 10.5
const LINE = 1.4
/** How far below the top of a line its letters stand. */
const ASCENT = 0.97
/** Longer texts take the whole width. */
const SHORT = 120
const FEW_LINES = 8
/** A row of a table with more lines goes on in another. */
const MOST_LINES = 40

const colours = { text: '#14202b', soft: '#5b6b79', line: '#c3ccd4', pale: '#eef2f5', accent: '#f7761b' }

interface Style {
  size?: number
  bold?: boolean
  colour?: string
}

interface Placed extends Style {
  x?: number
  width?: number
}

export interface Fact {
  label: string
  value?: string
  /** Takes the whole line. */
  full?: boolean
}

export interface Column<Row> {
  label: string
  /** Its share of the width. */
  share: number
  value: (row: Row) => string | undefined
  number?: boolean
}

export interface Picture {
  /** Where the file lies, what is in it, or an SVG of this service's own. */
  source: string | Buffer | { svg: string }
  caption: string
}

/** What the types of documents leave out. */
interface Image {
  obj: { end(): void } | null
}
interface Images {
  openImage(source: Buffer): Image
}

/** An A4 document that is written from top to bottom, whatever the letters; what doesn't fit goes onto the next page. */
export class Paper {
  private readonly document
  private readonly written: Promise<Buffer>
  private y = MARGIN
  /** Headings that wait for what they stand above, so that none is the last on its page. */
  private announced: { text: string; style: Style & { size: number }; above: number; below: number }[] = []
  /** Letters that no font has; a box stands in the place of each. */
  readonly unprinted: Set<string>

  constructor(
    title: string,
    author: string,
    /** Stands at the foot of every page. */
    private readonly foot: string,
  ) {
    const document = new PDFDocument({
      size: 'A4',
      margin: 0,
      bufferPages: true,
      lang: 'en-GB',
      displayTitle: true,
      info: { Title: title, Author: author },
    })
    registerFonts(document)
    this.unprinted = new Set(lettersWithoutFont(foot))
    this.document = document
    this.written = new Promise((resolve, reject) => {
      const parts: Buffer[] = []
      document.on('data', (part: Buffer) => parts.push(part))
      document.on('end', () => resolve(Buffer.concat(parts)))
      document.on('error', reject)
    })
  }

  /** The organisation above a line, and what the document is. */
  head(organisation: string, kind: string): void {
    this.print(organisation, { bold: true, size: 11 })
    const width = this.widthOf(kind, { size: 11 })
    this.y -= 11 * LINE
    this.print(kind, { size: 11, colour: colours.soft, x: PAGE.width - MARGIN - width, width: width + 1 })
    this.y += 6
    this.document.rect(MARGIN, this.y, WIDTH, 2).fill(colours.accent)
    this.y += 20
  }

  title(text: string, line: string): void {
    this.print(text, { bold: true, size: 20 })
    this.y += 2
    this.print(line, { size: 11, colour: colours.soft })
    this.y += 14
  }

  heading(text: string): void {
    this.announced.push({ text, style: { bold: true, size: 13 }, above: 12, below: 5 })
  }

  /** Whom or what the facts below are about. */
  name(text: string): void {
    this.announced.push({ text, style: { bold: true, size: SIZE }, above: 0, below: 2 })
  }

  paragraph(text: string, style?: Placed): void {
    this.print(text, style)
    this.y += 6
  }

  /** What is known, label above value, in three columns. What has no value is left out. */
  facts(facts: Fact[]): void {
    const gap = 14
    const column = (WIDTH - 2 * gap) / 3
    const cellsOf = ({ label, value = '' }: Fact, width: number) => ({
      label,
      lines: this.wrap(value, width, {}),
    })
    const isWide = (fact: Fact) =>
      fact.full ||
      fact.value!.length > SHORT ||
      cellsOf(fact, column).lines.length > FEW_LINES ||
      // An address is read, and copied, as a whole.
      fact.value!.split(/\s/).some((word) => this.widthOf(word, {}) > column)
    const told = facts.filter(({ value }) => value).map((fact) => ({ ...fact, full: isWide(fact) }))
    while (told.length) {
      const wide = told[0].full
      const upTo = told.findIndex(({ full }) => full)
      const row = told.splice(0, wide ? 1 : Math.min(3, upTo < 0 ? 3 : upTo))
      const width = wide ? WIDTH : column
      const cells = row.map((fact) => cellsOf(fact, width))
      const most = Math.max(...cells.map(({ lines }) => lines.length))
      // A long text may go over several pages; short ones stay together.
      this.room(14 + Math.min(most, FEW_LINES) * SIZE * LINE)
      const top = this.y
      const ends = cells.map(({ label, lines }, index) => {
        this.y = top
        const x = MARGIN + index * (column + gap)
        this.print(label, { size: 8.5, colour: colours.soft, x, width })
        for (const line of lines) this.line(line, x, {})
        return this.y
      })
      this.y = Math.max(...ends) + 8
    }
  }

  table<Row>(columns: Column<Row>[], rows: Row[]): void {
    const shares = columns.reduce((sum, { share }) => sum + share, 0)
    const padding = 5
    const places = columns.map((column, index) => {
      const before = columns.slice(0, index).reduce((sum, { share }) => sum + share, 0)
      return {
        column,
        x: MARGIN + (before / shares) * WIDTH + padding,
        width: (column.share / shares) * WIDTH - 2 * padding,
      }
    })
    const cells = (texts: (string | undefined)[], style: Style) =>
      places.map(({ width }, index) => this.wrap(texts[index] ?? '', width, style))
    const heightOf = (lines: string[][], size: number) =>
      Math.max(1, ...lines.map(({ length }) => length)) * size * LINE + 2 * padding
    const draw = (lines: string[][], style: Style & { size: number }, ground?: string) => {
      const height = heightOf(lines, style.size)
      const top = this.y
      if (ground) this.document.rect(MARGIN, top, WIDTH, height).fill(ground)
      places.forEach(({ column, x, width }, index) => {
        this.y = top + padding
        for (const line of lines[index]) {
          this.line(line, column.number ? x + width - this.widthOf(line, style) : x, style)
        }
      })
      this.y = top + height
      this.document
        .moveTo(MARGIN, this.y)
        .lineTo(MARGIN + WIDTH, this.y)
        .lineWidth(0.5)
        .stroke(colours.line)
    }
    const small = { size: 8.5, bold: true, colour: colours.soft }
    const heading = cells(
      columns.map(({ label }) => label),
      small,
    )
    const head = () => draw(heading, small, colours.pale)
    const usual = { size: 9.5 }
    const parts = rows.flatMap((row) => {
      const lines = cells(
        columns.map(({ value }) => value(row)),
        usual,
      )
      const most = Math.max(1, ...lines.map(({ length }) => length))
      return Array.from({ length: Math.ceil(most / MOST_LINES) }, (_, part) =>
        lines.map((cell) => cell.slice(part * MOST_LINES, (part + 1) * MOST_LINES)),
      )
    })
    if (!parts.length) return
    this.room(heightOf(heading, small.size) + heightOf(parts[0], usual.size))
    head()
    for (const lines of parts) {
      if (this.room(heightOf(lines, usual.size))) head()
      draw(lines, usual)
    }
    this.y += 8
  }

  /** Pictures in two columns, each with its caption. Answers the captions of those that can't be shown on paper. */
  pictures(pictures: Picture[]): string[] {
    const gap = 14
    const width = (WIDTH - gap) / 2
    const height = 190
    const unshown: string[] = []
    let place = 0
    for (const { source, caption } of pictures) {
      const x = MARGIN + place * (width + gap)
      try {
        const image = typeof source === 'object' && 'svg' in source ? undefined : this.open(source)
        if (place === 0) this.room(height + 24)
        if (image) this.place(image, x, { fit: [width, height], valign: 'bottom' })
        else drawVector(this.document, (source as { svg: string }).svg, [x, this.y, width, height])
      } catch {
        unshown.push(caption)
        continue
      }
      const top = this.y
      this.y += height + 3
      const [line] = this.wrap(caption, width, { size: 8.5 })
      this.line(line, x, { size: 8.5, colour: colours.soft })
      place = 1 - place
      this.y = place ? top : top + height + 26
    }
    if (place) this.y += height + 26
    return unshown
  }

  /** A drawing such as a signature, beneath what was written last. */
  drawing(source?: Buffer): void {
    this.room(80)
    try {
      if (!source) throw new TypeError('There is no drawing.')
      this.place(this.open(source), MARGIN, { fit: [200, 70] })
      this.y += 76
    } catch {
      this.print('The drawing is kept with the report.', { colour: colours.soft })
    }
  }

  /** The document takes a file as it is, with all that a photo says of itself. */
  private open(source: string | Buffer): Image {
    const content = typeof source === 'string' ? readFileSync(source) : source
    return (this.document as unknown as Images).openImage(withoutPosition(content))
  }

  /** Draws a picture where the text has arrived, or throws. */
  private place(image: Image, x: number, options: PDFKit.Mixins.ImageOption): void {
    try {
      this.document.image(image as unknown as Buffer, x, this.y, options)
    } catch (failure) {
      // The document waits for all that it began.
      image.obj?.end()
      throw failure
    }
  }

  /** Numbers the pages and resolves with the whole file. */
  finish(): Promise<Buffer> {
    this.room(0)
    const { start, count } = this.document.bufferedPageRange()
    for (let page = start; page < start + count; page++) {
      this.document.switchToPage(page)
      const style = { size: 8, colour: colours.soft }
      const number = `Page ${page + 1} of ${count}`
      const top = PAGE.height - 44
      this.document
        .moveTo(MARGIN, top)
        .lineTo(MARGIN + WIDTH, top)
        .lineWidth(0.5)
        .stroke(colours.line)
      const [foot] = this.wrap(this.foot, WIDTH - 70, style)
      this.put(foot, MARGIN, top + 8, style)
      this.put(number, PAGE.width - MARGIN - this.widthOf(number, style), top + 8, style)
    }
    this.document.end()
    return this.written
  }

  /** Goes on at the next page unless so much still fits onto this one, below the headings that belong to it. */
  private room(height: number): boolean {
    const headings = this.announced.map(({ text, ...heading }) => {
      const lines = this.wrap(text, WIDTH, heading.style)
      return {
        ...heading,
        lines,
        height: heading.above + lines.length * heading.style.size * LINE + heading.below,
      }
    })
    this.announced = []
    const needed = headings.reduce((sum, heading) => sum + heading.height, height)
    const isFull = this.y + needed > BOTTOM
    if (isFull) {
      this.document.addPage()
      this.y = MARGIN
    }
    for (const { lines, style, above, below } of headings) {
      this.y += above
      for (const line of lines) this.line(line, MARGIN, style)
      this.y += below
    }
    return isFull
  }

  private print(text: string, { x = MARGIN, width = WIDTH, ...style }: Placed = {}): void {
    for (const line of this.wrap(text, width, style)) this.line(line, x, style)
  }

  /** A line at the place where the text has arrived. */
  private line(text: string, x: number, style: Style): void {
    const height = (style.size ?? SIZE) * LINE
    this.room(height)
    this.put(text, x, this.y, style)
    this.y += height
  }

  private put(
    text: string,
    left: number,
    y: number,
    { size = SIZE, bold = false, colour = colours.text }: Style,
  ) {
    for (const letter of lettersWithoutFont(text)) this.unprinted.add(letter)
    let x = left
    for (const run of runsOf(text, bold)) {
      this.document.font(run.font).fontSize(size).fillColor(colour)
      if (run.isOutlined) this.document.lineWidth(size / 30).strokeColor(colour)
      this.document.text(run.text, x, y + size * ASCENT, {
        lineBreak: false,
        baseline: 'alphabetic',
        fill: true,
        stroke: run.isOutlined,
      })
      x += this.document.widthOfString(run.text)
    }
  }

  private widthOf(text: string, { size = SIZE, bold = false }: Style): number {
    return runsOf(text, bold).reduce(
      (sum, run) => sum + this.document.font(run.font).fontSize(size).widthOfString(run.text),
      0,
    )
  }

  private wrap(text: string, width: number, style: Style): string[] {
    const blank = this.widthOf(' ', style)
    return text
      .replace(/\r/g, '')
      .replace(/[\t\u00a0]/g, ' ')
      .split('\n')
      .flatMap((paragraph) => {
        const lines: string[] = []
        let line = ''
        let used = 0
        for (const word of paragraph.split(/ +/).flatMap((whole) => this.parts(whole, width, style))) {
          const needed = this.widthOf(word, style)
          if (line && used + blank + needed > width) {
            lines.push(line)
            line = ''
            used = 0
          }
          used += needed + (line ? blank : 0)
          line += (line ? ' ' : '') + word
        }
        return [...lines, line]
      })
  }

  /** A word as it is, or where it is wider than a line, in pieces. */
  private parts(word: string, width: number, style: Style): string[] {
    if (this.widthOf(word, style) <= width) return [word]
    const parts = ['']
    for (const letter of lettersOf(word)) {
      if (this.widthOf(parts.at(-1)! + letter, style) > width) parts.push('')
      parts[parts.length - 1] += letter
    }
    return parts
  }
}
