import { same } from '@/core/compare'
import { fileTables, hasReport } from './files'
import { keptForms } from './keptForms'
import { change, readQueue } from './queue'
import type { FileRow } from './types'

/** In milliseconds. Younger ones may belong to a report that somebody is writing. */
const DAY = 86_400_000

const ORPHANED = 'The report that it was added to was never written.'

/**
 * Files whose report closed before the device had kept anything of it. Nobody would ever see or send them; marked as
 * refused, they are shown to their owner, who decides.
 */
export async function markStrays(user: string): Promise<void> {
  const { createIncidentRequest: reports, ...queue } = await readQueue()
  const isStray = (file: FileRow) =>
    !hasReport(file) &&
    file.refusal === undefined &&
    same(file.userId, user) &&
    Number(file.timeStamp) < Date.now() - DAY &&
    !reports.some(({ temp_id }) => temp_id === file.incidentTempId)
  const found = fileTables.flatMap((table) => queue[table]).filter(isStray)
  if (!found.length) return
  const forms = await keptForms()
  const strays = found.filter(
    ({ incidentTempId }) => !forms.some(({ state }) => state.includes(incidentTempId)),
  )
  const paths = new Set(strays.map(({ filePath }) => filePath))
  await change((queue) => {
    for (const table of fileTables) {
      queue[table] = queue[table].map((file) =>
        paths.has(file.filePath) ? { ...file, refusal: ORPHANED } : file,
      )
    }
  })
}
