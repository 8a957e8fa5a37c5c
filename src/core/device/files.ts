import { getUniqueId } from '../ids'
import { log } from '../log'
import { platform } from './platform'

/** Hands a file to the person: a browser downloads it, a device keeps it among the documents and shows it. */
export async function saveFile(file: Blob, name: string): Promise<void> {
  if (platform.name === 'browser') return download(file, name)
  const [{ Filesystem, Directory }, { FileViewer }] = await Promise.all([
    import('@capacitor/filesystem'),
    import('@capacitor/file-viewer'),
  ])
  const directory = Directory.Documents
  const plain = name.replace(/[/\\:]/g, '_')
  const taken = await Filesystem.stat({ path: plain, directory }).then(
    () => true,
    () => false,
  )
  const path = taken ? `${getUniqueId()} ${plain}` : plain
  const data = (await dataAddress(file)).replace(/^.*?,/, '')
  const { uri } = await Filesystem.writeFile({ path, directory, data })
  await FileViewer.openDocumentFromLocalPath({ path: uri }).catch(() =>
    log.message('No viewer for a saved file'),
  )
}

function download(file: Blob, name: string): void {
  const link = document.createElement('a')
  link.href = URL.createObjectURL(file)
  link.download = name
  link.click()
  setTimeout(() => URL.revokeObjectURL(link.href), 60_000)
}

/** The whole file as an address that holds it. */
export function dataAddress(file: Blob): Promise<string> {
  return new Promise((resolve, reject) => {
    const reader = new FileReader()
    reader.onload = () => resolve(reader.result as string)
    reader.onerror = () => reject(reader.error)
    reader.readAsDataURL(file)
  })
}

const outside = ['http:', 'https:', 'mailto:', 'tel:', 'sms:']

/** Opens an address outside the application, in the system's own browser. Anything but a plain link is left alone. */
export function openOutside(address: string): void {
  const target = platform.name === 'browser' ? '_blank' : '_system'
  const link = Object.assign(document.createElement('a'), { href: address, target, rel: 'noopener' })
  if (outside.includes(link.protocol)) link.click()
}
