import { address, constanObject } from '@/core/addresses'
import type { Id } from '@/core/ids'
import { webRequestObject } from '@/core/requests'
import { fetchFile } from './servedFile'

/** A video of the library, which is fetched as a whole: only who is signed in may see it. */
export async function loadVideo(id: Id): Promise<Blob> {
  const url = address(constanObject.loadVideo, id)
  const { download_url } = await webRequestObject.postRequest<{ download_url: string }>(
    'GET',
    url,
    null,
    'playVideos',
  )
  return fetchFile(download_url)
}
