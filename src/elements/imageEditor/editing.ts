import { shallowReactive } from 'vue'
import { unfiltered, type Filter } from './filter'
import {
  flipped,
  matrixOf,
  pictureBox,
  pulled,
  shownBox,
  sizeIn,
  turned,
  type Box,
  type Grip,
  type Matrix,
  type Point,
  type Size,
  type View,
} from './geometry'

export interface Line {
  points: readonly Point[]
  colour: string
  width: number
}

/** Stands upright however the picture is turned. */
export interface Text {
  text: string
  /** Its middle. */
  at: Point
  colour: string
  size: number
}

type Mark = Line | Text
export const isText = (mark: Mark | undefined): mark is Text => !!mark && 'text' in mark

/** All that is done to a picture. Places and lengths are those of the whole, unturned picture. */
export interface Edits {
  view: View
  crop?: Box
  filter: Filter
  marks: readonly Mark[]
}

export const untouched: Edits = { view: { mirrored: false, quarters: 0 }, filter: unfiltered, marks: [] }

export type Tool = 'crop' | 'flip' | 'rotate' | 'draw' | 'text' | 'filter'

/** How thick a pen and how high a text is, as a part of what is seen. */
const thickness = { fine: 0.005, medium: 0.01, thick: 0.02 }
const height = { fine: 0.04, medium: 0.07, thick: 0.12 }
export type Strength = keyof typeof thickness

/** The smallest piece that can be cut out, as a part of the picture. */
const LEAST = 0.05

/** A picture while it is edited. Every step can be taken back. */
export class Editing {
  /** What is seen, steps that aren't finished included. */
  edits = untouched
  tool: Tool = 'crop'
  colour: string
  strength: Strength = 'medium'
  /** Place of the chosen text among the marks. */
  chosen?: number
  private settled = untouched
  private past: readonly Edits[] = []
  private future: readonly Edits[] = []

  constructor(
    readonly size: Size,
    colour: string,
  ) {
    this.colour = colour
    return shallowReactive(this)
  }

  get matrix(): Matrix {
    return matrixOf(this.edits.view, this.size)
  }

  /** The whole picture as it is turned. */
  get whole(): Box {
    return { x: 0, y: 0, ...sizeIn(this.edits.view, this.size) }
  }

  /** What was cut out of it. */
  get cut(): Box {
    return this.edits.crop ? shownBox(this.matrix, this.edits.crop) : this.whole
  }

  /** What the editor shows: for cutting, also what is cut off. */
  get frame(): Box {
    return this.tool === 'crop' ? this.whole : this.cut
  }

  get changed(): boolean {
    return this.edits !== untouched
  }
  get canUndo(): boolean {
    return this.edits !== this.settled || this.past.length > 0
  }
  get canRedo(): boolean {
    return this.future.length > 0
  }

  /** Shows a step that goes on, such as a drag. */
  show(change: Partial<Edits>): void {
    this.edits = { ...this.edits, ...change }
  }

  /** Ends a step, which can then be taken back as one. */
  settle(): void {
    if (this.edits === this.settled) return
    this.past = [...this.past, this.settled]
    this.future = []
    this.settled = this.edits
  }

  undo(): void {
    this.settle()
    if (!this.past.length) return
    this.future = [...this.future, this.settled]
    this.go(this.past.at(-1)!)
    this.past = this.past.slice(0, -1)
  }

  redo(): void {
    if (!this.canRedo) return
    this.past = [...this.past, this.settled]
    this.go(this.future.at(-1)!)
    this.future = this.future.slice(0, -1)
  }

  private go(to: Edits): void {
    this.edits = this.settled = to
    this.chosen = undefined
  }

  use(tool: Tool): void {
    this.settle()
    this.chosen = undefined
    this.tool = tool
  }

  rotate(quarters: number): void {
    this.show({ view: turned(this.edits.view, quarters) })
    this.settle()
  }

  flip(upsideDown: boolean): void {
    this.show({ view: flipped(this.edits.view, upsideDown) })
    this.settle()
  }

  /** Moves an edge, a corner or the whole of what is cut out, from where it was at the beginning. */
  pull(from: Box, grip: Grip, by: Point): void {
    const least = Math.min(this.size.width, this.size.height) * LEAST
    this.show({ crop: pictureBox(this.matrix, pulled(from, grip, by, this.whole, least)) })
  }

  uncut(): void {
    this.show({ crop: undefined })
    this.settle()
  }

  /** Begins a line, which then grows with `draw`. */
  touch(at: Point): void {
    const width = this.length(thickness)
    this.show({ marks: [...this.edits.marks, { points: [at], colour: this.colour, width }] })
  }

  draw(to: Point): void {
    const line = this.edits.marks.at(-1) as Line
    this.replace(this.edits.marks.length - 1, { ...line, points: [...line.points, to] })
  }

  get text(): Text | undefined {
    const mark = this.edits.marks[this.chosen ?? -1]
    return isText(mark) ? mark : undefined
  }

  /** Changes the chosen text; without one a new text begins in the middle. */
  write(text: string, middle: Point): void {
    if (this.text) {
      this.replace(this.chosen!, { ...this.text, text })
    } else {
      this.settle()
      this.chosen = this.edits.marks.length
      const mark = { text, at: middle, colour: this.colour, size: this.length(height) }
      this.show({ marks: [...this.edits.marks, mark] })
    }
  }

  moveText(at: Point): void {
    if (this.text) this.replace(this.chosen!, { ...this.text, at })
  }

  removeText(): void {
    this.show({ marks: this.edits.marks.filter((_, place) => place !== this.chosen) })
    this.chosen = undefined
    this.settle()
  }

  /** Chooses the look of the next line or text, and of the chosen text. */
  style(change: { colour?: string; strength?: Strength }): void {
    Object.assign(this, change)
    if (!this.text) return
    this.replace(this.chosen!, { ...this.text, colour: this.colour, size: this.length(height) })
    this.settle()
  }

  private length(parts: Record<Strength, number>): number {
    return Math.max(this.cut.width, this.cut.height) * parts[this.strength]
  }

  private replace(place: number, mark: Mark): void {
    this.show({ marks: this.edits.marks.map((old, index) => (index === place ? mark : old)) })
  }
}
