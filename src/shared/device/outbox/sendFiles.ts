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

/** The files that this page is uploading, each until it has been tried. */
const underway = new Map<string, Promise<unknown>>()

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
  const waiting = inTurn(
    fileTables
      .flatMap((table) => queue[table])
      .filter((file) => hasReport(file) && same(file.userId, user) && !underway.has(file.filePath))
      .filter((file) => everything || isDue(file)),
  ).values()
  let faults = 0
  let isHandedOver = false
  const work = async () => {
    for (const file of waiting) {
      if (isHandedOver || faults >= FAULTS) return
      const sending = sendFile(file, user).finally(() => underway.delete(file.filePath))
      underway.set(file.filePath, sending)
      const end = await sending
      faults = end === 'ended' ? FAULTS : end === 'failed' ? faults + 1 : 0
      onEnd()
    }
  }
  const before = [...underway.values()]
  const free = Math.max(1, AT_ONCE - before.length)
  await Promise.race([
    Promise.all([...before, ...Array.from({ length: free }, work)]),
    awaited.then(() => (isHandedOver = true)),
  ])
}

async function sendFile(file: FileRow, user: string): Promise<'sent' | 'refused' | 'failed' | 'ended'> {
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
    await upload(file, content)
  } catch (failure) {
    const verdict = await verdictOn(failure)
    if (verdict !== 'ended') await change((queue) => mark(queue, file, heldBy(verdict, failure, file)))
    return verdict
  }
  await change((queue) => dropFiles(queue, (other) => other.filePath === file.filePath))
  return 'sent'
}

export async function upload(file: FileRow, content: Blob): Promise<void> {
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
  )
}

function mark(queue: Queue, { filePath }: FileRow, end: Held): void {
  for (const table of fileTables) {
    queue[table] = queue[table].map((file) => (file.filePath === filePath ? { ...file, ...end } : file))
  }
}
