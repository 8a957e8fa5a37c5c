const lasts = new Map<string, Promise<unknown>>()

/** Runs work of the same name one after another: in all pages of the browser, or in this one where it has no locks. */
function exclusively<T>(name: string, work: () => Promise<T>): Promise<T> {
  const locks = globalThis.navigator?.locks as LockManager | undefined
  if (locks) return amongPages(locks, name, work)
  const run = (lasts.get(name) ?? Promise.resolve()).then(work)
  lasts.set(
    name,
    run.catch(() => {}),
  )
  return run
}

/** In milliseconds. */
const OFTEN = 10_000
/** How often in a row nobody answers before a turn is taken from whoever has it. */
const MOST = 6

/** The turn went to another page. */
class Taken extends Error {}

/**
 * Whoever has the turn answers those who wait for it, however long the work takes. A page that the browser has frozen
 * can't, and loses its turn.
 */
async function amongPages<T>(locks: LockManager, name: string, work: () => Promise<T>): Promise<T> {
  const pages = new BroadcastChannel(name)
  const wait = new AbortController()
  let own: Promise<T> | undefined
  let unanswered = 0
  pages.onmessage = ({ data }) => {
    if (data === 'at work') unanswered = 0
    else if (own) pages.postMessage('at work')
  }
  const timer = setInterval(() => {
    if (own) return
    if (unanswered++ < MOST) pages.postMessage('who is at work?')
    else wait.abort()
  }, OFTEN)
  const begin = () => {
    pages.postMessage('at work')
    return (own = work())
  }
  try {
    return await locks
      .request(name, { signal: wait.signal }, begin)
      .catch((failure) =>
        own || !wait.signal.aborted ? Promise.reject(failure) : locks.request(name, { steal: true }, begin),
      )
  } catch (failure) {
    if (!own || (failure as Error).name !== 'AbortError') throw failure
    await own.catch(() => {})
    throw new Taken()
  } finally {
    clearInterval(timer)
    pages.close()
  }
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
    }).catch((failure) => {
      // While this page slept, others may have done the work.
      if (failure instanceof Taken) return this.run()
      throw failure
    }))
  }
}
