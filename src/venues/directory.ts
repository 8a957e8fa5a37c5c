/*
 * Describes the venue directory to the shared directory screen: its columns, sector marks,
 * categories and ways of loading. Whole lists come through a kept document, while a search asks
 * the server directly. Sectors and categories are read from the configuration at each call, but
 * the labels are worked out once, when the module loads.
 */
import { address, constanObject } from '@/core/addresses'
import { configuration } from '@/core/configuration'
import type { Id } from '@/core/ids'
import { FailedRequest, webRequestObject } from '@/core/requests'
import { employmentWebRequestType as types } from '@/core/requestTypes'
import { venueList } from '@/shared/device/lists/lists'
import type { DirectoryKind } from '@/shared/directory/list/directory'
import { searched } from '@/shared/directory/searched'
import { loadPage } from '@/shared/records/pages'
import type { Sector } from '@/shared/search/location/locations'
import { directoryTitle, venueText } from './texts'
import type { Category } from './venueForm'

/** A venue in the directory. */
export interface ListedVenue {
  id: Id
  venue_name: string
  venue_code?: string
  venue_site_number?: string
  sector_title?: string | null
  telephone?: string
  address?: string
  city?: string
  postcode?: string
  name_rgs?: string | null
}

/** All of them, which the browser keeps; without a network those that the device reports from. */
async function whole(url: string, type: number): Promise<ListedVenue[]> {
  try {
    const answer = await webRequestObject.getKeptDocument(url, type)
    return (JSON.parse(await answer.text()) as { data: ListedVenue[] }).data
  } catch (failure) {
    // Status 0 counts as having no network. Only then, and only for the list of all venues, may
    // the stored list step in. A category's list, a refusal such as 403, an unreadable answer or
    // an empty-handed store ends in the original failure.
    const isCutOff = failure instanceof FailedRequest && failure.status === 0
    const stored = isCutOff && url === constanObject.GET_LIST_VENUE_ALL && (await venueList.stored())
    if (!stored) throw failure
    return stored
  }
}

export const venueDirectory: DirectoryKind<ListedVenue> = {
  role: 'venuesManager',
  title: directoryTitle(),
  family: 'venuedirectory',
  rowKey: 'id',
  // A venue without a name gets an empty string, so callers can rely on text.
  nameOf: ({ venue_name }) => (venue_name ?? '').trim(),
  searched: searched.venues,
  words: 'Name, code, town or postcode',
  marks: {
    label: venueText(31, 'Sectors'),
    // Trimmed here and in the list of all sectors alike; otherwise "Retail " on a venue would not
    // match "Retail" in the choice.
    of: ({ sector_title }) => (sector_title ?? '').trim(),
    all: () =>
      (configuration.get<Sector[]>('venueSectors') ?? []).map(({ sector_title }) => sector_title.trim()),
  },
  none: 'No venues found.',
  columns: [
    { name: 'venue_name', label: venueText(1, 'Name') },
    { name: 'sector_title', label: venueText(31, 'Sectors') },
    { name: 'city', label: venueText(10, 'City') },
    { name: 'name_rgs', label: venueText(12, 'Region'), optional: true },
    { name: 'telephone', label: venueText(6, 'Telephone') },
  ],
  // A configuration without categories gives an empty list, not a failure.
  categories: async () =>
    (configuration.get<Category[]>('venueCategories') ?? []).map(({ id_venuectg, category_venuectg }) => ({
      id: id_venuectg,
      name: category_venuectg,
    })),
  // A category that is missing, 0 or not a number means all venues; 7 or "7" loads that category
  // alone.
  load: async (category) => ({
    rows: Number(category)
      ? await whole(
          address(constanObject.GET_LIST_VENUE_BY_CATEGORIES, category, 'all'),
          types.GET_LIST_VENUE_BY_CATEGORIES,
        )
      : await whole(constanObject.GET_LIST_VENUE_ALL, types.GET_LIST_VENUE_ALL),
  }),
  // The chosen category is not passed on, only the words. The signal lets the caller abandon a
  // search that is no longer wanted.
  find: (search, signal) =>
    loadPage<ListedVenue>(
      constanObject.GET_VENUELIST_WISE_FILTER,
      {},
      { parameters: { search }, requestType: types.GET_VENUELIST_WISE_FILTER, signal },
    ),
}
