import { openOutside, saveFile } from '@/core/device/files'
import { isOurs } from '@/core/session'
import { spinner } from '@/core/spinner'
import { download } from './servedFile'

/** Hands a file to the person. Only what lies elsewhere opens in the system's browser, which remembers its address. */
export async function openFile(source: Blob | string, title: string): Promise<void> {
  if (source instanceof Blob) await saveFile(source, title)
  else if (isOurs(source)) await spinner.during(() => download(source, title), `Getting ${title}`)
  else openOutside(source)
}
