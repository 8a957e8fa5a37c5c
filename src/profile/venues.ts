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
  /** Their place among those who are called about it, where the service tells. */
  place?: Id | null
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
    return rows.map(({ id, name, name_rgs, postcode, keyholder_priority }) => ({
      id,
      name,
      region: name_rgs,
      postcode,
      category: this.known.find((venue) => same(venue.id, id))?.venue_category,
      keyholder: keyholder === '1',
      place: keyholder_priority,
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
    }
    // Only the answer may have got lost, and the venue decides at which place they are called.
    await bringUpToDate(() => this.renewKeys(venue))
    venue.changing = false
  }

  /** Rows keep their places here too; says whether the server told how things are. */
  private async renewKeys(venue: LinkedVenue): Promise<boolean> {
    const now = await this.load(this.signal).catch(() => [])
    const { keyholder, place } = now.find(({ id }) => same(id, venue.id)) ?? venue
    Object.assign(venue, { keyholder, place })
    return now.length > 0
  }
}
