/*
 * Fetches the authorities with a GET request and gives them to a cached list, which holds them
 * under its own name.
 */
import { constanObject } from '@/core/addresses'
import { listOf } from '@/core/compare'
import { webRequestObject } from '@/core/requests'
import { WebRequestType } from '@/core/requestTypes'
import { CachedList } from '@/shared/device/lists/cachedList'
import type { PoliceForce } from './parts/police'

/** The police forces and other authorities that the organisation deals with. */
export const policeForces = new CachedList<PoliceForce[]>('ListPoliceandAuthority', async () => {
  const url = constanObject.POLICE_LIST
  const answer = await webRequestObject.postRequest<{ data: PoliceForce[] }>(
    'GET',
    url,
    null,
    WebRequestType.PoliceList,
  )
  // Only the `data` member goes on, by way of listOf; the rest of the answer is dropped.
  return listOf(answer.data)
})
