const lasts = new Map<string, Promise<unknown>>()

/** Runs work of the same name one after another: in all pages of the browser, or in this one where it has no locks. */
function exclusively<T>(name: string, work: () => Promise<T>): Promise<T> {
  const locks = globalThis.navigator?.locks as LockManager | undefined
  if (locks) return locks.request(name, work)
  const run = (lasts.get(name) ?? Promise.resolve()).then(work)
  lasts.set(
    name,
    run.catch(() => {}),
  )
  return run
}

/**
 * Work that many may ask for and that runs once at a time. Whoever asks while it runs shares the next run with the
 * others who do, which then sees all that they wrote before.
 */
export class Turns<T> {
  private next?: Promise<T>
  private askAgain = () => {}

  constructor(
    private readonly name: string,
    /** Gets a promise that resolves when somebody waits for the next run. */
    private readonly work: (awaited: Promise<void>) => Promise<T>,
  ) {}

  /** Somebody waits for the next run. */
  get isAwaited(): boolean {
    return this.next !== undefined
  }

  run(): Promise<T> {
    if (this.next) return this.next
    this.askAgain()
    return (this.next = exclusively(this.name, () => {
      this.next = undefined
      return this.work(new Promise((ask) => (this.askAgain = ask)))
    }))
  }
}
