import { divIcon, layerGroup, marker, polygon, tileLayer, type Map, type TileLayer } from 'leaflet'
import type { MapKind } from '@/core/config'
import { middleOf } from '@/core/geometry'
import { loadCounties, type County } from './counties'

/** From here on there is room for the names of counties, and nearer than this no outline may be left to see. */
const NAMED = 8
const COARSE = 10

/**
 * What a map shows below everything else: the pictures of its kind where the deployment has some, and the outlines of
 * the counties where it hasn't or they don't arrive.
 */
export class Ground {
  private tiles?: TileLayer
  private outlined = false

  constructor(
    private readonly map: Map,
    /** Without the counties' borders and names. */
    private readonly plain: boolean,
  ) {
    const land = map.createPane('land')
    land.style.zIndex = '150'
    // Nobody wants to hear the names of all counties.
    land.ariaHidden = 'true'
  }

  /** The nearest zoom at which a place is still seen in its surroundings. */
  get nearest(): number {
    return this.tiles ? Infinity : COARSE
  }

  show(kind?: MapKind): void {
    this.tiles?.remove()
    const source = kind && APP_CONFIG.mapTiles?.[kind]
    if (!source) return void this.drawOutlines()
    const { url, attribution, maxZoom: maxNativeZoom } = source
    this.tiles = tileLayer(url, { attribution, maxNativeZoom, maxZoom: 19 })
    this.tiles.once('tileerror', () => void this.drawOutlines())
    this.tiles.addTo(this.map)
  }

  private async drawOutlines(): Promise<void> {
    if (this.outlined) return
    this.outlined = true
    // Without them the map still shows what stands on it.
    const counties = await loadCounties().catch(() => [])
    const isGone = !this.map.getPane('land')
    if (isGone) return
    polygon(
      counties.flatMap(({ outlines }) => outlines.map((outline) => [outline])),
      {
        pane: 'land',
        interactive: false,
        className: this.plain ? 'map-land plain' : 'map-land',
        smoothFactor: 0.5,
      },
    ).addTo(this.map)
    if (this.plain) return
    const names = layerGroup(counties.map(nameOf))
    const change = () => (this.map.getZoom() >= NAMED ? names.addTo(this.map) : names.remove())
    this.map.on('zoomend', change)
    change()
  }
}

function nameOf({ name, outlines }: County) {
  const text = document.createElement('span')
  text.textContent = name
  return marker(middleOf(outlines[0]), {
    pane: 'land',
    interactive: false,
    keyboard: false,
    icon: divIcon({ html: text, className: 'map-county', iconSize: [0, 0] }),
  })
}
