import { Icon, Marker, type Map as LeafletMap } from 'leaflet'
import type { MapMarker } from './content'

/** How an icon lies on its place: its size and the point of it that is the place, from the top left corner. */
const PIN = { iconSize: [40, 44], iconAnchor: [20, 42], popupAnchor: [0, -38] } as const
const DISC = { iconSize: [44, 44], iconAnchor: [22, 22], popupAnchor: [0, -22] } as const

const DROP = 'M16 1C8 1 2 7 2 15c0 10 14 24 14 24s14-14 14-24C30 7 24 1 16 1Z'
const SVG = 'http://www.w3.org/2000/svg'

function drawn(path: string, viewBox: string): SVGSVGElement {
  const svg = document.createElementNS(SVG, 'svg')
  svg.setAttribute('viewBox', viewBox)
  svg.append(document.createElementNS(SVG, 'path'))
  svg.firstElementChild!.setAttribute('d', path)
  return svg
}

function bold(text: string): HTMLElement {
  const element = document.createElement('b')
  element.textContent = text
  return element
}

/** Makes its element when a marker comes into view; texts stay texts. */
class PinIcon extends Icon {
  constructor(
    private readonly name: string,
    private readonly content: () => Node[],
    disc = false,
  ) {
    // The kit keeps what it changes nowhere else.
    super({ ...(disc ? DISC : PIN), iconUrl: '' } as never)
  }

  override createIcon(): HTMLElement {
    const element = document.createElement('div')
    element.className = `leaflet-marker-icon map-pin ${this.name}`
    element.append(...this.content())
    const { iconSize, iconAnchor } = this.options as unknown as typeof PIN
    element.style.cssText = `width:${iconSize[0]}px;height:${iconSize[1]}px;margin:${-iconAnchor[1]}px 0 0 ${-iconAnchor[0]}px`
    return element
  }

  override createShadow(): HTMLElement {
    return null as never
  }
}

const icons = new Map<string, PinIcon>()

/** The icon of a marker; markers that look the same share it. */
function pinOf({ colour = 'slate', symbol = '', label = '' }: MapMarker): PinIcon {
  const key = [colour, symbol, label].join('\n')
  const known = icons.get(key)
  if (known) return known
  const [path = '', viewBox = '0 0 24 24'] = symbol.split('|')
  const icon = label
    ? new PinIcon(`number ${colour}`, () => [bold(label)], true)
    : new PinIcon(colour, () => [
        drawn(DROP, '0 0 32 40'),
        symbol ? drawn(path, viewBox) : document.createElement('i'),
      ])
  if (icons.size > 500) icons.clear()
  icons.set(key, icon)
  return icon
}

export const ringOf = ({ colour = 'slate' }: MapMarker) => new PinIcon(`ring ${colour}`, () => [], true)

/** The icon of markers that stand too close to be told apart; `stacked` are those at one place. */
export function clusterPin(count: number, stacked: boolean): PinIcon {
  const size = count < 10 ? 'few' : count < 100 ? 'some' : 'many'
  const text = count < 10_000 ? String(count) : `${Math.floor(count / 1000)}k`
  return stacked
    ? new PinIcon('slate', () => [drawn(DROP, '0 0 32 40'), bold(text)])
    : new PinIcon(`number ${size}`, () => [bold(text)], true)
}

export class PinMarker extends Marker {
  constructor(readonly shown: MapMarker) {
    super(shown, { icon: pinOf(shown), title: shown.title, draggable: shown.draggable, riseOnHover: true })
  }

  override onAdd(map: LeafletMap): this {
    super.onAdd(map)
    if (this.shown.title) this.getElement()?.setAttribute('aria-label', this.shown.title)
    return this
  }
}
