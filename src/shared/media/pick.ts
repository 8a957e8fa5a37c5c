import { spinner } from '@/core/spinner'
import { imageService } from './camera'
import { extensionOf, mediaItem, type MediaItem } from './items'

export type Source = 'camera' | 'library' | 'video' | 'file'

export interface Picked {
  items: MediaItem[]
  /** Endings of files that may not be added, each with its dot. */
  refused: string[]
  /** Names of files without content. */
  empty: string[]
}

export interface Wanted {
  /** Endings in lower case, without their dots; any file without them. */
  extensions?: readonly string[]
  many?: boolean
}

const takers = {
  camera: imageService.getCameraImage,
  library: imageService.getMediaImage,
  video: imageService.getVideoImage,
}

/** Lets the person take or choose something; null when they think better of it. */
export async function pick(source: Source, wanted: Wanted): Promise<Picked | null> {
  if (source === 'file') {
    const files = await chooseFiles(wanted)
    // A video takes a while, and whoever left the page meanwhile would lose it.
    return files.length ? spinner.during(() => itemsOf(files, wanted.extensions)) : null
  }
  const item = await takers[source]()
  return item && { items: [item], refused: [], empty: [] }
}

export async function itemsOf(files: File[], extensions?: readonly string[]): Promise<Picked> {
  const isAllowed = ({ name }: File) => !extensions || extensions.includes(extensionOf(name))
  const allowed = files.filter(isAllowed)
  const refused = files.filter((file) => !isAllowed(file))
  return {
    items: await Promise.all(allowed.filter(({ size }) => size).map(mediaItem)),
    refused: [...new Set(refused.map(({ name }) => `.${extensionOf(name)}`))],
    empty: allowed.filter(({ size }) => !size).map(({ name }) => name),
  }
}

/** The browser's own choice of files; none when it is closed again. */
function chooseFiles({ extensions, many = false }: Wanted): Promise<File[]> {
  const input = document.createElement('input')
  Object.assign(input, {
    type: 'file',
    hidden: true,
    multiple: many,
    accept: extensions?.map((extension) => `.${extension}`).join() ?? '',
  })
  document.body.append(input)
  return new Promise((resolve) => {
    const finish = () => {
      input.remove()
      resolve([...(input.files ?? [])])
    }
    input.addEventListener('change', finish)
    input.addEventListener('cancel', finish)
    input.click()
  })
}
