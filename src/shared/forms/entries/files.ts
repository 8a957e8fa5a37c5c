import { failureText } from '@/core/failure'
import type { Id } from '@/core/ids'
import { FailedRequest, webRequestObject } from '@/core/requests'
import type { RequestType } from '@/core/requestTypes'
import { outbox } from '@/shared/device/outbox/outbox'
import { heldBy, isDue, mayGo, verdictOn } from '@/shared/device/outbox/sender'
import { forgetPictures } from '@/shared/media/pictures/pictures'
import { tell } from '@/ui/notices'
import { Place } from './place'
import { Sent } from './sent'

/** A file of something that the service has, and how it gets there. */
export interface FileToSend {
  /** `Sent.part` names it by this. */
  id: Id
  title: string
  content: File
  url: string
  /** The name under which the server expects it, and what goes beside it. */
  key: string
  fields?: object
  requestType: RequestType
}

/** Sends one with the key of the form that it belongs to. */
export const sendFile = (file: FileToSend, sent: Sent): Promise<unknown> =>
  webRequestObject.postRequestBinary('POST', file.url, file.key, file.content, file.requestType, {
    ...file.fields,
    ...sent.part(file.id),
  })

/**
 * Why a file is not sent again: "gate.png was not accepted: It is too large."; nothing where another try may help. What
 * it belongs to may be gone (`isGone`): then its writer decides what becomes of it.
 */
export const refusalOf = (title: string, failure: unknown): string | undefined =>
  failure instanceof FailedRequest && failure.isFinal
    ? `${title} was not accepted: ${failure.message}`
    : undefined

/**
 * What people hear of something that the service has without some files: those that have to go once more, and why it
 * will never take others. Nothing where all have arrived.
 */
export function lackOf(name: string, missing: string[], refusals: string[], further: string): string {
  if (!missing.length && !refusals.length) return ''
  const rest = missing.length ? `, but without ${missing.join(', ')}. ${further}` : '.'
  return [`The ${name} is saved${rest}`, ...refusals].join('\n')
}

/**
 * Sends the files that a closed form left, one by one; what doesn't get through waits in its place. What is refused stays
 * on the device, and its owner decides.
 */
export async function sendRest(place: Place): Promise<void> {
  const left = place.left!
  const files = left.rest!
  const refusals: string[] = []
  try {
    for (const file of files) {
      if (!mayGo(place.user)) return
      await sendFile(file, new Sent(left.key, left.sent)).catch(async (failure: unknown) => {
        const refusal = refusalOf(file.title, failure)
        if (!refusal) throw failure
        await outbox.keepStray(file.id, file.content, failureText(failure))
        refusals.push(refusal)
      })
      left.rest = left.rest!.filter((other) => other !== file)
      await place.put(left)
    }
    await place.forget()
    forgetPictures('')
    // Whoever saw their page close knows nothing of it yet.
    const names = files.map(({ title }) => title).join(', ')
    if (names && !refusals.length) tell(`What you entered earlier has been saved, with ${names}.`, 'success')
  } catch (failure) {
    if ((await verdictOn(failure)) === 'failed') left.held = heldBy('failed', failure, left.held ?? {})
    await place.put(left)
  } finally {
    place.leave()
    if (refusals.length) tell(`What you entered earlier has been saved.\n${refusals.join('\n')}`, 'failure')
  }
}

/** Sends whatever files closed forms left on this device, but for those that failed just now. */
export async function sendAllRests(): Promise<void> {
  for (const place of await Place.withRest(({ held = {} }) => isDue(held))) await sendRest(place)
}
