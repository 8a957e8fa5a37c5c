/**
 * An answer that says no. 400 and 401 end the session of whoever asked, so ordinary mistakes are 403, 404, 409 or
 * 422. `error` is a text, or texts by field.
 */
export class Refusal extends Error {
  constructor(
    readonly status: 401 | 403 | 404 | 409 | 413 | 422 | 423 | 503,
    readonly error: unknown,
  ) {
    super(typeof error === 'string' ? error : JSON.stringify(error))
  }
}
