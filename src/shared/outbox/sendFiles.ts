import { address, constanObject } from '@/core/addresses'
import { same } from '@/core/compare'
import { FailedRequest, webRequestObject } from '@/core/requests'
import { WebRequestType } from '@/core/requestTypes'
import { dropFiles, fileTables, hasReport } from './files'
import { change, contentOf, readQueue, type Queue } from './queue'
import { isAnswered, mayGo, reasonOf, sender } from './sender'
import type { FileRow } from './types'

/** How often a file is tried before it waits for the next time. */
const TRIES = 4
const AT_ONCE = 3

/** Uploads the files of all reports that the server has. One that it doesn't take stays, and holds up no other. */
export async function sendFilesToServer(): Promise<void> {
  const user = sender()
  const queue = await readQueue()
  const waiting = fileTables
    .flatMap((table) => queue[table])
    .filter((file) => hasReport(file) && same(file.userId, user))
    // What was refused before, such as a long video, keeps nothing new waiting.
    .sort((a, b) => Number(a.refusal !== undefined) - Number(b.refusal !== undefined))
    .values()
  let ended = false
  const work = async () => {
    for (const file of waiting) {
      if (ended) return
      ended = !(await sendFile(file, user))
    }
  }
  await Promise.all(Array.from({ length: AT_ONCE }, work))
}

/** Tells whether it makes sense to go on with others. */
async function sendFile(file: FileRow, user: string): Promise<boolean> {
  for (let tries = 1; mayGo(user); tries++) {
    try {
      const content = await contentOf(file)
      if (!content) return true
      // Somebody else may have signed in during the reading.
      if (!mayGo(user)) return false
      await upload(file, content)
      await change((queue) => dropFiles(queue, (other) => other.filePath === file.filePath))
      return true
    } catch (failure) {
      const reason = await reasonOf(failure)
      if (failure instanceof FailedRequest && failure.status === 401) return false
      const final = isAnswered(failure) && failure.status < 500
      if (!mayGo(user) || (!final && tries < TRIES)) continue
      await change((queue) => refuse(queue, file, reason))
      return true
    }
  }
  return false
}

async function upload(file: FileRow, content: Blob): Promise<void> {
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

function refuse(queue: Queue, { filePath }: FileRow, refusal: string): void {
  for (const table of fileTables) {
    queue[table] = queue[table].map((file) => (file.filePath === filePath ? { ...file, refusal } : file))
  }
}
