import { webRequestObject } from '@/core/requests'
import type { Sent } from '@/shared/forms/entries/entry'

/** The storage service takes a file in two steps: it names an address for it, then the file goes there. */
export const ImportCsvService = {
  /** The names that the columns of a kind of file must have, in their order. */
  async getCsvHeaders(url: string): Promise<string[]> {
    const names = await webRequestObject.postAWSFetchRequest<string[] | Record<string, string>>(
      'GET',
      url,
      {},
      50065,
      { progress: true },
    )
    return Object.values(names)
  },

  uploadCsvFetch(url: string, fileName: string, sent: Sent): Promise<{ url: string }> {
    const announced = JSON.stringify({ fileName, contentType: 'text/csv', ...sent })
    return webRequestObject.postAWSFetchRequest('POST', url, announced, 50063, { progress: true })
  },

  uploadCsvPut(url: string, csv: Blob): Promise<void> {
    return webRequestObject.postAWSPutRequest(url, csv, 50064, { progress: true })
  },
}
