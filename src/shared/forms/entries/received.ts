import { address, constanObject } from '@/core/addresses'
import type { Id } from '@/core/ids'
import { FailedRequest, webRequestObject } from '@/core/requests'

/** What the service has of something that a form sent. */
export interface Received {
  /** When that went out, in milliseconds of the device. */
  sent: number
  /** Of the record that it made. */
  id?: Id | null
  /** The files that came with it, as `Sent.part` named them. */
  parts: string[]
}

/** Nothing where the service, or one that doesn't know this request, knows no such form; fails without an answer. */
export async function receivedForm(key: string): Promise<Received | undefined> {
  try {
    const url = address(constanObject.receivedForm, key)
    return (await webRequestObject.postRequest<{ data: Received }>('GET', url)).data
  } catch (failure) {
    if (failure instanceof FailedRequest && (failure.isFinal || failure.status === 404)) return undefined
    throw failure
  }
}
