import { saveFile } from '@/core/device/files'
import { webRequestObject } from '@/core/requests'
import { spinner } from '@/core/spinner'

/** Fetches a file of the server and hands it to the person. */
export async function downloadFile(url: string, name: string): Promise<void> {
  const file = await spinner.during(
    () => webRequestObject.getDownloadedLink('GET', url, 'downloadPDF'),
    `Getting ${name}`,
    false,
  )
  await saveFile(file, name)
}
