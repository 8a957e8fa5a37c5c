import { openOutside, saveFile } from '@/core/device/files'
import { isOurs } from '@/core/session'
import { download } from './servedFile'

/** Hands a file to the person. Only what lies elsewhere opens in the system's browser, which remembers its address. */
export async function openFile(source: Blob | string, title: string): Promise<void> {
  if (source instanceof Blob) await saveFile(source, title)
  else if (isOurs(source)) await download(source, title, true)
  else openOutside(source)
}
