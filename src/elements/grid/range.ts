import { reactive } from 'vue'

export interface Place {
  row: number
  /** Field of the column. */
  field: string
}

/** A rectangle of cells that somebody marked. */
export class CellRange {
  private from?: Place
  private to?: Place

  constructor(private readonly fields: () => string[]) {
    return reactive(this) as this
  }

  begin(place?: Place): void {
    this.from = this.to = place
  }

  /** Marks everything between the first cell and this one. */
  extend(place: Place): void {
    this.from ??= place
    this.to = place
  }

  get rows(): number[] {
    return this.from && this.to ? between(this.from.row, this.to.row) : []
  }

  get columns(): string[] {
    const fields = this.fields()
    const ends = [this.from, this.to].map((place) => fields.indexOf(place?.field ?? ''))
    return ends.includes(-1) ? [] : between(ends[0], ends[1]).map((place) => fields[place])
  }

  /** One cell alone is only where somebody clicked. */
  get size(): number {
    const size = this.rows.length * this.columns.length
    return size > 1 ? size : 0
  }
}

function between(one: number, other: number): number[] {
  const first = Math.min(one, other)
  return Array.from({ length: Math.abs(one - other) + 1 }, (_, place) => first + place)
}

/** What the numbers among some values come to; nothing when there are none. */
export function figuresOf(values: unknown[]): Record<'Sum' | 'Average' | 'Min' | 'Max', number> | undefined {
  const numbers = values.filter((value): value is number => typeof value === 'number')
  if (!numbers.length) return undefined
  const sum = numbers.reduce((total, number) => total + number, 0)
  return { Sum: sum, Average: sum / numbers.length, Min: Math.min(...numbers), Max: Math.max(...numbers) }
}
