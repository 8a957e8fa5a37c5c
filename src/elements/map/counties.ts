import boundaries from '/resources/default.kml?url'
import { inside, middleOf, pointOf, type Point } from '@/core/geometry'

/** A county as the file of boundaries has it; its outlines are those of its parts, the main one first. */
export interface County {
  name: string
  outlines: Point[][]
}

/** The incidents within a county, as the table of counts shows them. */
export interface CountyRow {
  name: string
  incidents: number
  incidentList: unknown[]
}

let loading: Promise<County[]> | undefined

/** The counties of the file that ships with the application; a failed download is tried again by the next caller. */
export function loadCounties(): Promise<County[]> {
  loading ??= read().catch((failure: unknown) => {
    loading = undefined
    throw failure
  })
  return loading
}

async function read(): Promise<County[]> {
  const [answer, { kml }] = await Promise.all([
    fetch(boundaries).catch(() => undefined),
    import('@tmcw/togeojson'),
  ])
  if (!answer?.ok) throw new Error('The county boundaries could not be loaded.')
  const { features } = kml(new DOMParser().parseFromString(await answer.text(), 'text/xml'))
  const counties = features.flatMap(({ geometry, properties }) => {
    const parts = geometry?.type === 'GeometryCollection' ? geometry.geometries : [geometry]
    const outlines = parts.flatMap((part) =>
      part?.type === 'Polygon' ? [part.coordinates[0].map(([lng, lat]) => ({ lat: lat, lng: lng }))] : [],
    )
    return outlines.length ? [{ name: String(properties?.name ?? ''), outlines }] : []
  })
  if (!counties.length) throw new Error('The county boundaries could not be read.')
  return counties
}

/** An incident as lists have it, with what the map shows of it. */
export interface IncidentLocation {
  incId?: unknown
  latitude?: unknown
  longitude?: unknown
  reference?: unknown
  title?: unknown
  category?: unknown
  date?: unknown
  /** Names of its sites, one or several. */
  venues?: unknown
  outcome?: unknown
  type?: unknown
  reportedBy?: unknown
  status?: unknown
  /** More about it, as formatted text. */
  htmlContent?: string
}

interface CountedCounty extends CountyRow {
  /** Where its number stands. */
  center: Point
}

/**
 * The counties with incidents in them: all for the map, and the rows of the table, where a later county takes the
 * place of an earlier one of its name.
 */
export function countByCounty(counties: readonly County[], incidents: readonly IncidentLocation[]) {
  const places = incidents.flatMap(({ latitude, longitude, incId }) => {
    const point = pointOf(latitude, longitude)
    return point ? [{ point, incId }] : []
  })
  const counted = counties.map(({ name, outlines: [main = []] }): CountedCounty => {
    const within = inside(main)
    const incidentList = places.filter(({ point }) => within(point)).map(({ incId }) => incId)
    return { name, incidents: incidentList.length, incidentList, center: middleOf(main) }
  })
  const byName = new Map(counted.map((county) => [county.name.replace(/\s/g, ''), county]))
  const found = ({ incidents }: CountyRow) => incidents > 0
  const rows = [...byName.values()]
    .filter(found)
    .map(({ name, incidents, incidentList }): CountyRow => ({ name, incidents, incidentList }))
  return { rows, counties: counted.filter(found) }
}
