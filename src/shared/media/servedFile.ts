import { saveFile } from '@/core/device/files'
import { webRequestObject } from '@/core/requests'
import { spinner } from '@/core/spinner'

/** A file that the server has. Only the file itself counts as one, never what is told in its place. */
export const fetchFile = (url: string) => webRequestObject.getDownloadedLink('GET', url, 'downloadPDF')

/** A name to save a file under: never a path. */
export const nameToSave = (name: string) => name.split(/[/\\]/).pop() || 'file'

/** Fetches a file and hands it to the person under its name. Mostly what was pressed says that it is on its way. */
export async function download(url: string, name: string, covers = false): Promise<void> {
  const file = await spinner.during(() => fetchFile(url), `Getting ${name}`, covers)
  await saveFile(file, nameToSave(name))
}
