import { address, constanObject } from '@/core/addresses'
import { WebRequestType } from '@/core/requestTypes'
import { loadPage, noneFound, type ListPage, type PageQuery } from '@/shared/records/pages'
import type { Asked } from '@/shared/records/register'

const tabs: Record<string, string> = {
  full: constanObject.vechileFullPlate,
  partial: constanObject.vechilePartial,
}

/** A page of what the server keeps as vehicles, which equipment is too: the search says what is wanted. */
export function listVehicles<Row>(
  { tab, part: { type = '', staff, venue }, search, searching }: Asked,
  at: PageQuery,
  signal: AbortSignal,
): Promise<ListPage<Row>> {
  const all = constanObject.vechileSearch
  const owned = staff ? address(all, 'staff', staff) : venue ? address(all, 'venue', venue) : undefined
  return loadPage<Row>(owned ?? tabs[tab] ?? all, at, {
    // Searches say what is wanted only if that isn't everything.
    parameters: searching && !type ? { search } : { search, type },
    asDocument: searching,
    requestType: WebRequestType.VechileSearch,
    signal,
  }).catch(noneFound)
}
