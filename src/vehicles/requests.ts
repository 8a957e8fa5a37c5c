/*
 * Loads one page of vehicles for the register, picking the address from what was asked and handing
 * a failed request to noneFound.
 */
import { address, constanObject } from '@/core/addresses'
import { WebRequestType } from '@/core/requestTypes'
import { loadPage, noneFound, type ListPage, type PageQuery } from '@/shared/records/pages'
import type { Asked } from '@/shared/records/register'
import type { VehicleRow } from './vehicle'

const tabs: Record<string, string> = {
  full: constanObject.vechileFullPlate,
  partial: constanObject.vechilePartial,
}

export function listVehicles(
  { tab, part: { type = '', staff, venue }, search, searching }: Asked,
  at: PageQuery,
  signal: AbortSignal,
): Promise<ListPage<VehicleRow>> {
  const all = constanObject.vechileSearch
  // Staff goes before venue, and either before the tab: with a venue and the tab partial, the
  // venue's address is loaded. An unlisted tab gets the whole search.
  const owned = staff ? address(all, 'staff', staff) : venue ? address(all, 'venue', venue) : undefined
  return loadPage<VehicleRow>(owned ?? tabs[tab] ?? all, at, {
    parameters: { search, type },
    asDocument: searching,
    requestType: WebRequestType.VechileSearch,
    signal,
  }).catch(noneFound)
}
