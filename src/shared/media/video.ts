import { address, constanObject } from '@/core/addresses'
import type { Id } from '@/core/ids'
import { webRequestObject } from '@/core/requests'
import { fetchFile } from './servedFile'

/** What the service tells of a video of the library. */
export interface Film {
  /** 1 for a file of the library; any other plays from where it is. */
  source?: Id
  download_url?: string
}

/** The film itself, which the library gives only to who is signed in; of one that lies elsewhere its address. */
export async function loadFilm({ source, download_url = '' }: Film): Promise<Blob | string> {
  return Number(source) === 1 ? fetchFile(download_url) : download_url
}

export const loadVideo = async (id: Id): Promise<Blob | string> =>
  loadFilm(
    await webRequestObject.postRequest<Film>('GET', address(constanObject.loadVideo, id), null, 'playVideos'),
  )
