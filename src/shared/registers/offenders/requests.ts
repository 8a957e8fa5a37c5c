/*
 * Holds the requests for offenders: a page of the list, one full record, adding and changing. Each
 * builds its address from the shared constants and leaves the sending to the common request code.
 * Failures reach the caller, except in the list, where noneFound handles them first.
 */
import { address, constanObject } from '@/core/addresses'
import type { Id } from '@/core/ids'
import { webRequestObject } from '@/core/requests'
import { WebRequestType } from '@/core/requestTypes'
import { forgetPicturesOf, pictureKinds } from '@/shared/media/recordPictures/kinds'
import { loadPage, noneFound, ownedList, type ListPage, type PageQuery } from '@/shared/records/pages'
import type { Asked } from '@/shared/records/register'
import type { OffenderDetail, OffenderRow } from './offender'

/** A page of the register. The tabs are the server's own, named by their ids; 0 holds everybody. */
export function listOffenders(
  { tab, part, search }: Asked,
  at: PageQuery,
  signal: AbortSignal,
): Promise<ListPage<OffenderRow>> {
  // Where ownedList gives no address for the part, the list of all offenders is used.
  const all = constanObject.OFFENDERS_LIST_URL
  // An empty or missing tab becomes 0, and so everybody.
  const url = address(ownedList(all, part) ?? all, {
    selection: 'ContactType',
    selection_type: 'status',
    selection_id: tab || 0,
  })
  // The register's words go by another name than those of other lists.
  const words = search.name ? { text: search.name, searchByName: false } : {}
  // The renamed words are spread after the search, so searchByName is false whenever a name was
  // entered.
  return loadPage<OffenderRow>(url, at, {
    parameters: { search: { ...search, ...words }, type: part.type ?? '' },
    asDocument: 'always',
    requestType: WebRequestType.OFFENDER_FILTER,
    signal,
  }).catch(noneFound)
}

export async function loadOffender(id: Id, signal?: AbortSignal): Promise<OffenderDetail> {
  const { data } = await webRequestObject.postRequest<{ data: OffenderDetail }>(
    'GET',
    address(constanObject.OFFENDER_DETAIL_URL, id),
    null,
    WebRequestType.OFFENDER_FILTER,
    { signal },
  )
  // Pictures are forgotten only once the record has arrived; a failed request throws before this
  // and leaves them as they were.
  forgetPicturesOf(pictureKinds.offender, id)
  return data
}

/** Resolves with the id of the new record. */
export async function insertOffender(sent: object): Promise<Id> {
  const { data } = await webRequestObject.postRequestJSON<{ data: { newOffenderId: Id } }>(
    'POST',
    constanObject.ADD_OFFENDER_URL,
    sent,
  )
  return data.newOffenderId
}

export const updateOffender = (id: Id, sent: object): Promise<unknown> =>
  webRequestObject.postRequest('POST', address(constanObject.EDIT_OFFENDER_URL, id), sent)
