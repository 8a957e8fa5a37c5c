/** Faces of invented people, drawn in place of photos. */
export interface Face {
  /** From light to dark. */
  skin: number
  /** Keys of the choices that the record has. */
  hair: number
  /**
   * Keys without an entry in `beards`, such as 0 and 1, leave the chin bare.
   */
  beard: number
  cut: (typeof cuts)[number]
  glasses: boolean
  /** The colour of what they wear. */
  top: number
  /** A camera saw no more than the outline. */
  outline: boolean
}

/**
 * `faceContent` stores the place in this list, not the name. Moving an entry would change the
 * faces already stored, so new cuts belong at the end.
 */
const cuts = ['short', 'long', 'bun', 'bald', 'cap', 'hood'] as const
const skins = ['#f1cdb0', '#e0ac84', '#c68a5e', '#96603c', '#6b4229']
const hairs = [
  '#2b2320',
  '#1f1b1a',
  '#5d3f2b',
  '#cfa764',
  '#a4502a',
  '#8e9296',
  '#dcdcd8',
  '#3f7f93',
  '#5d3f2b',
]
const tops = ['#5d6d7b', '#24384a', '#7a2f35', '#3f6349', '#8a7a5c', '#2f5f7d', '#15181b']

/**
 * The key of a hair colour that only the head has: eyebrows and beard fall back to the first of
 * `hairs`.
 */
const DYED = 7

/** What the table of pictures has in place of a file's name. */
const FACE = 'face '
export const isFace = (content: string) => content.startsWith(FACE)
/**
 * Skin 2, hair 4, no beard, a cap, no glasses, top 5 and an outline give `face 2-4-0-4-0-5-1`. As
 * the hyphen separates the parts, none of the numbers may be negative.
 */
export const faceContent = ({ skin, hair, beard, cut, glasses, top, outline }: Face) =>
  FACE + [skin, hair, beard, cuts.indexOf(cut), Number(glasses), top, Number(outline)].join('-')

const path = (d: string, look: string) => `<path d="${d}" ${look}/>`
const filled = (d: string, colour: string) => path(d, `fill="${colour}"`)
const line = (d: string, colour: string, width: number) =>
  path(d, `fill="none" stroke="${colour}" stroke-width="${width}" stroke-linecap="round"`)

const SHOULDERS = 'M24 400C30 326 86 300 152 288H248C314 300 370 326 376 400Z'
const HEAD = 'M132 168C132 104 160 78 200 78S268 104 268 168C268 240 236 276 200 276S132 240 132 168Z'
const FRINGE =
  'M126 186C116 92 148 60 200 60S284 92 274 186C270 150 258 128 242 116C214 130 178 128 154 118C140 132 130 152 126 186Z'
const JAW =
  'M133 192C136 262 166 284 200 284S264 262 267 192C258 220 246 230 226 224C214 216 186 216 174 224C154 230 142 220 133 192Z'

/** An SVG. */
export function drawnFace(content: string): string {
  // Must take the parts in the order in which `faceContent` joins them. All of them are numbers
  // now, which is why the two flags are compared with 1 further down.
  const [skin, hairColour, beard, cut, glasses, top, outline] = content
    .slice(FACE.length)
    .split('-')
    .map(Number)
  const hair = hairs[hairColour] ?? hairs[0]
  const bristle = hairColour === DYED ? hairs[0] : hair
  const cloth = tops[top] ?? tops[0]
  const behind: Partial<Record<Face['cut'], string>> = {
    long: filled('M116 306C98 210 104 60 200 60S302 210 284 306C262 322 138 322 116 306Z', hair),
    bun: `<circle cx="200" cy="58" r="32" fill="${hair}"/>`,
    hood: filled('M88 330C70 120 128 34 200 34S330 120 312 330Z', cloth),
  }
  // The cap takes its colour two places after that of the clothes, going round at the end of
  // `tops`: 5 leads to (5 + 2) % 7 = 0.
  const above: Record<Face['cut'], string> = {
    short: filled(FRINGE, hair),
    long: filled(FRINGE, hair),
    bun: filled(FRINGE, hair),
    bald: '',
    cap:
      filled('M124 156C124 84 156 58 200 58S276 84 276 156Z', tops[(top + 2) % tops.length]) +
      filled('M116 148H304C312 148 310 168 300 168H122C114 168 112 148 116 148Z', '#15181b'),
    hood: path(
      'M100 316C80 120 130 46 200 46S320 120 300 316L262 296C282 160 252 96 200 96S118 160 138 296Z',
      `fill="${cloth}" stroke="#0003" stroke-width="3"`,
    ),
  }
  const head =
    `<rect x="166" y="230" width="68" height="80" rx="30" fill="${skins[skin]}"/>` +
    filled('M166 268C188 286 212 286 234 268V284C214 304 186 304 166 284Z', '#0002') +
    `<g fill="${skins[skin]}"><circle cx="131" cy="184" r="14"/><circle cx="269" cy="184" r="14"/></g>` +
    filled(HEAD, skins[skin])
  const beards: Record<number, string | undefined> = {
    2: path(JAW, `fill="${bristle}" opacity=".25"`),
    3: filled('M164 230C184 212 216 212 236 230C216 226 184 226 164 230Z', bristle),
    4: path(JAW, `fill="${bristle}" opacity=".8"`),
    5: filled(JAW, bristle) + filled('M150 262C170 322 230 322 250 262Z', bristle),
  }
  const features =
    '<g fill="#2a2320"><ellipse cx="172" cy="182" rx="6" ry="5"/><ellipse cx="228" cy="182" rx="6" ry="5"/></g>' +
    line('M157 164Q171 155 187 162M213 162Q229 155 243 164', bristle, 6) +
    line('M202 182L194 210H207', '#0004', 4) +
    line('M180 240Q200 246 220 240', '#0007', 5)
  const lenses =
    '<g fill="#fff3" stroke="#15181b" stroke-width="5"><rect x="147" y="166" width="46" height="33" rx="10"/>' +
    '<rect x="207" y="166" width="46" height="33" rx="10"/><path d="M193 178H207"/></g>'
  // A number without a cut, or one that can't be read, is drawn with short hair.
  const style = cuts[cut] ?? 'short'
  // Later shapes cover earlier ones. Long hair, a bun or the back of a hood must therefore come
  // before shoulders and head, and the fringe, cap or front of the hood after the face and
  // glasses.
  const drawn = [
    behind[style],
    filled(SHOULDERS, cloth),
    head,
    beards[beard],
    features,
    glasses === 1 && lenses,
    above[style],
  ]
  // Leaves out what this face doesn't have. Without the filter, `join` would write the word false
  // into the SVG for somebody without glasses.
  const person = drawn.filter(Boolean).join('')
  // One colour for everything leaves the outline.
  const shade =
    '<filter id="shade"><feColorMatrix values="0 0 0 0 .3 0 0 0 0 .36 0 0 0 0 .42 0 0 0 1 0"/></filter>'
  // Background and lines stay outside the filtered group and keep their colours in an outline. The
  // view is 360 wide and high, so it cuts 20 off either side and 40 off the bottom, where the
  // shoulders run on to 400.
  return (
    `<svg xmlns="http://www.w3.org/2000/svg" viewBox="20 0 360 360"><rect width="400" height="400" fill="#d5dce2"/>` +
    line('M0 104H400M0 320H400M110 0V104M300 104V320', '#0000000d', 4) +
    (outline === 1 ? `${shade}<g filter="url(#shade)">${person}</g>` : person) +
    '</svg>'
  )
}
