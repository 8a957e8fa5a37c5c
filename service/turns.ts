let last: Promise<unknown> = Promise.resolve()

/** Long work waits for other long work, and whoever asks for less is answered in between. */
export function inTurn<T>(work: () => T): Promise<T> {
  const turn = last.then(() => new Promise((others) => setImmediate(others))).then(work)
  last = turn.catch(() => {})
  return turn
}
