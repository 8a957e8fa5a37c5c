/** Choices for invented data that look random and come out the same on every fresh start. */
export class Chance {
  private state: number

  constructor(seed: string) {
    this.state = [...seed].reduce(
      (state, letter) => Math.imul(state ^ letter.charCodeAt(0), 16777619),
      2166136261,
    )
  }

  /** A whole number from 0 up to, but without, the limit. */
  below(limit: number): number {
    this.state = (this.state + 0x6d2b79f5) | 0
    let mixed = Math.imul(this.state ^ (this.state >>> 15), 1 | this.state)
    mixed = (mixed + Math.imul(mixed ^ (mixed >>> 7), 61 | mixed)) ^ mixed
    return Math.floor((((mixed ^ (mixed >>> 14)) >>> 0) / 2 ** 32) * limit)
  }

  of<T>(choices: readonly T[]): T {
    return choices[this.below(choices.length)]
  }

  /** All choices in any order before the first comes again, and so on. */
  inTurn<T>(choices: readonly T[]): () => T {
    let left: T[] = []
    return () => {
      if (!left.length) left = [...choices]
      return left.splice(this.below(left.length), 1)[0]
    }
  }
}

/** A time of day some days before today, in local time; days to come are negative. */
export function daysAgo(days: number, time = '12:00'): Date {
  const [hours, minutes] = time.split(':').map(Number)
  const day = new Date()
  day.setDate(day.getDate() - days)
  day.setHours(hours, minutes, 0, 0)
  return day
}
