import { FailedRequest } from '@/core/requests'

/** What became of the files of something that the service has. */
export interface FilesSent {
  /** What that is called in a sentence: "note". */
  of: string
  /** The titles of those that have to go once more. */
  missing: string[]
  /** Why the service will never take some, with their titles. */
  refused: string[]
}

/** Why a file is not sent again: "gate.png was not accepted: It is too large."; nothing where another try may help. */
export const refusalOf = (title: string, failure: unknown): string | undefined =>
  failure instanceof FailedRequest && failure.isFinal
    ? `${title} was not accepted: ${failure.message}`
    : undefined

/** What people hear of something that lacks files; nothing where all have arrived. */
export function lackOf({ of, missing, refused }: FilesSent, further: string, which = ''): string {
  if (!missing.length && !refused.length) return ''
  const rest = missing.length ? `, but without ${missing.join(', ')}. ${further}` : '.'
  return [`The ${of}${which} is saved${rest}`, ...refused].join('\n')
}
