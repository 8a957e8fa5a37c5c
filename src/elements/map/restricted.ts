import { isOn } from '@/core/compare'
import { configuration } from '@/core/configuration'
import { MILE, type Point } from '@/core/geometry'
import type { MapShape } from './content'

interface MapRules {
  /** Hides where exactly incidents happened. */
  restrictOutcode?: unknown
  /** Miles. */
  venue_radius?: number | string
  mapFillColor?: string
  mapStrokeColor?: string
}

const rules = () => configuration.get<MapRules>('incidentConfig') ?? {}

/** Whether the organisation shows only roughly where incidents happened: `areaAround` them, at zoom 8, on a fixed map. */
export const hidesPlaces = () => isOn(rules().restrictOutcode) || Number(rules().restrictOutcode) > 0

/** The shaded circle that stands for a place on a restricted map. */
export function areaAround(center: Point): MapShape<never> {
  const { venue_radius, mapFillColor: fill, mapStrokeColor: stroke } = rules()
  return { kind: 'circle', center, radius: (Number(venue_radius) || 0) * MILE, fill, stroke }
}
