import { constanObject } from '@/core/addresses'
import { same } from '@/core/compare'
import type { Id } from '@/core/ids'
import { Loaded } from '@/core/loaded'
import { Screen } from '@/core/screen'
import { bringUpToDate } from '@/core/upToDate'
import { listed } from '@/shared/directory/listed'
import { changeVenueLinks, type StaffVenue } from '@/shared/directory/staffDetail'
import type { VenueRow } from '@/shared/directory/venueRecord'
import { tellFailure } from '@/ui/notices'

/** A venue that somebody works at, and whether they hold its keys. */
export interface LinkedVenue {
  id: Id
  name: string
  region?: string
  category?: string
  postcode?: string
  keyholder: boolean
  changing?: boolean
}

/** Where a member of staff works, the venues whose keys they hold first. */
export class LinkedVenues extends Screen {
  readonly list = new Loaded((signal) => this.load(signal))

  constructor(
    private readonly staff: Id,
    private readonly known: StaffVenue[],
  ) {
    super()
  }

  private async load(signal: AbortSignal): Promise<LinkedVenue[]> {
    const [held, others] = await Promise.all(['1', '0'].map((keyholder) => this.linked(keyholder, signal)))
    return [...held, ...others]
  }

  private async linked(keyholder: string, signal: AbortSignal): Promise<LinkedVenue[]> {
    const directory = { url: constanObject.GET_LIST_VENUES, stored: async (): Promise<VenueRow[]> => [] }
    const conditions = [
      { key: 'user_id', op: '=', value: Number(this.staff), join: 'and' as const },
      { key: 'keyholder', op: '=', value: keyholder },
    ]
    const { rows } = await listed(directory, { conditions, limit: 1000, signal })
    return rows.map(({ id, name, name_rgs, postcode }) => ({
      id,
      name,
      region: name_rgs,
      postcode,
      category: this.known.find((venue) => same(venue.id, id))?.venue_category,
      keyholder: keyholder === '1',
    }))
  }

  /** Gives them the keys of a venue or takes these away. The row keeps its place, so that nobody loses sight of it. */
  async switchKeys(venue: LinkedVenue): Promise<void> {
    if (venue.changing) return
    venue.changing = true
    venue.keyholder = !venue.keyholder
    try {
      const keyholder_on_off = venue.keyholder ? 1 : 0
      await changeVenueLinks(this.staff, { venue_id: venue.id, keyholder_on_off })
    } catch (failure) {
      venue.keyholder = !venue.keyholder
      tellFailure(failure)
      await bringUpToDate(() => this.renewKeys())
    } finally {
      venue.changing = false
    }
  }

  /** Only the answer may have got lost. Rows keep their places here too; says whether the server told how things are. */
  private async renewKeys(): Promise<boolean> {
    const now = await this.load(this.signal).catch(() => [])
    for (const { id, keyholder } of now) {
      const venue = this.list.value?.find((one) => same(one.id, id))
      if (venue) venue.keyholder = keyholder
    }
    return now.length > 0
  }
}
