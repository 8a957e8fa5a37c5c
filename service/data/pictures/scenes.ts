import type { Type } from '../fixed/classification'

/** What somebody on the spot would take photos of, drawn in their place. */
const photos: Partial<Record<Type, Scene[]>> = {
  theft: ['shelf', 'bag', 'camera'],
  fraud: ['camera'],
  criminalDamage: ['glass', 'camera'],
  antiSocialBehaviour: ['camera'],
  disturbance: ['camera'],
  spillage: ['floor'],
  slipOrFall: ['floor'],
  vehicle: ['car'],
  suspiciousItem: ['bag'],
}

export const scenesOf = (type: Type): Scene[] => photos[type] ?? []

type Scene = keyof typeof scenes

const box = (x: number, y: number, width: number, height: number, colour: string, round = 0) =>
  `<rect x="${x}" y="${y}" width="${width}" height="${height}" rx="${round}" fill="${colour}"/>`
const shape = (d: string, colour: string) => `<path d="${d}" fill="${colour}"/>`
const line = (d: string, colour: string, width: number) =>
  `<path d="${d}" fill="none" stroke="${colour}" stroke-width="${width}" stroke-linecap="round"/>`

const room = (wall: string, ground: string) => box(0, 0, 400, 300, wall) + box(0, 210, 400, 90, ground)
const goods = ['#7a2f35', '#2f5f7d', '#cfa764', '#3f6349', '#8e9296', '#a4502a']

const scenes = {
  /** Goods on three boards, with a gap where some were taken. */
  shelf: () =>
    box(0, 0, 400, 300, '#e4e0d8') +
    [20, 112, 204]
      .map((top, row) => {
        const things = Array.from({ length: 9 }, (_, place) =>
          row === 1 && place > 2 && place < 7
            ? ''
            : box(18 + place * 41, top + 14, 33, 62, goods[(place + row) % goods.length], 4) +
              box(23 + place * 41, top + 34, 23, 16, '#ffffffb0', 2),
        )
        return things.join('') + box(0, top + 76, 400, 10, '#8a7a5c')
      })
      .join(''),
  /** A bag on the ground with things that stick out of it. */
  bag: () =>
    room('#cdd5db', '#9aa5ad') +
    shape('M92 252H320L326 264H86Z', '#0003') +
    box(150, 92, 36, 70, goods[0], 4) +
    box(194, 78, 30, 84, goods[1], 4) +
    box(232, 100, 38, 62, goods[2], 4) +
    shape('M104 138H306L320 256H92Z', '#24384a') +
    line('M150 140C150 188 258 188 258 140', '#5d6d7b', 8),
  /** A corridor as a camera at its ceiling sees it. */
  camera: () =>
    box(0, 0, 400, 300, '#7d8a94') +
    shape('M0 300L150 96H250L400 300Z', '#a9b4bc') +
    shape('M0 0H400L250 96H150Z', '#5d6a74') +
    box(150, 96, 100, 60, '#c9d2d8') +
    box(26, 120, 58, 130, '#4a5761') +
    box(318, 120, 58, 130, '#4a5761') +
    '<circle cx="208" cy="138" r="11" fill="#15181b"/>' +
    shape('M188 214L194 156Q208 146 222 156L228 214Z', '#24384a') +
    line('M202 212L198 250M214 212L220 250', '#15181b', 10) +
    '<text x="14" y="286" font-family="monospace" font-size="16" fill="#fff">CAM 14</text>',
  /** A broken pane. */
  glass: () =>
    box(0, 0, 400, 300, '#5d6d7b') +
    box(60, 24, 280, 252, '#b9d3de', 4) +
    shape('M168 96L214 74L252 112L246 170L196 192L152 156Z', '#24384a') +
    line(
      'M168 96L96 40M214 74L226 26M252 112L338 70M246 170L324 250M196 192L180 274M152 156L62 190M252 112L338 140',
      '#fff',
      3,
    ) +
    line('M200 24V60M60 150H120', '#ffffff80', 2),
  /** A puddle beside a sign that warns of it. */
  floor: () =>
    room('#dfe4e8', '#c2b8a6') +
    line('M0 240H400M90 210L40 300M210 210V300M320 210L370 300', '#0000001a', 2) +
    '<ellipse cx="178" cy="256" rx="118" ry="24" fill="#7fb0c8" opacity=".75"/>' +
    '<ellipse cx="146" cy="250" rx="40" ry="6" fill="#fff" opacity=".6"/>' +
    shape('M288 130H326L350 256H264Z', '#f2b632') +
    shape('M307 158L328 204H286Z', '#15181b'),
  /** A car across two bays. */
  car: () =>
    room('#aab4bb', '#6b757d') +
    line('M60 300L110 214M210 300V214M360 300L310 214', '#fff', 5) +
    shape('M96 196L128 140Q134 130 148 130H252Q264 130 272 140L304 196Z', '#2f5f7d') +
    shape('M120 190L142 146H256L280 190Z', '#cfe0e8') +
    box(82, 190, 236, 56, '#2f5f7d', 14) +
    box(160, 214, 80, 18, '#f4e9a8', 3) +
    box(100, 240, 34, 24, '#15181b', 6) +
    box(266, 240, 34, 24, '#15181b', 6),
}

/** What the table of files has in place of the name of a content. */
const SCENE = 'scene-'
export const sceneContent = (scene: Scene) => SCENE + scene

/** An SVG, if the content is that of a scene. */
export function drawnScene(content: string): string | undefined {
  const draw = content.startsWith(SCENE) && scenes[content.slice(SCENE.length) as Scene]
  return draw
    ? `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 400 300" width="1200" height="900">${draw()}</svg>`
    : undefined
}
