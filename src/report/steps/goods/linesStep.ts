import { randomKey, type Id } from '@/core/ids'
import type { Line as NamedLine } from '@/core/laidOver'
import { confirm } from '@/ui/dialogs'
import { isFilled, stockOf } from '../../rules/goods'
import { ReportStep, type Missing } from '../contract'

export interface ReportLine extends NamedLine {
  /** "add" while somebody is at it, then "save". */
  rowType?: 'add' | 'save'
  /** What its pieces are worth together. */
  subTotal?: Id
}

/** One thing that a line says; a text unless said otherwise. */
export interface LineField<Line> {
  member: keyof Line & string
  label: string
  as?: 'money' | 'count' | 'choice' | 'switch'
  options?: string[]
  /** What is shown where the line itself may say nothing yet. */
  shown?: Id
  least?: number
  most?: number
  /** On a phone it takes the whole line, as texts do. */
  wide?: boolean
  /** What is entered can be looked up. */
  search?: { label: string; busy: boolean; run: () => unknown }
}

/** What all lines come to. */
export interface Sum {
  label: string
  pieces: Id
  value: Id
}

/** Things with their number and value, one a line, the newest first. */
export abstract class LinesStep<Line extends ReportLine> extends ReportStep {
  get lines(): Line[] {
    return this.stored.length ? this.stored : this.offered
  }
  /** Those of the report. */
  protected abstract get stored(): Line[]
  /** Where goods have a usual value, a first line stands there to be filled in. */
  protected offered: Line[] = []
  /** What a new line says already. */
  protected abstract start(): Partial<Line>
  /** Puts the lines into the report, with all that is reckoned from them. */
  protected abstract put(lines: Line[]): void
  abstract fieldsOf(line: Line): LineField<Line>[]
  /** What a line must say, by its members. */
  abstract neededFor(line: Line): (keyof Line & string)[]
  abstract readonly sums: Sum[]
  /** A line as it stays once its writer goes on. */
  protected abstract finished(line: Line): Line
  /** What it is, and what else is known about it. */
  abstract wordsOf(line: Line): { title: string; about: unknown[] }
  abstract readonly addLabel: string

  /** Whether products follow the organisation's stock, and the value that a new line starts with. */
  protected get stock() {
    const { link, report } = this.form
    return {
      load: stockOf(link, report),
      defaultValue: link?.load_stock_default_value ?? '',
    }
  }

  override enter() {
    const isNew = !this.form.report.wasSubmitted && !this.stored.length
    this.offered = isNew && isFilled(this.stock.defaultValue) ? [this.newLine(this.start())] : []
  }

  private newLine(line: Partial<Line>): Line {
    const id = Math.max(0, ...this.lines.map((line) => Number(line.id) || 0)) + 1
    return { id, key: randomKey(), rowType: 'add', ...line } as Line
  }

  isOpen(line: Line): boolean {
    return line.rowType === 'add' || (!!this.checked && this.gapsIn(line).length > 0)
  }

  /** Lines that are complete make room for the next. One that says nothing yet is the next. */
  add(line?: Partial<Line>): void {
    const [newest] = this.lines
    if (!line && newest && !this.wordsOf(newest).title) return
    const others = this.kept.map((line) => (this.gapsIn(line).length ? line : this.finish(line)))
    this.mark(undefined)
    this.form.banner = []
    this.put([this.newLine(line ?? this.start()), ...others])
  }

  change(line: Line, entered: Partial<Line>): void {
    Object.assign(line, entered)
    this.form.banner = []
    this.put(this.lines)
  }

  /** Takes what somebody entered, with all that follows from it. */
  fill(line: Line, member: keyof Line & string, value: unknown): void {
    this.change(line, { [member]: value } as Partial<Line>)
  }

  gapsIn(line: Line): (keyof Line & string)[] {
    return this.isLeftOver(line) ? [] : this.lackedBy(line)
  }

  protected lackedBy(line: Line): (keyof Line & string)[] {
    return this.neededFor(line).filter((member) => !isFilled(line[member]))
  }

  /** Somebody wanted to add one more, and then had nothing to say about it. */
  private isLeftOver(line: Line): boolean {
    if (line.rowType !== 'add' || this.lines.length < 2) return false
    const { id, key, rowType, subTotal, ...said } = line
    const start = this.start() as Record<string, unknown>
    return Object.entries(said).every(([name, value]) => !isFilled(value) || value === start[name])
  }

  private get kept(): Line[] {
    return this.lines.filter((line) => !this.isLeftOver(line))
  }

  edit(line: Line): void {
    this.change(line, { rowType: 'add' } as Partial<Line>)
  }

  async remove(line: Line): Promise<void> {
    const { title } = this.wordsOf(line)
    if (title && !(await confirm({ text: `Delete ${title}?`, yes: 'Delete', no: 'Cancel', danger: true })))
      return
    this.form.banner = []
    this.put(this.lines.filter((other) => other !== line))
  }

  errorOf(line: Line, member: keyof Line & string): string | undefined {
    return this.errors[`${line.id} ${member}`]
  }

  protected get gaps(): Missing {
    return Object.fromEntries(
      this.lines.flatMap((line) => this.gapsIn(line).map((member) => [`${line.id} ${member}`, 'Required'])),
    )
  }

  override save(): void {
    if (this.lines.some(({ rowType }) => rowType === 'add')) {
      this.put(this.kept.map((line) => this.finish(line)))
    }
  }

  /** What is stored already stays just as it is. */
  private finish(line: Line): Line {
    return line.rowType === 'add' ? { ...this.finished(line), rowType: 'save' } : line
  }
}

export const piecesOf = (quantity: unknown, price: unknown) => `${quantity || '?'} × £${price || '?'}`
