import { reactive } from 'vue'
import { constanObject } from '@/core/addresses'
import { isOn, listOf } from '@/core/compare'
import { configuration, type UserRecord } from '@/core/configuration'
import { remoteFlag } from '@/core/features'
import type { Id } from '@/core/ids'
import { keys } from '@/core/keys'
import type { RowPage } from '@/core/loaded'
import { position } from '@/core/position'
import { webRequestObject } from '@/core/requests'
import { WebRequestType } from '@/core/requestTypes'
import { among, mergeHvl, type HVLConditionList } from '@/shared/search/conditions/conditions'
import { CachedList } from '@/shared/device/lists/cachedList'
import { filterPreselection, venueList, type StoredVenue } from '@/shared/device/lists/lists'
import { venuesOf } from '@/shared/search/location/locations'
import { boxAround, within, type Area } from './area'
import { listed, listedById, type ListRequest } from './listed'
import { reFormatVenues, rowOfVenue, type VenueRecord, type VenueRow } from './venueRecord'

const venues = { url: constanObject.GET_LIST_VENUES, stored: storedVenues }

export const venueService = {
  /** A page of venues; a search text is looked for in name, site number and code. */
  async search(text: string, request: ListRequest = {}): Promise<RowPage<VenueRecord>> {
    const search: HVLConditionList = [
      { key: 'name', value: text, op: 'contains', join: 'or' },
      { key: 'venue_site_number', value: text, op: 'contains', join: 'or' },
      { key: 'venue_code', value: text, op: 'contains' },
    ]
    const conditions = mergeHvl(request.conditions, text ? search : []).hvl
    return formatted(await listed(venues, { ...request, conditions, orderby: ['name'] }))
  },

  async getVenuesById(ids?: Id[], { limit = 1000, ...request }: ListRequest = {}): Promise<VenueRecord[]> {
    return listedById(ids ?? [], async (portion) => {
      const found = await listed(venues, { ...request, limit, conditions: [among('id', portion)] })
      return formatted(found).rows
    })
  },

  /** All venues within an area. */
  async getVenuesByLocation(
    area: Area,
    { limit = 1000, start = 0, ...request }: ListRequest = {},
  ): Promise<VenueRecord[]> {
    const conditions = mergeHvl(request.conditions, boxAround(area)).hvl
    const lies = within(area)
    const { rows, total = 0 } = await listed(venues, { ...request, start, limit, conditions })
    const found = rows.filter((row) => lies({ lat: Number(row.latitude), lng: Number(row.longitude) }))
    const next = start + rows.length
    const others = rows.length && next < total ? { ...request, limit, start: next } : undefined
    return [
      ...formatted({ rows: found }).rows,
      ...(others ? await this.getVenuesByLocation(area, others) : []),
    ]
  },

  getAssignedVenueIds(): Id[] {
    return configuration.get('userInfo')?.venues_assigned ?? []
  },
}

/**
 * The venues that the signed-in user works at, on the device apart from the long list of all: most of what people do
 * happens there.
 */
export const ownVenues = new CachedList('ownVenues', () =>
  venueService.getVenuesById(venueService.getAssignedVenueIds()),
)

/** Learns anew where the signed-in user works, after they were assigned to a venue or taken off one. */
export async function renewOwnVenues(): Promise<void> {
  const { userInfo: url } = constanObject
  const { data } = await webRequestObject.postRequest<{ data: UserRecord }>(
    'GET',
    url,
    null,
    WebRequestType.UserInfo,
  )
  const venues_assigned = listOf(data.venues_assigned)
  await configuration.replace({ userInfo: { ...data, venues_assigned } })
  await ownVenues.refresh()
}

/** Conditions for venues where the device is, to the third decimal; any venue fits while that is unknown. */
export function venuesHere(): HVLConditionList {
  const cut = (degrees: number | '') => degrees && Math.trunc(degrees * 1000) / 1000
  return [
    { key: 'latitude', value: cut(position.latitude), op: 'contains', join: 'and' },
    { key: 'longitude', value: cut(position.longitude), op: 'contains', join: 'and' },
  ]
}

/** The condition for the venues that the signed-in user is assigned to. */
export function myVenues(): HVLConditionList {
  return [{ key: 'user_id', value: [parseInt(keys.get('userId'), 10)], op: 'In' }]
}

/** What a venue must be for the signed-in user to report there; some may do so at their own venues only. */
export function venuesToReportAt(): HVLConditionList | undefined {
  return isOn(configuration.get('userInfo')?.user_config?.restrict_accessto_venues) ? myVenues() : undefined
}

function formatted({ rows, total }: RowPage<VenueRow>): RowPage<VenueRecord> {
  const nameOnly = remoteFlag('display-only-venue-name-in-dropdown')
  return { rows: rows.map((row) => reFormatVenues(row, nameOnly)), total }
}

type StoredRow = VenueRow & { user_id?: string }

/** The rows made of each stored list, which may be long and is searched while somebody types. */
const rowsOf = new WeakMap<object, StoredRow[]>()

async function storedVenues(): Promise<StoredRow[]> {
  const list = (await venueList.stored()) ?? venuesOf((await filterPreselection.stored()) ?? {})
  let rows = rowsOf.get(list)
  if (!rows) {
    const mine = new Set(venueService.getAssignedVenueIds().map(String))
    rows = (list as StoredVenue[]).map((venue) => ({
      ...rowOfVenue(venue),
      ...(mine.has(String(venue.id)) && { user_id: keys.get('userId') }),
    }))
    rowsOf.set(list, rows)
  }
  return rows
}

/** The details of a record, to which the name of its venue comes later: nobody has to wait for that. */
export function withVenue<Detail extends { venue?: string }>(detail: Detail, id: unknown): Detail {
  const shown = reactive(detail) as Detail
  if (Number(id) > 0) {
    venueService.getVenuesById([id as Id]).then(
      ([venue]) => (shown.venue = venue?.venue_name),
      () => {},
    )
  }
  return shown
}
