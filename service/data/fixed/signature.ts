import { readFileSync } from 'node:fs'

const picture = readFileSync(new URL('signature.png', import.meta.url))

/** What people drew who signed something in the first data, as a data address. */
export const drawnSignature = `data:image/png;base64,${picture.toString('base64')}`
