/**
 * An answer that says no. 400 and 401 end the session of whoever asked, so ordinary mistakes are 403, 404, 409 or
 * 422. `error` is a text, or texts by field.
 */
export class Refusal extends Error {
  constructor(
    readonly status: 401 | 403 | 404 | 409 | 413 | 422 | 423 | 503,
    readonly error: unknown,
    /** The text under the name by which the screens of working time look for it. */
    readonly msg?: string,
    /** What else it tells the screen that asked. */
    readonly more?: object,
  ) {
    super(typeof error === 'string' ? error : JSON.stringify(error))
  }
}

/** For what the rules of working time don't allow. */
export const declined = (msg: string) => new Refusal(422, msg, msg)

/** What some lists answer, with the status 404, that have nothing to show. */
export const nothingFound = { error: 'No Results Found.', count: 0 }
