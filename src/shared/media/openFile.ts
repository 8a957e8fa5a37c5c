import { openOutside, saveFile } from '@/core/device/files'

/** Lets the device open a file, or the system's browser its address. */
export async function openFile(source: Blob | string, title: string): Promise<void> {
  if (source instanceof Blob) await saveFile(source, title)
  else openOutside(source)
}
