import type { LinkedResource } from '@/shared/registers/incidents/details'
import { download } from '@/shared/media/servedFile'
import { Panel } from './panel'

/** Documents and videos that help with the incident. */
export class Resources extends Panel {
  async download({ id, url = '', file_dwn, title = 'Document' }: LinkedResource): Promise<void> {
    await this.act(`document ${id}`, () => download(url, file_dwn || title))
  }
}
