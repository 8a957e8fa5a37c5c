import { listOf } from '../../../src/core/compare'
import { FileUploadModuleId } from '../../../src/core/requestTypes'
import type { StoredIncident } from '../../rights'
import type { Store } from '../../store'
import { filesOf, type IncidentFile } from './files'
import { entriesOf, kinds } from './named'
import type { SentReport } from './record'

/**
 * The files that a report has: its own, those of its answers, and photos of people and vehicles that are no pictures of
 * a record. What somebody took out is kept, but nobody sees it any more.
 */
export function heldFiles(store: Store, { id, sent }: StoredIncident): IncidentFile[] {
  const report = JSON.parse(sent ?? '{}') as SentReport
  const answers = report.dynamicQues?.flatMap(({ answer = [] }) => answer)
  const named = kinds.flatMap((kind) => entriesOf(kind, report))
  const photos = [...named, ...listOf(report.linked_vehicle_incident)].flatMap(({ fileid }) => listOf(fileid))
  const listed: Record<string, (number | string)[] | undefined> = {
    [FileUploadModuleId.FILE_UPLOAD]: report.fileid,
    [FileUploadModuleId.DYNAMIC_QUESTION]: answers?.flatMap((entry) => entry.fileid ?? []),
  }
  return filesOf(store, id).filter(({ module, temporary_id }) => {
    const ids = module in listed ? listed[module] : photos
    return !ids || ids.map(String).includes(temporary_id)
  })
}
