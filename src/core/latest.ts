import { PATIENCE } from './patience'

/**
 * Runs work of which only the newest counts, such as a search while somebody types. A newer run aborts the older
 * one, which then never returns: the code that awaits it simply stops there.
 */
export class Latest {
  private current?: AbortController

  /** `onLate` hears when it takes longer than anybody should be held up. */
  run<T>(work: (signal: AbortSignal) => Promise<T>, onLate?: () => void): Promise<T> {
    this.stop()
    const mine = (this.current = new AbortController())
    const late = onLate && setTimeout(() => this.current === mine && onLate(), PATIENCE)
    return new Promise((resolve, reject) => {
      const end = () => clearTimeout(late)
      const running = work(mine.signal)
      running.then(end, end)
      running.then(
        (value) => this.current === mine && resolve(value),
        (failure) => this.current === mine && reject(failure),
      )
    })
  }

  /** Gives up what runs. */
  stop(): void {
    this.current?.abort()
    this.current = undefined
  }
}
