import type { MapKind } from '@/core/config'

const names: Partial<Record<MapKind, string>> = {
  roadmap: 'Roads',
  terrain: 'Terrain',
  satellite: 'Satellite',
  hybrid: 'Satellite with names',
}

/** The kinds of map that people can choose from here. */
export function mapKinds(): { kind: MapKind; name: string }[] {
  return (Object.keys(names) as MapKind[])
    .filter((kind) => APP_CONFIG.mapTiles?.[kind])
    .map((kind) => ({ kind, name: names[kind]! }))
}

/** The kind to start with: the wanted one where there are pictures of it, or else the first that has some. */
export function firstKind(wanted = '', restricted = false): MapKind | undefined {
  if (restricted && APP_CONFIG.mapTiles?.plain) return 'plain'
  const kinds = mapKinds().map(({ kind }) => kind)
  return kinds.find((kind) => kind === wanted.toLowerCase()) ?? kinds[0]
}
