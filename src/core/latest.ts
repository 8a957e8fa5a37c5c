/**
 * Runs work of which only the newest counts, such as a search while somebody types. A newer run aborts the older
 * one, which then never returns: the code that awaits it simply stops there.
 */
export class Latest {
  private current?: AbortController

  run<T>(work: (signal: AbortSignal) => Promise<T>): Promise<T> {
    this.stop()
    const mine = (this.current = new AbortController())
    return new Promise((resolve, reject) => {
      work(mine.signal).then(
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
