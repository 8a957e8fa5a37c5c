/*
 * Fetches the offender a new report should begin with, using an id that another page left in the
 * key store. Without an id, or when the request fails, the caller gets undefined and can go on
 * without an offender.
 */
import { address, constanObject } from '@/core/addresses'
import { keys } from '@/core/keys'
import { webRequestObject } from '@/core/requests'
import { WebRequestType } from '@/core/requestTypes'
import { tellFailure } from '@/ui/notices'
import type { Offender } from './model/parts/offenders'

/** The offender whose record a report was started from, if it was. It is handed over once. */
export async function takeLinkedOffender(): Promise<Offender | undefined> {
  const id = keys.get('linkedOffenderId')
  // The keys go before the request is made, so a failed request is not repeated with a stale
  // offender next time.
  keys.remove('linkedOffenderId', 'linkedOffenderFirstName', 'linkedOffenderLastName')
  if (!id) return undefined
  try {
    const { data } = await webRequestObject.postRequest<{ data: { offender_detail: Offender[] } }>(
      'GET',
      address(constanObject.OFFENDER_DETAIL_URL, id),
      null,
      WebRequestType.OFFENDER_FILTER,
    )
    return data.offender_detail[0]
  } catch (failure) {
    tellFailure(failure)
    return undefined
  }
}
