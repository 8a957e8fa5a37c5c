/** For how many milliseconds anybody is held up by a server that doesn't answer. */
export const PATIENCE = 20_000
/** What they hear then. */
export const UNANSWERED = 'The server has not answered yet.'

/**
 * Resolves with the result of the work, or with nothing when it takes longer than anybody should be held up. The work
 * goes on all the same.
 */
export function inTime<T>(work: Promise<T>, most = PATIENCE): Promise<T | undefined> {
  return new Promise((resolve, reject) => {
    const timer = setTimeout(() => resolve(undefined), most)
    work.then(resolve, reject).finally(() => clearTimeout(timer))
  })
}
