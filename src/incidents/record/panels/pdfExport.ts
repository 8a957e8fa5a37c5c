import { address, constanObject } from '@/core/addresses'
import type { Id } from '@/core/ids'
import { Loaded } from '@/core/loaded'
import { modules } from '@/core/modules'
import { webRequestObject } from '@/core/requests'
import { CommsAndTaskWebRequestType as types } from '@/core/requestTypes'
import { tell } from '@/ui/notices'
import { Sent } from '@/shared/forms/entries/entry'
import { download } from '@/shared/media/servedFile'
import type { Template } from '../templates'
import { Panel } from './panel'

export interface ExportedPdf {
  generatedPdfId: Id
  documentId: Id
  fileName: string
  dateCreatedWithTime: string
  generatedByFirstName: string
  generatedByLastName: string
}

const EXPORT_LIST = 123456789
/** How often the list is asked for a document that the server still makes. */
const PAUSE = 10_000
const MOST_PAUSES = 60

/** Making documents of the incident, and those that were made. */
export class PdfExport extends Panel {
  readonly files = new Loaded((signal) => this.listFiles(signal))
  /** A document is being made. */
  waiting = false

  /** Has a document made and waits until it is listed. */
  async make({ id_it }: Template): Promise<void> {
    if (this.waiting) return
    this.waiting = true
    await this.act('make', async () => {
      const known = (await this.listFiles()).map(({ generatedPdfId }) => String(generatedPdfId))
      const url = address(constanObject.GenratePdfExport, modules.incidentReport, this.incident().id)
      await webRequestObject.postRequest(
        'GET',
        url,
        { doc_id: id_it, ...Sent.once() },
        types.GenratePdfExport,
      )
      for (let pauses = 0; !(await this.hasOther(known)); pauses++) {
        if (pauses === MOST_PAUSES)
          throw new Error('This PDF takes very long. Please look for it here later.')
        await new Promise<void>((done) => this.after(PAUSE, done))
      }
      tell('The PDF is ready.', 'success')
    })
    this.waiting = false
    // It may be there although no answer came.
    void this.files.refresh()
  }

  /** Whether a document is listed beside those that were there before. */
  private async hasOther(known: string[]): Promise<boolean> {
    return (await this.listFiles()).some(({ generatedPdfId }) => !known.includes(String(generatedPdfId)))
  }

  async download({ generatedPdfId, documentId, fileName }: ExportedPdf): Promise<void> {
    const url = address(constanObject.GET_FILE, {
      pdf_id: generatedPdfId,
      module: modules.incidentReport,
      item: this.incident().id,
      doc_id: documentId,
    })
    await this.act(generatedPdfId, () => download(url, fileName))
  }

  private async listFiles(signal = this.signal): Promise<ExportedPdf[]> {
    const url = address(constanObject.getExportList, modules.incidentReport, this.incident().id)
    const answer = await webRequestObject.postRequest<{ pdfFileList?: ExportedPdf[] }>(
      'GET',
      url,
      null,
      EXPORT_LIST,
      { signal },
    )
    return answer.pdfFileList ?? []
  }
}
