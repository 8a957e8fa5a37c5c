import { address, constanObject } from '@/core/addresses'
import type { Id } from '@/core/ids'
import { webRequestObject } from '@/core/requests'
import type { LinkedResource } from '@/shared/registers/incidents/details'
import { download, fetchFile } from '@/shared/media/servedFile'
import { Panel } from './panel'

/** Documents and videos that help with the incident. */
export class Resources extends Panel {
  async download({ id, url = '', file_dwn, title = 'Document' }: LinkedResource): Promise<void> {
    await this.act(`document ${id}`, () => download(url, file_dwn || title))
  }
}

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
