import {
  circle,
  control,
  featureGroup,
  latLngBounds,
  layerGroup,
  map as createMap,
  marker as createMarker,
  polygon,
  polyline,
  popup,
  rectangle,
  type FeatureGroup,
  type FitBoundsOptions,
  type LatLngBounds,
  type LeafletEvent,
  type LeafletMouseEvent,
  type Map,
  type Marker,
  type Path,
  type PathOptions,
} from 'leaflet'
import 'leaflet/dist/leaflet.css'
import { MarkerClusterGroup, type MarkerCluster } from 'leaflet.markercluster'
import { boxOf, middleOf, type Box, type Point } from '@/core/geometry'
import type { MapMarker, MapShape } from './content'
import { Ground } from './ground'
import './map.css'
import { clusterPin, PinMarker, ringOf } from './pins'

interface CanvasOptions {
  center: Point
  zoom: number
  minZoom: number
  maxZoom: number
  /** A picture only: it can't be moved. */
  fixed: boolean
  /** Without administrative borders and the like. */
  plain: boolean
  /** Markers that stand close together become one with their number. */
  clustered: boolean
  /** Pressing twice picks a place in place of zooming. */
  picks: boolean
  /** How much of its lower edge lies below controls, in pixels. */
  covered(): number
  chosen(content: MapMarker | MapShape, place: Point): void
  pressed(place: Point): void
  pressedTwice(place: Point): void
  moved(marker: MapMarker, place: Point): void
}

export interface MapWindow {
  element: HTMLElement
  /** Takes its size from what is in it now, and moves it into view. */
  settle(): void
  close(): void
}

/** Every marker stands alone from here on, but for those at one and the same place. */
const ALONE = 16

/** The map kit's side of a map: puts content on it and tells what people do there. */
export class MapCanvas {
  readonly map: Map
  readonly ground: Ground
  private readonly markers = featureGroup()
  /** Markers that become one where they stand close together, and those with numbers, which are added up then. */
  private readonly joined?: Joined
  private readonly counts?: Joined
  private readonly shapes = layerGroup()
  private readonly rings = layerGroup()
  private readonly sizes: ResizeObserver
  private sketch?: Path
  private pointer?: Point
  private lookedAt: Parameters<MapCanvas['lookAt']> = [[]]
  /** How it was left after looking there. */
  private looked = ''

  constructor(
    element: HTMLElement,
    private readonly options: CanvasOptions,
  ) {
    const { center, zoom, minZoom, maxZoom, fixed, plain, clustered, picks } = options
    const free = !fixed
    this.map = createMap(element, {
      ...{ center, zoom, minZoom, maxZoom, zoomControl: false },
      ...{ dragging: free, keyboard: free, scrollWheelZoom: free, touchZoom: free, boxZoom: free },
      doubleClickZoom: free && !picks,
      worldCopyJump: true,
    })
    // Ahead of the map kit, which would take the wheel and the finger from the page.
    const pass = (event: WheelEvent | TouchEvent) => leavesToPage(element, event) && event.stopPropagation()
    const early = { capture: true, passive: true }
    element.addEventListener('wheel', pass, early)
    if (!picks) {
      element.classList.add('scrolled-past')
      element.addEventListener('touchstart', pass, early)
    }
    this.map.attributionControl.setPrefix(false).setPosition('bottomleft')
    if (free) control.scale({ maxWidth: 80 }).addTo(this.map)
    this.ground = new Ground(this.map, plain)
    for (const group of [this.markers, this.shapes, this.rings]) group.addTo(this.map)
    this.listen(this.markers)
    if (clustered) {
      this.listen((this.joined = clusters().addTo(this.map)))
      this.listen((this.counts = sums(this.map).addTo(this.map)))
      // Markers that spread at an edge would lie out of sight or below the buttons.
      this.joined.on('spiderfied', ({ cluster }: LeafletEvent & { cluster?: Marker }) => {
        this.map.panInside(cluster!.getLatLng(), { padding: this.map.getSize().multiplyBy(0.3) })
      })
    }
    this.map.on('click', ({ latlng }: LeafletMouseEvent) => options.pressed(pointAt(latlng)))
    this.map.on('dblclick', ({ latlng }: LeafletMouseEvent) => options.pressedTwice(pointAt(latlng)))
    // What it looks at has to fit into any size, unless somebody has moved on. On a hidden tab it has none.
    this.sizes = new ResizeObserver(() => {
      if (!element.clientWidth) return
      const isUnmoved = this.position === this.looked
      this.map.invalidateSize({ animate: false })
      if (isUnmoved) this.look()
    })
    this.sizes.observe(element)
  }

  showMarkers(markers: readonly MapMarker[]): void {
    for (const group of [this.joined, this.counts, this.markers]) group?.clearLayers()
    const joining: PinMarker[] = []
    for (const marker of markers) {
      const pin = new PinMarker(marker)
      if (marker.draggable) {
        pin.on('dragend', () => this.options.moved(marker, pointAt(pin.getLatLng())))
      }
      if (this.joined && !marker.label) joining.push(pin)
      else (this.counts ?? this.markers).addLayer(pin)
    }
    this.joined?.addLayers(joining)
  }

  /** Rings around places that somebody looks for; they hide nothing and take no presses. */
  showRings(places: readonly MapMarker[]): void {
    this.rings.clearLayers()
    for (const place of places) {
      const look = { icon: ringOf(place), title: place.title, interactive: false, keyboard: false }
      this.rings.addLayer(createMarker(place, { ...look, zIndexOffset: -9999 }))
    }
  }

  /** Listens to all markers of a group at once: there may be very many. */
  private listen(group: FeatureGroup): void {
    const choose = (event: LeafletEvent) => {
      const pin = event.propagatedFrom as PinMarker
      this.options.chosen(pin.shown, pointAt(pin.getLatLng()))
    }
    group.on('click', choose)
    group.on('keypress', (event) => {
      if (event.originalEvent.key === 'Enter') choose(event)
    })
  }

  showShapes(shapes: readonly MapShape[]): void {
    this.shapes.clearLayers()
    for (const shape of shapes) {
      const path = pathOf(shape)
      this.shapes.addLayer(path)
      if (shape.item === undefined) continue
      const choose = () => this.options.chosen(shape, anchorOf(shape))
      path.on('click', choose)
      if (shape.title) makeButton(path.getElement()!, shape.title, choose)
    }
  }

  /** Opens an empty window at a place; its owner fills the element and then settles it. */
  openWindow(place: Point, above: boolean, closed: () => void): MapWindow {
    const element = document.createElement('div')
    const window = popup({
      ...{ autoClose: false, closeOnClick: false, minWidth: 180, maxWidth: 320, className: 'map-window' },
      offset: above ? [0, -34] : [0, 4],
      // Clear of the search and the buttons.
      ...{ autoPanPaddingTopLeft: [12, 72], autoPanPaddingBottomRight: [68, 24 + this.options.covered()] },
    })
    const opener = document.activeElement as HTMLElement | null
    const byKey = opener?.matches(':focus-visible')
    window.on('remove', () => {
      const { activeElement, body } = document
      if (activeElement === body || window.getElement()?.contains(activeElement)) {
        opener?.focus({ preventScroll: true })
      }
      closed()
    })
    window.setLatLng(place).setContent(element).addTo(this.map)
    element.tabIndex = -1
    element.addEventListener('keydown', (event) => {
      if (event.key !== 'Escape') return
      event.stopPropagation()
      window.remove()
    })
    return {
      element,
      settle: () => {
        window.update()
        if (byKey) element.focus({ preventScroll: true })
      },
      close: () => void window.remove(),
    }
  }

  /** A passing drawing above everything else. */
  showSketch(shape?: MapShape): void {
    this.sketch?.remove()
    this.sketch = shape && pathOf(shape).addTo(this.map)
  }

  get middle(): Point {
    return pointAt(this.map.getCenter())
  }

  /** What is in view. */
  get view(): Box {
    const bounds = this.map.getBounds()
    return [pointAt(bounds.getSouthWest()), pointAt(bounds.getNorthEast())]
  }

  /** Moves there without another zoom. */
  moveTo(place: Point): void {
    this.map.panTo(place)
  }

  zoomBy(steps: number): void {
    this.map.setZoom(this.map.getZoom() + steps)
  }

  /** Tells where the pointer is now and goes, or the middle while the map is moved by key, until it is ended. */
  follow(moved: (place: Point) => void): () => void {
    const to = (place: Point) => moved((this.pointer = place))
    const pointer = ({ latlng }: LeafletMouseEvent) => to(pointAt(latlng))
    const middle = () => to(this.middle)
    this.map.on({ mousemove: pointer, click: pointer, move: middle })
    to(this.pointer ?? this.middle)
    return () => void this.map.off({ mousemove: pointer, click: pointer, move: middle })
  }

  /** Whether two places can't be told apart by a finger. */
  touch(a: Point, b: Point): boolean {
    return this.map.latLngToContainerPoint(a).distanceTo(this.map.latLngToContainerPoint(b)) < 22
  }

  /** Looks at a place, or at all of the places; with a zoom at their middle from there. */
  lookAt(places: readonly Point[] | Box, zoom?: number): void {
    this.lookedAt = [places, zoom]
    this.look()
  }

  private look(): void {
    const [places, zoom] = this.lookedAt
    if (!places.length) return
    if (zoom !== undefined || places.length === 1) {
      const near = Math.min(zoom ?? ALONE, this.ground.nearest)
      this.map.setView(middleOf(places), near, { animate: false })
    } else {
      const [south, north] = boxOf(places)
      this.map.fitBounds(latLngBounds(south, north), { ...this.margins, maxZoom: ALONE, animate: false })
    }
    this.looked = this.position
  }

  private get position(): string {
    return `${this.map.getCenter()} ${this.map.getZoom()}`
  }

  /** Keeps markers clear of the controls. */
  private get margins(): FitBoundsOptions {
    const { x, y } = this.map.getSize()
    if (this.options.fixed || Math.min(x, y) < 300) return { padding: [28, 28] }
    return { paddingTopLeft: [32, 104], paddingBottomRight: [76, 76] }
  }

  close(): void {
    this.sizes.disconnect()
    this.map.remove()
  }
}

const pointAt = ({ lat, lng }: Point): Point => ({ lat, lng })

type Joined = FeatureGroup & { addLayers(markers: Marker[]): void }

function clusters(): Joined {
  return new MarkerClusterGroup({
    maxClusterRadius: (zoom: number) => (zoom < ALONE ? 64 : 1),
    iconCreateFunction: (cluster) => clusterPin(cluster.getChildCount(), isStack(cluster.getBounds())),
    clusterLabel: (cluster) => `${cluster.getChildCount()} places close together`,
    showCoverageOnHover: false,
    chunkedLoading: true,
    chunkInterval: 40,
    spiderfyDistanceMultiplier: 1.4,
    spiderLegPolylineOptions: { className: 'map-leg', weight: 1.5 },
  }) as unknown as Joined
}

/** Narrower maps have no room for all numbers of a country. */
const NARROW = 600

/** Numbers that would cover each other on a phone become their sum, until somebody comes nearer. */
function sums(map: Map): Joined {
  const sumOf = (cluster: MarkerCluster) =>
    (cluster.getAllChildMarkers() as PinMarker[]).reduce((sum, { shown }) => sum + Number(shown.label), 0)
  return new MarkerClusterGroup({
    maxClusterRadius: () => (map.getSize().x < NARROW ? 34 : 1),
    iconCreateFunction: (cluster) => clusterPin(sumOf(cluster), false),
    clusterLabel: (cluster) => `${sumOf(cluster)} at ${cluster.getChildCount()} places close together`,
    showCoverageOnHover: false,
  }) as unknown as Joined
}

function isStack(bounds: LatLngBounds): boolean {
  return bounds.getSouthWest().equals(bounds.getNorthEast())
}

function pathOf(shape: MapShape): Path {
  const { colour = 'slate', fill, stroke, density, title } = shape
  const look: PathOptions = {
    className: (fill ?? stroke) ? '' : `map-shape ${shape.kind} ${colour}`,
    ...(fill && { fillColor: fill }),
    ...(stroke && { color: stroke }),
    fillOpacity: density ?? 0.3,
    weight: shape.kind === 'line' ? 4 : 1,
    interactive: shape.item !== undefined,
    bubblingMouseEvents: false,
  }
  const path = layerOf(shape, look)
  if (title) path.bindTooltip(document.createTextNode(title) as unknown as HTMLElement, { sticky: true })
  return path
}

function layerOf(shape: MapShape, look: PathOptions): Path {
  switch (shape.kind) {
    case 'circle':
      return circle(shape.center, { ...look, radius: shape.radius })
    case 'rectangle':
      return rectangle(latLngBounds(...shape.points), look)
    case 'line':
      return polyline(shape.points, { ...look, fill: false })
    case 'polygon':
      return polygon(shape.points as Point[], look)
  }
}

/** Lets people come to a shape and choose it by key. */
function makeButton(element: Element, name: string, press: () => void): void {
  for (const [attribute, value] of Object.entries({ tabindex: '0', role: 'button', 'aria-label': name })) {
    element.setAttribute(attribute, value)
  }
  element.addEventListener('keydown', (event) => (event as KeyboardEvent).key === 'Enter' && press())
}

/** Where the window of a shape stands. */
function anchorOf(shape: MapShape): Point {
  return shape.kind === 'circle' ? shape.center : shape.points.flat()[0]
}

/** Whoever scrolls a page past a map means the page, until they have pressed the map or use two fingers. */
function leavesToPage(map: HTMLElement, event: WheelEvent | TouchEvent): boolean {
  const isMeant = event.ctrlKey || ('touches' in event && event.touches.length > 1)
  if (isMeant || map.matches(':focus-within')) return false
  if ((event.target as Element).closest('.leaflet-marker-draggable')) return false
  const above = (inner: Element) => inner.parentElement ?? (inner.getRootNode() as ShadowRoot).host
  for (let around = above(map); around; around = above(around)) {
    const { overflowY, position } = getComputedStyle(around)
    const scrolls = around === document.documentElement || /auto|scroll/.test(overflowY)
    // A page that hardly moves is there for its map.
    if (scrolls && around.scrollHeight - around.clientHeight > map.clientHeight / 2) return true
    // The page lies behind it.
    if (position === 'fixed') return false
  }
  return false
}
