import PDFDocument from 'pdfkit'
import { registerFonts, runsOf } from './fonts'

/** How much room a row of pictures takes. */
export const PICTURES = 216

const PAGE = { width: 595.28, height: 841.89 }
const MARGIN = 46
const BOTTOM = PAGE.height - 62
const WIDTH = PAGE.width - 2 * MARGIN
const SIZE = 10.5
const LINE = 1.4
/** Longer texts take the whole width. */
const SHORT = 120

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
  /** Where the file lies, or what is in it. */
  source: string | Buffer
  caption: string
}

/** What the types of documents leave out. */
interface Images {
  openImage(source: string | Buffer): { obj: { end(): void } | null }
}

/** An A4 document that is written from top to bottom, in any European language; what doesn't fit goes onto the next page. */
export class Paper {
  private readonly document
  private readonly written: Promise<Buffer>
  private y = MARGIN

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

  /** A heading never stands alone at the end of a page: so much comes at least below it. */
  heading(text: string, followed = 40): void {
    this.room(followed + 32)
    this.y += 12
    this.print(text, { bold: true, size: 13 })
    this.y += 5
  }

  /** Whom or what the facts below are about. */
  name(text: string): void {
    this.room(60)
    this.print(text, { bold: true })
    this.y += 2
  }

  paragraph(text: string, style?: Placed): void {
    this.print(text, style)
    this.y += 6
  }

  /** What is known, label above value, in three columns. What has no value is left out. */
  facts(facts: Fact[]): void {
    const gap = 14
    const column = (WIDTH - 2 * gap) / 3
    const told = facts
      .filter(({ value }) => value)
      .map((fact) => ({ ...fact, full: fact.full || fact.value!.length > SHORT }))
    while (told.length) {
      const wide = told[0].full
      const upTo = told.findIndex(({ full }) => full)
      const row = told.splice(0, wide ? 1 : Math.min(3, upTo < 0 ? 3 : upTo))
      const width = wide ? WIDTH : column
      const cells = row.map(({ label, value }) => ({
        label,
        lines: this.wrap(value!, width, {}),
      }))
      // A long text may go over several pages; short ones stay together.
      this.room(Math.min(14 + Math.max(...cells.map(({ lines }) => lines.length)) * SIZE * LINE, 120))
      const top = this.y
      let lowest = top
      cells.forEach(({ label, lines }, index) => {
        this.y = top
        const x = MARGIN + index * (column + gap)
        this.print(label, { size: 8.5, colour: colours.soft, x, width })
        for (const line of lines) this.line(line, x, {})
        lowest = Math.max(lowest, this.y)
      })
      this.y = lowest + 8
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
    this.room(60)
    head()
    for (const row of rows) {
      const lines = cells(
        columns.map(({ value }) => value(row)),
        usual,
      )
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
      if (place === 0) this.room(height + 24)
      const x = MARGIN + place * (width + gap)
      try {
        this.place(source, x, { fit: [width, height], valign: 'bottom' })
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
  drawing(source: Buffer): void {
    this.room(80)
    try {
      this.place(source, MARGIN, { fit: [200, 70] })
      this.y += 76
    } catch {
      this.print('The signature is kept with the report.', { colour: colours.soft })
    }
  }

  /** Draws a picture where the text has arrived, or throws. */
  private place(source: string | Buffer, x: number, options: PDFKit.Mixins.ImageOption): void {
    const image = (this.document as unknown as Images).openImage(source)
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

  /** Goes on at the next page unless so much still fits onto this one. */
  private room(height: number): boolean {
    if (this.y + height <= BOTTOM) return false
    this.document.addPage()
    this.y = MARGIN
    return true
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
    let x = left
    for (const run of runsOf(text, bold)) {
      this.document.font(run.font).fontSize(size).fillColor(colour)
      this.document.text(run.text, x, y, { lineBreak: false })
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
    for (const letter of word) {
      if (this.widthOf(parts.at(-1)! + letter, style) > width) parts.push('')
      parts[parts.length - 1] += letter
    }
    return parts
  }
}
