import { constanObject } from '@/core/addresses'
import { listOf } from '@/core/compare'
import type { Id } from '@/core/ids'
import { webRequestObject } from '@/core/requests'
import { WebRequestType } from '@/core/requestTypes'
import { CachedList } from '@/shared/device/lists/cachedList'

export interface VenueArea {
  id_vna: Id
  title_vna: string
  /** The area that this one is a part of; 0 for none. */
  parent?: Id | null
  /** It is offered nowhere. */
  exclude_wru_vna?: Id
}

/** The areas within venues, such as entrances and loading bays. */
export const venueAreas = new CachedList<VenueArea[]>('listSwasArea', async (options) => {
  const { SWAS } = await webRequestObject.postRequest<{ SWAS: { data: VenueArea[] } }>(
    'GET',
    constanObject.ListSwasArea,
    null,
    WebRequestType.ListSwasArea,
    options,
  )
  return listOf(SWAS.data)
})
