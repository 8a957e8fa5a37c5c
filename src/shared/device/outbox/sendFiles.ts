import { address, constanObject } from '@/core/addresses'
import { same } from '@/core/compare'
import { webRequestObject } from '@/core/requests'
import { WebRequestType } from '@/core/requestTypes'
import { tell } from '@/ui/notices'
import { dropFiles, fileTables, hasReport } from './files'
import { change, contentOf, readQueue, type Queue } from './queue'
import { FAULTS, heldBy, inTurn, isDue, mayGo, sender, verdictOn } from './sender'
import type { FileRow, Held } from './types'

const AT_ONCE = 3
/** In milliseconds. What takes longer has the line for itself: among several, a short moment of network carries none. */
const QUICK = 2000
/** After so many milliseconds without a move, an upload holds up no other. */
const STILL = 10_000

type SizedFile = FileRow & { size: number }

interface Underway {
  ending: Promise<unknown>
  size: number
  /** When something of it last went out. */
  moved: number
}

/** The files that this page is uploading, each until it has been tried. */
const underway = new Map<string, Underway>()

interface WantedFiles {
  /** Also what was refused or rests a while. */
  everything: boolean
  /** Resolves when there may be new files. They don't wait for uploads that stand still. */
  awaited: Promise<void>
  /** Called after each file. */
  onEnd: () => unknown
}

/** Uploads the files of all reports that the server has. One that doesn't get through stays, and holds up no other. */
export async function sendFilesToServer({ everything, awaited, onEnd }: WantedFiles): Promise<void> {
  const user = sender()
  const queue = await readQueue()
  const files = fileTables
    .flatMap((table) => queue[table])
    .filter((file) => hasReport(file) && same(file.userId, user) && !underway.has(file.filePath))
    .filter((file) => everything || isDue(file))
  let faults = 0
  let isHandedOver = false
  const handingOver = awaited.then(() => (isHandedOver = true))
  /** What the last file got through with, in bytes per millisecond. */
  let speed = 0
  const begin = (file: SizedFile) => {
    const begun = performance.now()
    const way: Underway = { ending: Promise.resolve(), size: file.size, moved: begun }
    const send = async () => {
      const end = await sendFile(file, user, () => (way.moved = performance.now()))
      faults = end === 'ended' ? FAULTS : end === 'failed' ? faults + 1 : 0
      speed = end === 'sent' ? file.size / (performance.now() - begun) : 0
    }
    way.ending = send().finally(() => {
      underway.delete(file.filePath)
      onEnd()
    })
    underway.set(file.filePath, way)
  }
  const endings = () => [...underway.values()].map(({ ending }) => ending)
  for (const file of inTurn(await smallFirst(files))) {
    while (!isHandedOver && !hasRoomFor(file, speed)) await Promise.race([...endings(), handingOver, pause()])
    if (isHandedOver || faults >= FAULTS) break
    begin(file)
  }
  await Promise.race([Promise.all(endings()), handingOver])
}

/** Whether a file may go beside those on their way, of which the last got through with some speed. */
function hasRoomFor({ size }: SizedFile, speed: number): boolean {
  const moving = [...underway.values()].filter(({ moved }) => performance.now() - moved < STILL)
  // A new photo doesn't wait for a long video.
  const isSmallest = moving.every((other) => size < other.size)
  return moving.length < AT_ONCE && (isSmallest || size < speed * QUICK)
}

async function smallFirst(files: FileRow[]): Promise<SizedFile[]> {
  const sized = files.map(async (file) => ({ ...file, size: (await contentOf(file))?.size ?? 0 }))
  return (await Promise.all(sized)).sort((a, b) => a.size - b.size)
}

const pause = () => new Promise((done) => setTimeout(done, 1000))

async function sendFile(
  file: FileRow,
  user: string,
  onMove: () => void,
): Promise<'sent' | 'refused' | 'failed' | 'ended'> {
  const content = await contentOf(file)
  if (!content) {
    // Another page may have sent it. Otherwise nobody ever can.
    const isLost = await change((queue) => {
      const count = () => fileTables.flatMap((table) => queue[table]).length
      const before = count()
      dropFiles(queue, ({ filePath }) => filePath === file.filePath)
      return count() < before
    })
    if (isLost) tell('A file was lost on this device. Please add it to its report again.', 'failure')
    return 'sent'
  }
  // Somebody else may have signed in during the reading.
  if (!mayGo(user)) return 'ended'
  try {
    await upload(file, content, onMove)
  } catch (failure) {
    const verdict = await verdictOn(failure)
    if (verdict !== 'ended') await change((queue) => mark(queue, file, heldBy(verdict, failure, file)))
    return verdict
  }
  await change((queue) => dropFiles(queue, (other) => other.filePath === file.filePath))
  return 'sent'
}

export async function upload(file: FileRow, content: Blob, onMove?: () => void): Promise<void> {
  const { moduleId, orignalIncidentId, fileType, questionId } = file
  const [question, category] = questionId.split('|')
  const fields = {
    moduleId,
    orignalIncidentId,
    tempId: file.timeStamp,
    type: fileType,
    question_id: question,
    ...(category !== undefined && { category_id: category }),
  }
  await webRequestObject.postRequestBinary(
    'POST',
    address(constanObject.UPLOAD_DO_YOU_HAVE_ANY_FILE_URL, orignalIncidentId),
    'file',
    content,
    WebRequestType.FILE_UPLOAD,
    fields,
    { onMove },
  )
}

function mark(queue: Queue, { filePath }: FileRow, end: Held): void {
  for (const table of fileTables) {
    queue[table] = queue[table].map((file) => (file.filePath === filePath ? { ...file, ...end } : file))
  }
}
