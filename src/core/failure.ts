/**
 * Why something failed, in words fit to be shown: those of a `FailedRequest` or a plain `Error`. A mistake in our own
 * code has no such words and stands in the console.
 */
export function failureText(failure: unknown): string {
  if (failure instanceof Error && ['Error', 'FailedRequest'].includes(failure.name)) return failure.message
  console.error(failure)
  return 'Something went wrong.'
}
