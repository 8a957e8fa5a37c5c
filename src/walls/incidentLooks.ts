import { reactive } from 'vue'
import { constanObject } from '@/core/addresses'
import type { Point } from '@/core/geometry'
import type { Id } from '@/core/ids'
import { Latest } from '@/core/latest'
import { fetchRestBlock } from '@/shared/search/rows/requests'
import type { WallItem } from './items'

/** What items of an incident show beside their words. */
export interface IncidentLook {
  /** The address of the picture of its type. */
  icon?: string
  place?: Point
}

interface FoundIncident {
  incId: Id
  type_icon?: string | null
  latitude?: Id | null
  longitude?: Id | null
}

/** The types and places of the incidents of a list, which its items don't tell. They come once the items are shown. */
export class IncidentLooks {
  private known: Record<string, IncidentLook | undefined> = {}
  private readonly loads = new Latest()

  constructor(private readonly limit: number) {
    return reactive(this) as this
  }

  of({ inc_id }: WallItem): IncidentLook | undefined {
    return this.known[inc_id]
  }

  /** Looks up the incidents of a list in one request. A failure leaves what is known. */
  async follow(items: readonly WallItem[]): Promise<void> {
    const ids = [...new Set(items.map(({ inc_id }) => inc_id).filter((id) => Number(id)))]
    if (!ids.length) return
    const conditions = [{ key: 'inc_id', value: ids, op: 'IN' }]
    const include = ['type_icon', 'latitude', 'longitude']
    try {
      const { data } = await this.loads.run((signal) =>
        fetchRestBlock<FoundIncident>(constanObject.GET_LIST_INCIDENTS, {
          ...{ start: 0, limit: this.limit, conditions, include, signal },
        }),
      )
      this.known = Object.fromEntries(data.map((incident) => [incident.incId, lookOf(incident)]))
    } catch {
      // They only adorn the list.
    }
  }
}

function lookOf({ type_icon, latitude, longitude }: FoundIncident): IncidentLook {
  const place = { lat: Number(latitude), lng: Number(longitude) }
  return { icon: type_icon ?? undefined, place: place.lat && place.lng ? place : undefined }
}
